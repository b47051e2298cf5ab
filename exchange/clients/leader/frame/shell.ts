/*
 * Swaps the login layer and the app shell, one being hidden as the other appears, and holds the
 * console's toast.
 */
import { setShown, setText } from '../../shared/elements.ts';
import { createToast } from '../../shared/toast.ts';
import { closeDrawer } from './drawer.ts';

export const toast: (message: string) => void = createToast(2200);

export function showLogin(message = ''): void {
  // Closing the drawer also cancels a waiting dividend preview and clears the active member ids.
  closeDrawer();
  setShown('login-layer', true);
  setShown('app-shell', false);
  setText('login-error', message);
}

export function showApp(): void {
  setShown('login-layer', false);
  setShown('app-shell', true);
}
