/*
 * Assembles the system view from its sections. Rendering passes the same store to each section,
 * while binding connects the four command buttons and the sections whose rows have buttons. The
 * health card, request metrics and journals only display data, so they have no binding step.
 */
import { onClick } from '../../../shared/events.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { bindAdministrators, renderAdministrators } from './administrators.ts';
import { bindBackups, renderBackups } from './backups.ts';
import { bindCalendar, renderCalendar } from './calendar.ts';
import { createBackup, dispatchOutbox, resetDemo, runHealthCheck } from './commands.ts';
import { renderHealth } from './health.ts';
import { renderLedger, renderRiskRejections } from './journals.ts';
import { bindAlerts, renderAlerts, renderRequestMetrics } from './monitoring.ts';
import { bindOutbox, renderOutbox } from './outbox.ts';

/** The panel's receipts, approvals and closed days are views of their own. */
function renderSystem({ store }: AdminContext): void {
  // Each section draws into its own elements.
  renderHealth(store);
  renderAdministrators(store);
  renderAlerts(store);
  renderRequestMetrics(store);
  renderOutbox(store);
  renderCalendar(store);
  renderBackups(store);
  renderRiskRejections(store);
  renderLedger(store);
}

export const systemView: AdminView = {
  id: 'system',
  render: renderSystem,
  bind(admin) {
    // These four buttons are found by fixed ids. Row buttons are handled through their tables
    // instead, in the binders below.
    onClick('reset-button', () => resetDemo(admin));
    onClick('backup-button', () => createBackup(admin));
    onClick('health-check-button', () => runHealthCheck(admin));
    onClick('outbox-dispatch-button', () => dispatchOutbox(admin));
    bindAdministrators(admin);
    bindAlerts(admin);
    bindOutbox(admin);
    bindCalendar(admin);
    bindBackups(admin);
  },
};
