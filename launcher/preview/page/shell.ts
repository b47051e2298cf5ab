/** What the phone itself shows and does around an app: notices, prompts, files and the account. */
import type { Arguments } from '#runtime/protocol.ts';
import type { UploadedFile } from '../messages.ts';

const NOTICE_MS = 2600;

export function part<Found extends HTMLElement = HTMLElement>(selector: string): Found {
  const found = document.querySelector<Found>(selector);
  if (!found) throw new Error(`The page has no ${selector}`);
  return found;
}

/** The app's start is the first thing that the phone waits for. */
let awaited = 1;

/** Counts the things that the phone waits for. It is marked busy until there are none. */
export function countAwaited(change: 1 | -1): void {
  awaited += change;
  part('.phone').ariaBusy = String(awaited > 0);
}

export function whileBusy<Result>(work: Promise<Result>): Promise<Result> {
  countAwaited(1);
  return work.finally(() => countAwaited(-1));
}

let noticeTimer: number | undefined;

export function showNotice(text: string): void {
  const notice = Object.assign(part('#notice'), { textContent: text, hidden: false });
  window.clearTimeout(noticeTimer);
  noticeTimer = window.setTimeout(() => notice.toggleAttribute('hidden', true), NOTICE_MS);
}

/** Covers the phone's screen with a question, until one of the choices is taken. */
export function prompt<Value>(text: string, choices: [label: string, value: Value][]): Promise<Value> {
  const cover = part('#prompt');
  return new Promise((resolve) => {
    const buttons = choices.map(([label, value]) => {
      const button = Object.assign(document.createElement('button'), { textContent: label });
      button.addEventListener('click', () => {
        cover.hidden = true;
        resolve(value);
      });
      return button;
    });
    part('#prompt p').textContent = text;
    part('#prompt footer').replaceChildren(...buttons);
    cover.hidden = false;
    buttons.at(-1)?.focus();
  });
}

/** For a question from before a restart, which nobody waits for any longer. */
export function withdrawPrompt(): void {
  part('#prompt').hidden = true;
}

export function copy(text: string): void {
  navigator.clipboard.writeText(text).catch(() => prompt(`请手动复制：\n${text}`, [['关闭', null]]));
}

export function saveFile({ name, mime, data }: Arguments<'download'>): void {
  const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0));
  const href = URL.createObjectURL(new Blob([bytes], { type: mime }));
  Object.assign(document.createElement('a'), { href, download: name }).click();
  URL.revokeObjectURL(href);
}

function upload(file: File): Promise<UploadedFile> {
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () =>
      resolve({ name: file.name, type: file.type, data: String(reader.result).replace(/^[^,]*,?/, '') });
    reader.readAsDataURL(file);
  });
}

/** Stays pending when the user picks nothing. */
export function pickFiles({ accept, multiple }: Arguments<'pick'>): Promise<UploadedFile[]> {
  const picker = Object.assign(part<HTMLInputElement>('#picker'), { accept, multiple, value: '' });
  return new Promise((resolve) => {
    picker.onchange = () => resolve(whileBusy(Promise.all([...(picker.files ?? [])].map(upload))));
    picker.click();
  });
}

/** The choice of who is signed in; the page has none when the apps talk to a real platform. */
export const accountChoice = document.querySelector<HTMLSelectElement>('#account');

export async function signIn(userId: string): Promise<void> {
  if (accountChoice) accountChoice.value = userId;
  await whileBusy(fetch('/account', { method: 'PUT', body: userId }));
}
