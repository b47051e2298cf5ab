/*
 * Tries a key, typed or taken from a role button, against the server and opens the console only
 * once the server has said whose it is. Both ways in meet in `enterAdmin`, which brings a failure
 * back to the login screen as a message. The one `AdminContext` is changed in place, so whatever
 * was bound to it at start-up sees the new key and store.
 */
import type { AdminRole } from '../../../backend/db/schema/control.ts';
import { ADMIN_KEY, AUDITOR_KEY, OPERATOR_KEY, REVIEWER_KEY } from '../../../settings.ts';
import { blankPanels, byId, controlValue, resetFields, setText, whileBusy } from '../../shared/elements.ts';
import { delegateClicks, onClick, onSubmit } from '../../shared/events.ts';
import { messageOf } from '../../shared/toast.ts';
import { api, codeOf } from './api.ts';
import type { AdminContext } from './context.ts';
import { loadData } from './load.ts';
import { showLogin, showShell } from './login-screen.ts';
import { applyRoleAccess } from './render.ts';
import { createStore } from './store.ts';

/** The quick buttons name a role, so that no key is ever part of the page. */
const ROLE_KEYS: Partial<Record<string, string>> = {
  SUPER_ADMIN: ADMIN_KEY,
  OPERATOR: OPERATOR_KEY,
  REVIEWER: REVIEWER_KEY,
  AUDITOR: AUDITOR_KEY,
} satisfies Record<AdminRole, string>;

async function signIn(admin: AdminContext, key: string): Promise<void> {
  setText('login-error', '');
  // `api` is handed only the context, so the key has to be there before the call.
  admin.key = key;
  // If this throws, the lines below are skipped and the old store and panels stay as they are.
  const me = await api(admin, 'GET /api/admin/me');
  // Nothing that the administrator before has read or typed is shown, even if the first load fails.
  admin.store = { ...createStore(), view: admin.store.view, me };
  blankPanels();
  resetFields(byId('admin-panels'));
  showShell();
  applyRoleAccess(admin);
  await loadData(admin);
}

async function enterAdmin(admin: AdminContext, typedKey: string): Promise<void> {
  const key = typedKey.trim();
  // Blank input ends here without a request, and so does a role button whose role has no entry in
  // `ROLE_KEYS`.
  if (!key) return showLogin(admin, { message: '请输入管理密钥。' });
  try {
    await whileBusy('login-submit', '验证中…', () => signIn(admin, key));
  } catch (error) {
    const message = codeOf(error) === 'FORBIDDEN' ? '管理密钥不正确或该角色已被停用。' : messageOf(error);
    // `signIn` has already put the key into the context when it fails, so the session is cleared
    // along with the message.
    showLogin(admin, { clearSession: true, message });
  }
}

export function bindSignIn(admin: AdminContext): void {
  onSubmit('login-form', () => enterAdmin(admin, controlValue('login-key')));
  delegateClicks('login-screen', { 'data-demo-key': (role) => enterAdmin(admin, ROLE_KEYS[role] ?? '') });
  onClick('logout-button', () => showLogin(admin, { clearSession: true, message: '已安全退出当前管理角色。' }));
}
