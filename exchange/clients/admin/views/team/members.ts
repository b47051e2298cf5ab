/** The scope's members, and the dialog that sets a member's risk level and status. */

import { html } from '#runtime/markup.ts';
import type { TeamWorkspace } from '../../../../backend/team/workspace/bootstrap.ts';
import { closeDialog, controlValues, draw, openDialog, setControlValue, setText } from '../../../shared/elements.ts';
import { delegateClicks, on, onDismiss, onSubmit } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { facts, rowButton, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import type { AdminContext } from '../../frame/context.ts';
import { can } from '../../frame/gating.ts';
import { toastError } from '../../frame/toast.ts';
import { runTeamCommand } from './center.ts';
import { teamAdminMoney, teamAdminPill } from './pieces.ts';

type Member = TeamWorkspace['members'][number];

const SEARCH = 'team-admin-member-search';
const DIALOG = 'team-member-control-dialog';

/** The dialog's controls, by the fields of the command. */
const CONTROLS = {
  risk_level: 'team-member-risk-level',
  member_status: 'team-member-status',
  reason: 'team-member-control-reason',
};

const MIN_REASON_LENGTH = 4;

const columnsFor = (mayControl: boolean): Columns<Member> => ({
  '成员 / 网体': (row) => twoLines(row.member_name, `${row.member_role} · ${number(row.branch_member_count)} 人网体`),
  业绩: (row) => twoLines(teamAdminMoney(row.month_turnover), `分支 ${teamAdminMoney(row.branch_turnover)}`),
  资金: (row) => twoLines(teamAdminMoney(row.total_balance), `冻结 ${teamAdminMoney(row.frozen_balance)}`),
  状态: (row) => teamAdminPill(row.member_status),
  风险: (row) => teamAdminPill(row.risk_level),
  操作: (row) =>
    mayControl
      ? rowButton('调整管控', { 'data-team-admin-member': row.member_id })
      : html`<span class="muted">只读</span>`,
});

export function renderTeamMembers(admin: AdminContext): void {
  const members = admin.store.teamCenter?.selected?.members;
  if (!members) return;
  drawTable('team-admin-member-table', {
    columns: columnsFor(can(admin, 'CONFIG')),
    rows: filterRows(members, {
      search: [SEARCH, (row) => [row.member_name, row.member_role, row.region, row.city, row.fund_account]],
    }),
    empty: '没有匹配的团队成员',
  });
}

function openTeamMemberControl({ store }: AdminContext, memberId: string): void {
  const member = store.teamCenter?.selected?.members.find(({ member_id }) => member_id === memberId);
  if (!member) {
    toastError('团队成员不存在');
    return;
  }

  store.selectedTeamMember = member;
  setText('team-member-control-title', `调整 ${member.member_name} 的管控状态`);
  draw(
    'team-member-control-summary',
    facts([
      ['成员', member.member_name],
      ['所属网体', `${member.member_role} · ${number(member.branch_member_count)} 人`],
      ['近 30 日业绩', teamAdminMoney(member.month_turnover)],
      ['资金规模', teamAdminMoney(member.total_balance)],
    ]),
  );
  setControlValue(CONTROLS.risk_level, member.risk_level);
  setControlValue(CONTROLS.member_status, member.member_status);
  setControlValue(CONTROLS.reason, '');
  openDialog(DIALOG);
}

async function saveTeamMemberControl(admin: AdminContext): Promise<void> {
  const member = admin.store.selectedTeamMember;
  const body = controlValues(CONTROLS);
  if (!member) return;
  if (body.reason.length < MIN_REASON_LENGTH) return toastError('调整依据至少需要 4 个字符');

  await runTeamCommand(admin, async () => {
    await api(admin, 'POST /api/admin/team-members/:memberId/control', { params: [member.member_id], body });
    closeDialog(DIALOG);
    admin.store.selectedTeamMember = undefined;
    return '成员管控状态已更新';
  });
}

export function bindTeamMembers(admin: AdminContext): void {
  on(SEARCH, 'input', () => renderTeamMembers(admin));
  delegateClicks('team-admin-member-table', { 'data-team-admin-member': (id) => openTeamMemberControl(admin, id) });
  onSubmit('team-member-control-form', () => saveTeamMemberControl(admin));
  onDismiss(DIALOG, ['team-member-control-close', 'team-member-control-cancel']);
}
