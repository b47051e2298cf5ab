/*
 * Shows one short message at a time in the page's toast element, as news or as an error.
 */
import { byId } from '../../shared/elements.ts';
import { messageOf } from '../../shared/toast.ts';

const SHOWN_MS = 2800;

let toastTimer: ReturnType<typeof setTimeout> | undefined;

export function toast(message: string, isError = false): void {
  const element = byId('toast');
  element.textContent = message;
  element.className = isError ? 'toast show error' : 'toast show';
  element.hidden = false;
  // Without this, a toast shown 2000 ms after another would vanish after 800 ms, hidden by the
  // first one's timer.
  clearTimeout(toastTimer);
  toastTimer = setTimeout(() => {
    element.hidden = true;
  }, SHOWN_MS);
}

/** Tells the member why something was not done. */
export const refuse = (reason: string) => toast(reason, true);

export const toastFailure = (error: unknown) => refuse(messageOf(error));
