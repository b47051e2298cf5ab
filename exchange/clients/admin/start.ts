/*
 * Builds the page's single `AdminContext` and binds the shell, dialogs, views and sign-in to it.
 * All of this happens once, before the login screen is shown. Two timers then run on, one for the
 * clock and one for a quiet reload that does nothing until somebody is signed in.
 */
import { byId, queryAll, setTexts } from '../shared/elements.ts';
import { onClick } from '../shared/events.ts';
import { bindFontSizeSelects } from '../shared/font-size.ts';
import { adoptPanels } from '../shared/panels.ts';
import { timeOfDay } from '../shared/time.ts';
import { messageOf } from '../shared/toast.ts';
import { bindFormDialog } from './forms/form-dialog.ts';
import { bindConfirmationDialog } from './frame/confirmation.ts';
import type { AdminContext, AdminView } from './frame/context.ts';
import { exportCurrentData } from './frame/exports.ts';
import { gateControls } from './frame/gating.ts';
import { loadData } from './frame/load.ts';
import { showLogin } from './frame/login-screen.ts';
import { switchView } from './frame/navigation.ts';
import type { ViewId } from './frame/roles.ts';
import { bindSignIn } from './frame/sign-in.ts';
import { createStore } from './frame/store.ts';
import { toast, toastError } from './frame/toast.ts';

const CLOCK_INTERVAL_MS = 1_000;
const REFRESH_INTERVAL_MS = 30_000;
const CLOCK_DATE = { year: 'numeric', month: '2-digit', day: '2-digit', weekday: 'short' } as const;

function updateClock(): void {
  setTexts({ 'current-date': new Date().toLocaleDateString('zh-CN', CLOCK_DATE), 'current-time': timeOfDay() });
}

function refreshQuietly(admin: AdminContext): void {
  const isWatched = document.visibilityState === 'visible' && !byId('admin-shell').hidden;
  // A skipped turn is not made up for: a tab that becomes visible again waits for the next tick,
  // up to 30 seconds.
  if (isWatched && admin.key) loadData(admin, { quiet: true });
}

function bindShell(admin: AdminContext): void {
  adoptPanels(byId('admin-panels'), {
    marker: 'data-panel',
    // Gating is tied to the drawing, because a panel drawn anew holds controls that an earlier
    // pass has not touched.
    onDrawn: (panel) => gateControls(admin, panel),
    onFailure: (error) => toastError(messageOf(error)),
  });
  for (const button of queryAll('.nav-item, [data-view-jump]')) {
    // `data-view` wins if a button has both attributes. The cast checks nothing, so the markup
    // must hold a valid view id.
    onClick(button, () => switchView(admin, (button.dataset.view ?? button.dataset.viewJump) as ViewId));
  }
  onClick('refresh-button', () => loadData(admin));
  onClick('export-button', () => exportCurrentData(admin));
}

export function startAdminConsole(views: readonly AdminView[]): void {
  const admin: AdminContext = { store: createStore(), views, key: '', loads: new Set() };

  bindShell(admin);
  bindFormDialog(admin);
  bindConfirmationDialog(admin);
  // Bound once and kept across sign-ins, while `signIn` replaces `admin.store`. A handler must
  // therefore read the store from `admin` when it runs and not hold on to an earlier one.
  for (const view of views) view.bind?.(admin);
  bindSignIn(admin);
  bindFontSizeSelects(toast);

  // The interval first fires after a second, so this call fills the clock until then.
  updateClock();
  setInterval(updateClock, CLOCK_INTERVAL_MS);
  showLogin(admin);
  setInterval(() => refreshQuietly(admin), REFRESH_INTERVAL_MS);
}
