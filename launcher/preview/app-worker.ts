/** Runs one app on a thread of its own, so that `confirm` can hold the script until the user has answered. */
import { type MessagePort, parentPort, workerData } from 'node:worker_threads';
import type { Arguments } from '#runtime/protocol.ts';
import type { PickedFile } from '#runtime/trees.ts';
import { APPS, readPackage } from '../apps.ts';
import { realClock } from '../engine/clock.ts';
import type { NetworkReply } from '../engine/network.ts';
import { AppSession, type Device } from '../engine/session.ts';
import { viewOf } from '../screen/view.ts';
import { followed, followedClock, withAftermath } from './aftermath.ts';
import { type AppMessage, isAnswered, PAGE_CALLBACKS, type PageMessages, type UploadedFile } from './messages.ts';
import { answerOn, ask, CONFIRMATION, type ToWorker, type WorkerSetup } from './worker-link.ts';

const setup: WorkerSetup = workerData;
const parent = parentPort as MessagePort;
const app = readPackage(setup.buildFolder, APPS[setup.name]);

/** The pages of the video and card clients, which leave their history to the host. */
const visited: string[] = [];

/**
 * Posts one message to the page. It returns null so that the device functions below can pass that
 * straight back as their result.
 */
function tell<Type extends keyof PageMessages>(type: Type, data: PageMessages[Type]): null {
  parent.postMessage({ to: 'page', message: { type, data } });
  return null;
}

function confirm(question: Arguments<'confirm'>): boolean {
  // The flag must be set to open before the question is sent; otherwise a quick answer could be
  // overwritten and the wait would not end.
  Atomics.store(setup.confirmation, 0, CONFIRMATION.open);
  tell('confirm', question);
  // Blocks this whole thread, its timers and messages included, while the flag is still open. If
  // the answer is already there, it returns at once.
  Atomics.wait(setup.confirmation, 0, CONFIRMATION.open);
  return Atomics.load(setup.confirmation, 0) === CONFIRMATION.accepted;
}

async function downloadMedium({ source, name, data }: Arguments<'downloadMedia'>): Promise<null> {
  // Data supplied by the script is sent as it is, even when empty. Only null makes the session
  // read the source, and a source that cannot be read gives a notice instead of a download.
  if (data !== null) return tell('download', { name, mime: 'application/octet-stream', data });
  const medium = await session.readResource(source);
  if (!medium) return tell('notice', { text: '下载失败' });
  return tell('download', { name, mime: medium.mime, data: Buffer.from(medium.bytes).toString('base64') });
}

/**
 * The session's way out to the page: nearly every function forwards its arguments as a message.
 * Those that use the session, which is declared further down, read it only when they are called.
 */
const device: Device = {
  reset: () => tell('reset', null),
  open: (destination) => tell('open', destination),
  render(tree) {
    const view = viewOf(tree);
    if (app.kind === 'video') session.config.path = view.location;
    const page = session.config.path ?? '/';
    // Repeated renders of the same page add nothing, so the list grows only when the page changes.
    if (page !== visited.at(-1)) visited.push(page);
    return tell('view', view);
  },
  route: () => null,
  confirm,
  focus: (args) => tell('focus', args),
  scroll: (args) => tell('scroll', args),
  video: (args) => tell('video', args),
  notice: (args) => tell('notice', args),
  clipboard: (args) => tell('clipboard', args),
  share: (args) => tell('share', args),
  download: (args) => tell('download', args),
  pick: (args) => tell('pick', args),
  error: (args) => tell('error', args),
  accountChanged: () => tell('accountChanged', null),
  downloadMedia(args) {
    // The download runs on after the script has its null, and being followed it still counts as
    // part of the answer.
    void followed(downloadMedium(args));
    return null;
  },
};

const session = new AppSession({
  ...setup,
  app,
  device,
  clock: followedClock(realClock),
  // A reply that is still awaited holds back the answered message for the input that caused the
  // request.
  network: (request) => followed(ask<NetworkReply>(parent, { to: 'network', request })),
});

function goBack(): void {
  // The app's own script goes first; the history is used only when it did not handle the key.
  if (session.notify('__back')) return;
  // Takes off the current page and the one before, because showing the latter records it again.
  // From /, /a, /b this returns /a and leaves /, and the render makes it /, /a. With a single page
  // left the result is undefined and the launcher opens.
  const previous = visited.splice(-2, 2).at(-2);
  if (previous === undefined) tell('open', { to: 'launcher' });
  else if (app.kind === 'card') session.navigate(`/quelm${previous}`);
  else session.notify('__page', previous);
}

function restart(config: AppSession['config']): void {
  // Fields absent from the argument keep their values, so an empty object restarts the app where
  // it was.
  Object.assign(session.config, config);
  void session.start();
}

/** A link from outside the app, such as a shared receipt or an invitation. */
function openLink(address: string): void {
  // An address ending in #/invite gives the hash #/invite. Without a fragment the hash is set to
  // undefined, which clears the previous one.
  if (app.kind === 'exchange') restart({ hash: /#.*/.exec(address)?.[0] });
  else if (app.kind === 'video') session.notify('__page', address);
  else session.navigate(address);
}

function callScript(call: Extract<AppMessage, { type: 'call' }>): void {
  // Only callbacks on the list may be called from the page; other names are dropped without a
  // reply.
  if (!PAGE_CALLBACKS.includes(call.name)) return;
  // The size is also kept in the configuration, so that a later restart begins with the current
  // one.
  if (call.name === '__viewport') [session.config.width, session.config.height] = call.args;
  session.notify(call.name, ...call.args);
  // Sent after notify has returned, and only for calls that carry a non-zero sequence number.
  if (call.sequence) tell('handled', { sequence: call.sequence });
}

function keepUpload({ name, type, data }: UploadedFile): PickedFile {
  return session.media.addPicked(name, { mime: type, bytes: Buffer.from(data, 'base64') });
}

function receive(message: AppMessage): void {
  if (message.type === 'call') callScript(message);
  else if (message.type === 'files') session.notify('__files', message.id, message.files.map(keepUpload));
  else if (message.type === 'back') goBack();
  else if (message.type === 'open') openLink(message.address);
  else if (message.type === 'restart') restart(message.path ? { path: message.path } : {});
}

async function answer(act: () => void): Promise<void> {
  // The start promise is fetched through a function because the action itself may restart the app
  // and replace it.
  await withAftermath(act, () => session.started);
  tell('answered', null);
}

// Input waits for the engine, but not for the requests of its start, which may never be answered.
void answer(() => restart({}));
await session.started;

// Messages that arrive before this listener is attached wait in the port. Input that expects an
// answer is followed to its end, while other input is only carried out.
parent.on('message', (request: ToWorker) => {
  if (request.to === 'app' && isAnswered(request.message)) void answer(() => receive(request.message));
  else if (request.to === 'app') receive(request.message);
  else if (request.to === 'resource') answerOn(request.port, session.readResource(request.address));
  else {
    // The session is stopped before the port closes; once closed, the port no longer keeps the
    // thread alive.
    session.stop();
    parent.close();
  }
});
