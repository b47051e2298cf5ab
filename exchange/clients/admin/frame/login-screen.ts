import { focusSoon, queryAll, setControlValue, setShown, setText } from '../../shared/elements.ts';
import { settleOperationConfirmation } from './confirmation.ts';
import type { AdminContext } from './context.ts';

export function showLogin(admin: AdminContext, { clearSession = false, message = '' } = {}): void {
  if (clearSession) {
    admin.key = '';
    admin.store.me = undefined;
    // The dialogs lie outside the shell, and one left open would cover the sign-in form.
    settleOperationConfirmation(admin);
    for (const dialog of queryAll<HTMLDialogElement>('dialog[open]')) dialog.close();
  }
  document.body.removeAttribute('data-role');
  setShown('admin-shell', false);
  setShown('login-screen', true);
  setText('login-error', message);
  setControlValue('login-key', '');
  focusSoon('login-key');
}

export function showShell(): void {
  setControlValue('login-key', '');
  setShown('login-screen', false);
  setShown('admin-shell', true);
  // The sign-in screen is long, and may have been scrolled down to its roles.
  window.scrollTo({ top: 0 });
}
