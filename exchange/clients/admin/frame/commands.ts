import { type ConfirmationRequest, requestOperationConfirmation } from './confirmation.ts';
import type { AdminContext } from './context.ts';
import { loadData } from './load.ts';
import { attempt, toast } from './toast.ts';

/** Is given what the command did, and whether it found all well. */
type Reload = (done: string, ok: boolean) => Promise<unknown>;

/** Sends a command, shows the text that it answers with and reloads quietly. A refusal is shown and reloads nothing. */
export function runCommand(admin: AdminContext, send: () => Promise<string>, reload?: Reload): Promise<boolean> {
  return runCheck(admin, async () => ({ text: await send(), ok: true }), reload);
}

/** As `runCommand`, for a command that can go through and still have found a fault, which is shown as an error. */
export function runCheck(
  admin: AdminContext,
  send: () => Promise<{ text: string; ok: boolean }>,
  reload: Reload = (done) => loadData(admin, { quiet: true, done }),
): Promise<boolean> {
  return attempt(async () => {
    const { text, ok } = await send();
    toast(text, !ok);
    await reload(text, ok);
  });
}

/** As `runCommand`, once the administrator has confirmed. */
export async function confirmedCommand(
  admin: AdminContext,
  request: ConfirmationRequest,
  send: (note: string) => Promise<string>,
): Promise<boolean> {
  const confirmed = await requestOperationConfirmation(admin, request);
  return confirmed !== undefined && runCommand(admin, () => send(confirmed.note));
}
