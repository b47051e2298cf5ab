/** The action sheet: the one place where the member confirms a command or reads a receipt. */
import { type MarkupValue, setMarkup } from '#runtime/markup.ts';
import { byId, queryAll } from '../../shared/elements.ts';
import { state } from '../state.ts';
import { underMask } from './loading.ts';
import { routedReceipt, syncRecordRoute } from './route.ts';
import { toastFailure } from './toast.ts';

export interface Sheet {
  kicker?: string;
  title: string;
  body: MarkupValue;
  confirm?: string;
  tone?: 'red' | 'green';
  /** What it throws is shown as a toast and the sheet stays open. A sheet without one just closes. */
  onConfirm?: () => unknown;
}

let sheetHandler: (() => unknown) | undefined;

const confirmButton = () => byId<HTMLButtonElement>('sheet-confirm');

export const isSheetOpen = () => sheetHandler !== undefined;

export function setConfirmButton(label: string, { busy = false } = {}): void {
  const button = confirmButton();
  button.textContent = label;
  button.disabled = busy;
}

/** Replaces the sheet that is open, if one is. */
export function openSheet({
  kicker = '交易确认',
  title,
  body,
  confirm = '确认',
  tone = 'red',
  onConfirm,
}: Sheet): void {
  byId('sheet-kicker').textContent = kicker;
  byId('sheet-title').textContent = title;
  setMarkup(byId('sheet-body'), body);
  confirmButton().className = `primary-button ${tone}`;
  setConfirmButton(confirm);
  sheetHandler = onConfirm ?? (() => closeSheet());
  byId('sheet-backdrop').hidden = false;
  requestAnimationFrame(() => {
    byId('action-sheet').scrollTop = 0;
  });
}

/** Opens a sheet whose content has to be read first. A failed read is shown as a toast and opens nothing. */
export function loadThenOpen(load: () => Promise<Sheet>): Promise<void> {
  return underMask(async () => openSheet(await load()));
}

/** Makes one button of a switch in the sheet the active one. The buttons are those that carry the attribute. */
export function activateChoice(attribute: string, chosen: Element): void {
  for (const button of queryAll(`[${attribute}]`, byId('sheet-body'))) {
    button.classList.toggle('active', button === chosen);
  }
}

export function activeChoice(attribute: string): string | undefined {
  return byId('sheet-body').querySelector(`[${attribute}].active`)?.getAttribute(attribute) ?? undefined;
}

export function closeReceiptShare(): void {
  byId('receipt-share-backdrop').hidden = true;
  byId('receipt-share-image').removeAttribute('src');
  state.receiptSharePayload = null;
}

export function closeSheet({ clearReceiptRoute = true } = {}): void {
  closeReceiptShare();
  byId('sheet-backdrop').hidden = true;
  sheetHandler = undefined;
  if (clearReceiptRoute && routedReceipt()) syncRecordRoute();
}

export async function confirmSheet(): Promise<void> {
  // A host may deliver a second tap before it has drawn the disabled button; it must not send the command again.
  if (confirmButton().disabled) return;
  try {
    await sheetHandler?.();
  } catch (error) {
    toastFailure(error);
  }
}

/** Sends the sheet's command. Once it has succeeded the sheet is closed, so that it cannot be sent twice. */
export async function sendFromSheet<Result>(command: () => Promise<Result>): Promise<Result> {
  setConfirmButton('处理中…', { busy: true });
  try {
    const result = await command();
    closeSheet();
    return result;
  } catch (error) {
    setConfirmButton('重试');
    throw error;
  }
}
