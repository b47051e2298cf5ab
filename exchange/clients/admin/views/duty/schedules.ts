/*
 * Connects the schedule table and the schedule dialog to their actions. Clicks arrive through data
 * attributes on the drawn buttons and lead to the detail dialog, a status change, the handover
 * form, a linked handover or a checklist result. Actions that need more than a number look the
 * schedule up in the loaded list first. Status changes ask for confirmation with a note before
 * anything is sent.
 */
import { byId, closeDialog } from '../../../shared/elements.ts';
import { delegateClicks, onClick, onDismiss } from '../../../shared/events.ts';
import { openRecordForm } from '../../forms/form-dialog.ts';
import { api } from '../../frame/api.ts';
import { runCommand } from '../../frame/commands.ts';
import { type ConfirmationRequest, requestOperationConfirmation } from '../../frame/confirmation.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { showWorkItem } from '../../frame/navigation.ts';
import { bindFilters } from '../../frame/render.ts';
import { toastError } from '../../frame/toast.ts';
import { bindChecklistResultDialog, requestShiftChecklistResult } from './checklist-answers.ts';
import type { ChecklistOutcome } from './checklist-item.ts';
import { scheduleStatusName } from './duty-records.ts';
import { openHandover } from './handover-dialog.ts';
import { openShiftSchedule } from './schedule-dialog.ts';
import { renderShiftSchedules } from './schedule-list.ts';

/**
 * Only the statuses a user can request. PLANNED and HANDOVER are left out because no button here
 * sets them.
 */
type TargetStatus = 'ACTIVE' | 'COMPLETED' | 'CANCELLED';

const DIALOG = 'shift-schedule-dialog';
const FILTERS = ['shift-schedule-search', 'shift-schedule-status', 'shift-schedule-role'];
const SCHEDULE_GONE = '排班已变化，请刷新后重试';

const TRANSITIONS: Record<TargetStatus, ConfirmationRequest> = {
  ACTIVE: {
    title: '确认启班',
    summary: '记录到岗并开始承担值班职责',
    defaultNote: '已到岗并核对当前任务与运行状态',
    confirmLabel: '确认启班',
    tone: 'standard',
  },
  COMPLETED: {
    title: '确认完成班次',
    summary: '结束当前班次并固化巡检证据',
    defaultNote: '本班工作已处理完成，无需发起交接',
    confirmLabel: '完成班次',
    tone: 'warning',
  },
  CANCELLED: {
    title: '取消值班排班',
    summary: '取消后该排班不再进入值班责任链',
    defaultNote: '值班安排发生变化',
    confirmLabel: '确认取消',
    tone: 'danger',
    noteLabel: '取消原因',
  },
};

/**
 * Returns undefined when the number is absent or a reload has dropped the schedule; both callers
 * pair that case with SCHEDULE_GONE.
 */
const loadedSchedule = ({ store }: AdminContext, scheduleNo: string | undefined) =>
  store.shiftSchedules.find(({ schedule_no }) => schedule_no === scheduleNo);

/**
 * Runs in three steps: find the schedule, confirm, post. The note typed in the confirmation
 * becomes the note of the status change.
 */
async function transitionShiftSchedule(admin: AdminContext, scheduleNo: string | undefined, status: TargetStatus) {
  const schedule = loadedSchedule(admin, scheduleNo);
  if (!schedule) return toastError(SCHEDULE_GONE);
  // TRANSITIONS is spread last so that its entries override the shared ones. Cancelling therefore
  // labels the note 取消原因, while the other two keep 状态说明. Moving the spread to the top would lose
  // that label.
  const confirmed = await requestOperationConfirmation(admin, {
    kicker: 'SHIFT STATUS',
    objects: [
      ['排班编号', schedule.schedule_no],
      ['班次', schedule.shift_label],
      ['值班人', schedule.assignee],
      ['目标状态', scheduleStatusName(status)],
    ],
    impact: '状态说明和操作身份会进入排班事件轨迹，不能被前端覆盖。',
    noteLabel: '状态说明',
    requireNote: true,
    ...TRANSITIONS[status],
  });
  if (!confirmed) return;
  await runCommand(admin, async () => {
    await api(admin, 'POST /api/admin/shift-schedules/:scheduleNo/status', {
      params: [schedule.schedule_no],
      body: { status, note: confirmed.note },
    });
    return `排班已更新为“${scheduleStatusName(status)}”`;
  });
}

function handoverFromSchedule(admin: AdminContext, scheduleNo: string): void {
  // A schedule that was not found is passed on as undefined together with the message. The
  // selectedShiftSchedule slot is the one the detail dialog fills too.
  openRecordForm(admin, 'handover', 'selectedShiftSchedule', loadedSchedule(admin, scheduleNo), SCHEDULE_GONE);
}

function openLinkedHandover(admin: AdminContext): void {
  const { handoverNo } = byId('shift-schedule-linked-handover').dataset;
  if (!handoverNo) return;
  // The schedule dialog closes first, so the handover dialog does not open on top of it.
  closeDialog(DIALOG);
  openHandover(admin, handoverNo);
}

/**
 * The checklist is redrawn for each schedule, so its clicks are handled on the container. Opening
 * a work item closes the dialog before moving to the other view, while recording a result leaves
 * it open.
 */
function bindScheduleDialog(admin: AdminContext): void {
  onDismiss(DIALOG, ['shift-schedule-dialog-close']);
  onClick('shift-schedule-linked-handover', () => openLinkedHandover(admin));
  delegateClicks('shift-checklist', {
    'data-open-checklist-work': (workNo) => {
      closeDialog(DIALOG);
      showWorkItem(admin, workNo);
    },
    'data-checklist-result': (outcome, button) => {
      // The dataset entries come from data-checklist-schedule and data-checklist-item; the empty
      // defaults only satisfy the string types.
      const { checklistSchedule: scheduleNo = '', checklistItem: itemId = '' } = button.dataset;
      requestShiftChecklistResult(admin, { scheduleNo, itemId, outcome: outcome as ChecklistOutcome });
    },
  });
}

/**
 * Shares the id handovers with the handover list, so both views belong to the same page. The
 * opener lets other code open a schedule by number through the view.
 */
export const schedulesView: AdminView = {
  id: 'handovers',
  render: renderShiftSchedules,
  openers: { shiftSchedule: openShiftSchedule },
  bind(admin) {
    bindFilters(admin, FILTERS, renderShiftSchedules);
    delegateClicks('shift-schedule-table', {
      'data-open-shift-schedule': (scheduleNo) => openShiftSchedule(admin, scheduleNo),
      'data-schedule-handover': (scheduleNo) => handoverFromSchedule(admin, scheduleNo),
      'data-schedule-status': (status, button) =>
        transitionShiftSchedule(admin, button.dataset.scheduleNo, status as TargetStatus),
      'data-open-handover': (handoverNo) => openHandover(admin, handoverNo),
    });
    bindScheduleDialog(admin);
    bindChecklistResultDialog(admin);
  },
};
