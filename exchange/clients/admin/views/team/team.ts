/*
 * Puts the admin's team page together from one loaded center in the store. Rendering hands that
 * center, or the workspace selected in it, to each card in turn. Choosing another scope, in the
 * select or on the networks card, goes through loadTeamCenter, while the select's value also
 * serves as the query for the view's own loads.
 */
import type { AdminScopeOption } from '../../../../backend/team/admin/center.ts';
import { controlValue } from '../../../shared/elements.ts';
import { delegateClicks, on, onClick } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { type Choice, refillSelect } from '../../../shared/select.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { datedCsvName, downloadFile } from '../../frame/exports.ts';
import { attempt } from '../../frame/toast.ts';
import { bindTeamAlerts, renderTeamAlerts } from './alerts.ts';
import { loadTeamCenter } from './center.ts';
import { bindTeamMembers, renderTeamMembers } from './members.ts';
import { bindMoveWizard, renderTeamNetworkWorkspace } from './move-wizard.ts';
import { renderAnnouncements, renderDiagnosis, renderRootNetworks, renderScorecard, renderTotals } from './overview.ts';
import { bindPayoutScheme, renderPayoutScheme } from './payout-scheme.ts';

const SCOPE = 'team-admin-scope';

function scopeChoice({ member_id, member_name, scope_type, branch_member_count }: AdminScopeOption): Choice {
  return [
    member_id,
    `${scope_type === 'ROOT' ? '根网体' : '分支'} · ${member_name} · ${number(branch_member_count)} 人`,
  ];
}

function renderTeamAdmin(admin: AdminContext): void {
  const center = admin.store.teamCenter;
  const workspace = center?.selected;
  // Without a selected workspace nothing is redrawn, and the cards keep what they showed.
  if (!workspace) return;

  // Sets the select to the scope that the center was loaded for, so the next load asks for the
  // same one.
  refillSelect(SCOPE, center.scope_options.map(scopeChoice), center.selected_scope_id);
  renderTotals(center, workspace);
  renderDiagnosis(workspace);
  renderRootNetworks(center);
  renderTeamNetworkWorkspace(admin);
  renderScorecard(workspace);
  renderTeamAlerts(admin, workspace);
  renderTeamMembers(admin);
  renderAnnouncements(workspace);
  // A scheme belongs to a root network, so this card gets the root's id even when the shown scope
  // is a branch.
  renderPayoutScheme(admin, center.selected_root_id, workspace.dividend_center);
}

function downloadTeamCenterReport(admin: AdminContext): void {
  // Taken from the loaded center rather than from the select, so the report covers the scope on
  // the page. Without a scope the file name says 全部团队.
  const scope = admin.store.teamCenter?.selected_scope_id;
  downloadFile(admin, {
    button: 'team-admin-export',
    route: 'GET /api/admin/team-center.csv',
    query: { scope },
    fileName: datedCsvName(`团队经营报告-${scope || '全部团队'}`),
    success: '当前网体的指标、人员、风险、信息和分账报告已导出',
  });
}

export const teamView: AdminView = {
  id: 'team',
  render: renderTeamAdmin,
  loadQueries: { teamCenter: () => ({ scope: controlValue(SCOPE) }) },
  bind(admin) {
    const showScope = (scope: string) => attempt(() => loadTeamCenter(admin, scope));
    on(SCOPE, 'change', () => showScope(controlValue(SCOPE)));
    delegateClicks('team-admin-networks', { 'data-team-admin-scope': showScope });
    onClick('team-admin-export', () => downloadTeamCenterReport(admin));
    bindMoveWizard(admin);
    bindTeamAlerts(admin);
    bindTeamMembers(admin);
    bindPayoutScheme(admin);
  },
};
