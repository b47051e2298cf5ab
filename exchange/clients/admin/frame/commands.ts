import { asCommand } from '#runtime/display/snapshot/adapter.ts';
import { type ConfirmationRequest, requestOperationConfirmation } from './confirmation.ts';
import type { AdminContext } from './context.ts';
import { loadData } from './load.ts';
import { attempt, toast } from './toast.ts';

interface Outcome {
  text: string;
  /** Whether all was found well. What is not is shown as an error. */
  ok: boolean;
}

type Send = () => Promise<string | Outcome>;
/** Is given what the command did, and whether it found all well. */
type Reload = (done: string, ok: boolean) => Promise<unknown>;

async function sendAndReload(admin: AdminContext, send: Send, reload?: Reload): Promise<void> {
  const answer = await send();
  const { text, ok } = typeof answer === 'string' ? { text: answer, ok: true } : answer;
  toast(text, !ok);
  await (reload ? reload(text, ok) : loadData(admin, { quiet: true, done: text }));
}

/** As `attempt`, for work that sends a command. */
export const attemptCommand = (work: () => Promise<unknown>): Promise<boolean> => attempt(() => asCommand(work));

/** Sends a command, shows the text that it answers with and reloads quietly. A refusal is shown and reloads nothing. */
export const runCommand = (admin: AdminContext, send: Send, reload?: Reload): Promise<boolean> =>
  attemptCommand(() => sendAndReload(admin, send, reload));

/** As `runCommand`, for what only looks, and so may be run again at once. */
export const runCheck = (admin: AdminContext, send: Send, reload?: Reload): Promise<boolean> =>
  attempt(() => sendAndReload(admin, send, reload));

/** As `runCommand`, once the administrator has confirmed. */
export async function confirmedCommand(
  admin: AdminContext,
  request: ConfirmationRequest,
  send: (note: string) => Promise<string>,
): Promise<boolean> {
  const confirmed = await requestOperationConfirmation(admin, request);
  return confirmed !== undefined && runCommand(admin, () => send(confirmed.note));
}
