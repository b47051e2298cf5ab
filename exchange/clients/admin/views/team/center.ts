import { setControlValue } from '../../../shared/elements.ts';
import { api } from '../../frame/api.ts';
import { runCommand } from '../../frame/commands.ts';
import type { AdminContext } from '../../frame/context.ts';
import { readRecord } from '../../frame/newest.ts';
import { redraw } from '../../frame/render.ts';
import type { Store } from '../../frame/store.ts';
import { attempt } from '../../frame/toast.ts';

/** Why the payout scheme is changed. */
export const PAYOUT_REASON = 'team-admin-dividend-reason';

export function dropPayoutDraft(store: Store): void {
  store.teamDividendPreview = undefined;
  store.teamDividendEdited = false;
  setControlValue(PAYOUT_REASON, '');
}

/** Reads one scope, and forgets what was previewed against the centre held before. A failure goes to the caller. */
export function loadTeamCenter(admin: AdminContext, scope = ''): Promise<void> {
  const rootId = admin.store.teamCenter?.selected_root_id;
  const read = api(admin, 'GET /api/admin/team-center', { query: { scope } });
  return readRecord(admin, 'teamCenter', read, (center) => {
    const { store } = admin;
    store.teamNetworkPreview = undefined;
    store.teamDividendPreview = undefined;
    // The rates that are being edited are the root network's, whichever of its scopes is shown.
    if (center.selected_root_id !== rootId) dropPayoutDraft(store);
    redraw(admin, 'team');
  });
}

/** As the frame's `runCommand`, but only the shown scope is read again. */
export function runTeamCommand(admin: AdminContext, send: () => Promise<string>): Promise<boolean> {
  return runCommand(admin, send, (done) =>
    attempt(() => loadTeamCenter(admin, admin.store.teamCenter?.selected_scope_id), done),
  );
}
