/*
 * Records the answer to a duty checklist item. A normal result is sent at once with a fixed note,
 * while an issue or a skip is first kept in the store as the pending answer and explained in a
 * dialog, whose submit picks it up again. Both paths end in the same request, after which the
 * saved schedule replaces the old one in the store and the list and the schedule dialog are
 * redrawn.
 */
import {
  byId,
  closeDialog,
  controlValue,
  openDialog,
  setControlValue,
  setShown,
  setTexts,
  whileDisabled,
} from '../../../shared/elements.ts';
import { onDismiss, onSubmit } from '../../../shared/events.ts';
import { api } from '../../frame/api.ts';
import { attemptCommand } from '../../frame/commands.ts';
import type { AdminContext } from '../../frame/context.ts';
import { keepFromLoads } from '../../frame/newest.ts';
import type { Store } from '../../frame/store.ts';
import { toast, toastError } from '../../frame/toast.ts';
import type { ChecklistOutcome } from './checklist-item.ts';
import { renderShiftScheduleDialog } from './schedule-dialog.ts';
import { renderShiftSchedules } from './schedule-list.ts';

/**
 * The type parameter lets ExplainedAnswer narrow the outcome to those that have an entry in
 * EXPLANATIONS.
 */
export interface ChecklistAnswer<Outcome = ChecklistOutcome> {
  scheduleNo: string;
  itemId: string;
  outcome: Outcome;
}

/** An answer that has to be explained before it is sent. */
export type ExplainedAnswer = ChecklistAnswer<keyof typeof EXPLANATIONS>;

const DIALOG = 'checklist-result-dialog';
const NOTE = 'checklist-result-note';
const PRIORITY = 'checklist-result-priority';

/**
 * The keys decide which outcomes need the dialog. The skip note is prefilled and already longer
 * than its minimum, so it can be sent unchanged; the issue note starts empty and has to be typed.
 */
const EXPLANATIONS = {
  ISSUE: { title: '上报巡检异常', note: '', placeholder: '说明发现的异常、影响范围和建议处置方式', minLength: 4 },
  SKIPPED: {
    title: '说明跳过原因',
    note: '本班无相关业务，经核对后说明跳过',
    placeholder: '说明为什么本班可以跳过该事项',
    minLength: 2,
  },
};

const SUCCESS: Record<ChecklistOutcome, (priority: string) => string> = {
  NORMAL: () => '巡检结果已确认正常',
  ISSUE: (priority) => `异常已上报并生成 ${priority} 处置任务`,
  SKIPPED: () => '巡检项已记录为跳过',
};

function updateShiftChecklist(admin: AdminContext, answer: ChecklistAnswer, note: string, priority = '') {
  const { scheduleNo, itemId, outcome } = answer;
  const { store } = admin;
  return attemptCommand(async () => {
    const saved = await whileDisabled('checklist-result-submit', () =>
      api(admin, 'POST /api/admin/shift-schedules/:scheduleNo/checklist/:itemId', {
        params: [scheduleNo, itemId],
        body: { result: outcome, priority, note },
      }),
    );
    // Reached only when the request succeeds. If it fails, the store stays as it was and the
    // dialog keeps the typed note for another try.
    store.selectedShiftSchedule = saved;
    store.shiftSchedules = store.shiftSchedules.map((row) =>
      row.schedule_no === saved.schedule_no ? { ...row, ...saved } : row,
    );
    keepFromLoads(admin, 'shiftSchedules');
    renderShiftSchedules(admin);
    renderShiftScheduleDialog(saved);
    closeDialog(DIALOG);
    toast(SUCCESS[outcome](priority));
  });
}

function itemTitle({ selectedShiftSchedule: schedule }: Store, itemId: string): string {
  // The selected schedule may be a record without a checklist, so the property is tested first. A
  // missing schedule or item ends in the general title.
  const checklist = schedule && 'checklist' in schedule ? schedule.checklist : [];
  return checklist.find(({ id }) => String(id) === itemId)?.title ?? '值班巡检事项';
}

function askForExplanation(store: Store, answer: ExplainedAnswer): void {
  const { title, note, placeholder } = EXPLANATIONS[answer.outcome];
  // Set before the dialog opens, because submitting reads the schedule, item and outcome from here
  // and not from the form. The next question overwrites it.
  store.pendingChecklistAnswer = answer;
  setTexts({ 'checklist-result-title': title, 'checklist-result-item': itemTitle(store, answer.itemId) });
  setShown('checklist-result-priority-field', answer.outcome === 'ISSUE');
  // Both fields are reset at each opening, or the text and priority of an earlier answer would
  // carry over.
  setControlValue(PRIORITY, 'P1');
  setControlValue(NOTE, note);
  byId(NOTE).setAttribute('placeholder', placeholder);
  openDialog(DIALOG);
}

export function requestShiftChecklistResult(admin: AdminContext, answer: ChecklistAnswer): void {
  const { outcome } = answer;
  if (outcome === 'NORMAL') updateShiftChecklist(admin, answer, '已在管理端确认核验完成，当前结果正常');
  else askForExplanation(admin.store, { ...answer, outcome });
}

function submitShiftChecklistResult(admin: AdminContext): void {
  const answer = admin.store.pendingChecklistAnswer;
  if (!answer) return;
  // Trimmed before measuring, so spaces alone do not count as an explanation.
  const note = controlValue(NOTE).trim();
  if (note.length < EXPLANATIONS[answer.outcome].minLength) toastError('请填写完整的处理说明');
  else updateShiftChecklist(admin, answer, note, answer.outcome === 'ISSUE' ? controlValue(PRIORITY) : '');
}

export function bindChecklistResultDialog(admin: AdminContext): void {
  onDismiss(DIALOG, ['checklist-result-close', 'checklist-result-cancel']);
  onSubmit('checklist-result-form', () => submitShiftChecklistResult(admin));
}
