/*
 * Shows one shift handover in a dialog and lets the user accept or cancel it. Opening reads the
 * full sheet, stores it as admin.store.selectedHandover, draws it and then opens the dialog. The
 * accept and cancel handlers take their sheet from that store slot at click time, so a single
 * binding serves whichever handover is open. Both commands close the dialog only after their
 * request has succeeded.
 */
import {
  closeDialog,
  controlValue,
  draw,
  openDialog,
  setControlValue,
  setShown,
  setTexts,
  whileDisabled,
} from '../../../shared/elements.ts';
import { onClick, onDismiss } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { facts, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import { runCommand } from '../../frame/commands.ts';
import { requestOperationConfirmation } from '../../frame/confirmation.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { OPENED_DIALOG, showNewest } from '../../frame/newest.ts';
import { attempt, toastError } from '../../frame/toast.ts';
import { HANDOVER_SHIFT, WORK_ITEM_ROLE } from '../../frame/work-labels.ts';
import { drawTrail } from '../tasks/trail.ts';
import { assigneeName, priorityTag, slaBadge, workStatusName } from '../tasks/work-item.ts';
import { dutyTrail, HANDOVER_STATUS, type HandoverDetail } from './duty-records.ts';

type FrozenTask = HandoverDetail['snapshot'][number];

const DIALOG = 'handover-dialog';
const NOTE = 'handover-acceptance-note';

const HANDOVER_EVENT = { CREATE: '发起交接', ACCEPT: '确认接班', CANCEL: '取消交接' };

/**
 * Escalation is tested first and hides the overdue state: a task with escalation_level 1 that is
 * also overdue shows 已升级, not 已逾期. Both values come from the snapshot, not from the live task.
 */
function frozenSlaBadge(task: FrozenTask) {
  if (task.escalation_level > 0) return slaBadge('已升级', 'escalated');
  return task.overdue ? slaBadge('已逾期', 'danger') : slaBadge('正常');
}

const SNAPSHOT_COLUMNS: Columns<FrozenTask> = {
  任务: (task) => twoLines(task.title, task.work_no),
  // A task frozen without a priority is shown as P2.
  优先级: (task) => priorityTag(task.priority || 'P2'),
  状态: (task) => workStatusName(task.status),
  处理人: (task) => assigneeName(task.assignee),
  SLA: frozenSlaBadge,
};

/**
 * Several facts fall back in order. The receiver is whoever accepted, else the named target, else
 * 待确认. The finish time is the acceptance or, failing that, the cancellation, so an open sheet
 * passes an empty value to dateTime.
 */
function overviewOf(sheet: HandoverDetail) {
  const [statusName] = HANDOVER_STATUS[sheet.status];
  return facts([
    ['交接单号', sheet.handover_no],
    ['关联排班', sheet.schedule_no || '独立交接'],
    ['交接角色', labelOf(WORK_ITEM_ROLE, sheet.owner_role)],
    ['班次类型', labelOf(HANDOVER_SHIFT, sheet.shift_code)],
    ['当前状态', statusName],
    ['交班人', sheet.from_user],
    ['接班人', sheet.accepted_by || sheet.to_user || '待确认'],
    ['未完成任务', `${number(sheet.open_task_count)} 项`],
    ['逾期 / 升级', `${number(sheet.overdue_task_count)} / ${number(sheet.escalated_task_count)}`],
    ['发起时间', dateTime(sheet.created_at)],
    ['完成时间', dateTime(sheet.accepted_at || sheet.cancelled_at)],
  ]);
}

/**
 * Redraws every part of the dialog from the sheet alone, so nothing from the previously opened
 * handover stays behind. The buttons follow the can_accept and can_cancel flags that came with the
 * sheet; no permission is worked out here.
 */
function renderHandoverDialog(sheet: HandoverDetail): void {
  const { snapshot: rows } = sheet;
  setTexts({
    'handover-dialog-title': sheet.shift_label,
    'handover-summary': sheet.summary,
    'handover-snapshot-count': `${number(rows.length)} 项`,
  });
  draw('handover-overview', overviewOf(sheet));
  drawTable('handover-snapshot-table', { columns: SNAPSHOT_COLUMNS, rows, empty: '提交时没有未完成任务' });
  drawTrail('handover-event', dutyTrail(sheet, HANDOVER_EVENT), '尚无交接轨迹');
  // The note field is shared by all sheets; without this reset, text typed for one handover would
  // still be there when the next one opens.
  setControlValue(NOTE, '');
  setShown('handover-acceptance-field', sheet.can_accept);
  setShown('handover-accept-button', sheet.can_accept);
  setShown('handover-cancel-button', sheet.can_cancel);
}

export function openHandover(admin: AdminContext, handoverNo: string): Promise<boolean> {
  return attempt(() => {
    const read = api(admin, 'GET /api/admin/shift-handovers/:handoverNo', { params: [handoverNo] });
    // The schedule dialog's opener passes the same OPENED_DIALOG key, so reads for either dialog
    // compete for one slot.
    return showNewest(admin, OPENED_DIALOG, read, (sheet) => {
      // Stored before the dialog opens, because the accept and cancel handlers read the sheet from
      // here.
      admin.store.selectedHandover = sheet;
      renderHandoverDialog(sheet);
      openDialog(DIALOG);
    });
  });
}

async function acceptHandover(admin: AdminContext): Promise<void> {
  const sheet = admin.store.selectedHandover;
  // Trimming makes a note of only spaces count as missing, and the request is then not sent.
  const note = controlValue(NOTE).trim();
  if (!sheet || !note) return toastError('请填写接班确认说明');
  await runCommand(admin, async () => {
    // The accept button stays disabled while the request runs, so a second click cannot post the
    // acceptance again.
    await whileDisabled('handover-accept-button', () =>
      api(admin, 'POST /api/admin/shift-handovers/:handoverNo/accept', { params: [sheet.handover_no], body: { note } }),
    );
    // Reached only when the request resolves; a failure leaves the dialog open with the typed note
    // intact.
    closeDialog(DIALOG);
    return '接班确认已完成并写入交接轨迹';
  });
}

async function cancelHandover(admin: AdminContext): Promise<void> {
  // Held in a local across the confirmation, so the request goes to the sheet the user was shown
  // even if the store slot changes meanwhile.
  const sheet = admin.store.selectedHandover;
  if (!sheet) return;
  const confirmed = await requestOperationConfirmation(admin, {
    kicker: 'HANDOVER CANCELLATION',
    title: '取消交接单',
    summary: '该交接将终止，接班人无法再确认接班。',
    objects: [
      ['交接单', sheet.handover_no],
      ['班次', sheet.shift_label],
      ['交班人', sheet.from_user],
      ['待接班人', sheet.to_user || '同角色人员'],
    ],
    impact: '已冻结的任务快照和既有交接轨迹仍会保留，用于责任追溯。',
    tone: 'danger',
    confirmLabel: '确认取消',
    noteLabel: '取消原因',
    defaultNote: '交接安排发生变化',
    requireNote: true,
  });
  if (!confirmed) return;
  await runCommand(admin, async () => {
    await api(admin, 'POST /api/admin/shift-handovers/:handoverNo/cancel', {
      params: [sheet.handover_no],
      body: { reason: confirmed.note },
    });
    closeDialog(DIALOG);
    return '交接单已取消';
  });
}

export function bindHandoverDialog(admin: AdminContext): void {
  onDismiss(DIALOG, ['handover-dialog-close']);
  onClick('handover-accept-button', () => acceptHandover(admin));
  onClick('handover-cancel-button', () => cancelHandover(admin));
}
