import type { MarkupValue } from '#runtime/markup.ts';
import type { TeamWorkspace } from '../../../../backend/team/workspace/bootstrap.ts';
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { type ButtonLook, rowButton, twoLines } from '../../../shared/pieces.ts';
import { drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import { type ConfirmationRequest, requestOperationConfirmation } from '../../frame/confirmation.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { can } from '../../frame/gating.ts';
import { toastError } from '../../frame/toast.ts';
import { runTeamCommand } from './center.ts';
import { teamAdminPill, teamStatusName } from './pieces.ts';

type Alert = TeamWorkspace['alerts'][number];
type AlertStatus = Alert['status'];

const NEXT_STATUSES: Record<AlertStatus, AlertStatus[]> = {
  OPEN: ['ACKNOWLEDGED', 'RESOLVED'],
  ACKNOWLEDGED: ['RESOLVED'],
  RESOLVED: ['OPEN'],
};

const WITH_NOTE = { requireNote: true, minNoteLength: 4 };

/** By the status that a step leads to. */
const STEPS: Record<AlertStatus, { label: string; look?: ButtonLook; asks: ConfirmationRequest }> = {
  ACKNOWLEDGED: {
    label: '跟进',
    asks: { title: '开始跟进团队风险', tone: 'high-risk', confirmLabel: '确认跟进' },
  },
  RESOLVED: {
    label: '解决',
    look: 'approve',
    asks: { title: '提交团队风险处理结论', confirmLabel: '确认解决', noteLabel: '处理结论', ...WITH_NOTE },
  },
  OPEN: {
    label: '重开',
    asks: {
      title: '重新打开团队风险',
      tone: 'high-risk',
      confirmLabel: '确认重开',
      noteLabel: '状态调整依据',
      ...WITH_NOTE,
    },
  },
};

function stepButtons({ alert_no, status }: Alert): MarkupValue {
  return NEXT_STATUSES[status]?.map((target) => {
    const { label, look } = STEPS[target];
    return rowButton(label, { 'data-team-admin-alert': alert_no, 'data-team-admin-alert-status': target }, look);
  });
}

export function renderTeamAlerts(admin: AdminContext, { alerts }: TeamWorkspace): void {
  const mayHandle = can(admin, 'REVIEW_HIGH_RISK');
  const unresolved = alerts.filter(({ status }) => status !== 'RESOLVED');
  setText('team-admin-risk-count', `${number(unresolved.length)} 项待处理`);
  drawTable('team-admin-risk-table', {
    columns: {
      '风险 / 成员': (row) => twoLines(row.title, `${row.member_name} · ${row.alert_no}`),
      等级: (row) => teamAdminPill(row.severity),
      状态: (row) => teamAdminPill(row.status),
      最新记录: (row) => twoLines(row.latest_note || '尚无处理记录', dateTime(row.updated_at || row.created_at)),
      操作: (row) => mayHandle && stepButtons(row),
    },
    rows: alerts,
    empty: '当前网体暂无风险提醒',
  });
}

async function updateTeamAdminAlert(admin: AdminContext, alertNo: string, status: AlertStatus): Promise<void> {
  const alert = admin.store.teamCenter?.selected?.alerts.find(({ alert_no }) => alert_no === alertNo);
  if (!alert) return toastError('团队风险提醒不存在');

  const confirmed = await requestOperationConfirmation(admin, {
    ...STEPS[status].asks,
    kicker: 'TEAM RISK CONTROL',
    summary: alert.title,
    objects: [
      ['涉及成员', alert.member_name],
      ['风险等级', teamStatusName(alert.severity)],
      ['当前状态', teamStatusName(alert.status)],
    ],
    impact: '状态与说明会同时写入团队风险轨迹和管理端操作审计。',
  });
  if (!confirmed) return;

  await runTeamCommand(admin, async () => {
    const body = { status, note: confirmed.note || '管理端已接收并进入跟进。' };
    await api(admin, 'POST /api/admin/team-alerts/:alertNo/status', { params: [alertNo], body });
    return '团队风险状态已更新';
  });
}

export function bindTeamAlerts(admin: AdminContext): void {
  delegateClicks('team-admin-risk-table', {
    'data-team-admin-alert': (alertNo, button) =>
      updateTeamAdminAlert(admin, alertNo, button.dataset.teamAdminAlertStatus as AlertStatus),
  });
}
