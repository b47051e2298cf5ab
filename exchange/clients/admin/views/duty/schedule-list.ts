/*
 * Draws the shift schedule table and the metrics above it. Each render filters the stored
 * schedules for the table and count, but computes the metrics from the whole list. The row buttons
 * hold no logic: they carry schedule numbers, target statuses and handover numbers in data
 * attributes, which the view's delegated click handlers read.
 */
import { html, type MarkupValue } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { type ButtonLook, drawMetrics, pill, rowButton, statusPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { dayAndMinute } from '../../../shared/time.ts';
import type { AdminContext } from '../../frame/context.ts';
import { ROLE_UI } from '../../frame/roles.ts';
import type { Store } from '../../frame/store.ts';
import { WORK_ITEM_ROLE } from '../../frame/work-labels.ts';
import { type Schedule, SHIFT_SCHEDULE_STATUS } from './duty-records.ts';

const ROLE_COUNT = Object.keys(ROLE_UI).length;

const shiftTime = (instant: string) => dayAndMinute(new Date(instant));

/**
 * The colour depends on required items still pending and issues still open, not on the done count.
 * 5 / 6 is success when the sixth item is optional and no issue is open; 6 / 6 with one open issue
 * is danger.
 */
function progressCell(schedule: Schedule): MarkupValue {
  const { checklist_done, checklist_total, checklist_issue_count, checklist_issue_open_count } = schedule;
  const needsWork = schedule.checklist_pending_required > 0 || checklist_issue_open_count > 0;
  return [
    pill(`${number(checklist_done)} / ${number(checklist_total)}`, needsWork ? 'danger' : 'success'),
    html`<small>异常 ${number(checklist_issue_count)} · 待闭环 ${number(checklist_issue_open_count)}</small>`,
  ];
}

function actionsCell(schedule: Schedule): MarkupValue {
  const { schedule_no } = schedule;
  // A status button needs two attributes: the handler receives the target status as its value and
  // reads the schedule number from the button's dataset.
  const statusButton = (label: string, status: Schedule['status'], look?: ButtonLook) =>
    rowButton(label, { 'data-schedule-status': status, 'data-schedule-no': schedule_no }, look);
  // Apart from 详情, each button depends on a flag sent with the schedule. A flag that is off leaves
  // false in the array instead of a button.
  return [
    rowButton('详情', { 'data-open-shift-schedule': schedule_no }),
    schedule.can_handover && rowButton('交班', { 'data-schedule-handover': schedule_no }, 'approve'),
    schedule.can_start && statusButton('启班', 'ACTIVE'),
    schedule.can_complete && statusButton('完成', 'COMPLETED'),
    schedule.can_cancel && statusButton('取消', 'CANCELLED', 'danger'),
  ];
}

const COLUMNS: Columns<Schedule> = {
  '日期 / 班次': (schedule) => twoLines(schedule.shift_label, `${schedule.shift_date} · ${schedule.schedule_no}`),
  角色: (schedule) => pill(labelOf(WORK_ITEM_ROLE, schedule.owner_role)),
  '主值班人 / 备班': (schedule) => twoLines(schedule.assignee, `备班：${schedule.backup_user || '未设置'}`),
  值班时段: (schedule) => `${shiftTime(schedule.start_at)} → ${shiftTime(schedule.end_at)}`,
  状态: (schedule) => statusPill(SHIFT_SCHEDULE_STATUS, schedule.status),
  巡检进度: progressCell,
  关联交接: ({ handover_no }) =>
    handover_no
      ? rowButton(handover_no, { 'data-open-handover': handover_no })
      : html`<span class="muted">未关联</span>`,
  操作: actionsCell,
};

/**
 * Full coverage has two wordings, because a target equal to ROLE_COUNT speaks for all roles and a
 * target of 1 for the user's own.
 */
function coverageNote(covered: number, target: number): string {
  if (covered !== target) return '可继续补充角色值班覆盖';
  return target === ROLE_COUNT ? '四类角色均有当前值班' : '当前角色已有值班覆盖';
}

function renderScheduleMetrics({ shiftSchedules, me }: Store): void {
  const inStatus = (status: Schedule['status']) => shiftSchedules.filter((schedule) => schedule.status === status);
  const active = inStatus('ACTIVE');
  const waiting = inStatus('HANDOVER').length;
  // The Set counts roles, not shifts: three active schedules, two of them for the same role, cover
  // 2 roles.
  const covered = new Set(active.map((schedule) => schedule.owner_role)).size;
  // A SUPER_ADMIN is measured against every role in ROLE_UI, anyone else against one. While me is
  // not loaded, the target is 1 too. With four roles and two of them covered, a SUPER_ADMIN sees 2
  // / 4 and the note about adding coverage.
  const target = me?.role === 'SUPER_ADMIN' ? ROLE_COUNT : 1;
  drawMetrics('shift-schedule-metric-grid', [
    {
      label: '当前值班',
      value: number(active.length),
      note: active.length > 0 ? '主值班责任已生效' : '暂无正在进行的班次',
      icon: '值',
    },
    { label: '后续排班', value: number(inStatus('PLANNED').length), note: '按开始时间自动转为值班中', icon: '排' },
    {
      label: '等待交接',
      value: number(waiting),
      note: waiting > 0 ? '请及时冻结任务并交班' : '暂无超时未交接班次',
      icon: '交',
      attention: waiting > 0,
    },
    { label: '角色覆盖', value: `${covered} / ${target}`, note: coverageNote(covered, target), icon: '覆' },
  ]);
}

export function renderShiftSchedules({ store }: AdminContext): void {
  const rows = filterRows(store.shiftSchedules, {
    search: [
      'shift-schedule-search',
      (row) => [row.schedule_no, row.shift_label, row.assignee, row.backup_user, row.notes],
    ],
    selects: { 'shift-schedule-status': (row) => row.status, 'shift-schedule-role': (row) => row.owner_role },
  });
  // Given the whole store, since the metrics need the signed-in user's role as well as the
  // unfiltered schedules.
  renderScheduleMetrics(store);
  setText('shift-schedule-count', `${number(rows.length)} 个班次`);
  drawTable('shift-schedule-table', { columns: COLUMNS, rows, empty: '没有匹配的排班记录' });
}
