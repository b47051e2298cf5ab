import { api } from '../../frame/api.ts';
import type { AdminContext } from '../../frame/context.ts';
import { redraw } from '../../frame/render.ts';
import type { Store } from '../../frame/store.ts';
import { attempt, toast } from '../../frame/toast.ts';

export function dropPayoutDraft(store: Store): void {
  store.teamDividendPreview = undefined;
  store.teamDividendEdited = false;
}

/** Reads one scope, and forgets what was previewed against the centre held before. A failure goes to the caller. */
export async function loadTeamCenter(admin: AdminContext, scope = ''): Promise<void> {
  const { store } = admin;
  store.teamCenter = await api(admin, 'GET /api/admin/team-center', { query: { scope } });
  store.teamNetworkPreview = undefined;
  dropPayoutDraft(store);
  redraw(admin, 'team');
}

/** Sends a command, reads the shown scope again, and only then shows the text that the command answered with. */
export function runTeamCommand(admin: AdminContext, send: () => Promise<string>): Promise<boolean> {
  return attempt(async () => {
    const success = await send();
    await loadTeamCenter(admin, admin.store.teamCenter?.selected_scope_id);
    toast(success);
  });
}
