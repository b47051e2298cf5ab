/*
 * Builds the markup of one checklist item in a shift schedule: its result, who answered it, the
 * note, the progress of the task an issue opened, and the buttons that fit its state. The item's
 * own result and the status of the linked task together decide the look, so an issue whose task
 * has ended is shown as closed. The buttons only carry data attributes; acting on them is left to
 * whoever handles the clicks.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { labelOf } from '../../../shared/labels.ts';
import { type ButtonLook, pill, rowButton, type Tone } from '../../../shared/pieces.ts';
import { dateTime } from '../../frame/format.ts';
import { isTerminal, WORK_ITEM_SLA } from '../../frame/work-labels.ts';
import { assigneeName, workStatusPill } from '../tasks/work-item.ts';
import type { ScheduleDetail } from './duty-records.ts';

export type ChecklistOutcome = 'NORMAL' | 'ISSUE' | 'SKIPPED';

type Item = ScheduleDetail['checklist'][number];
type Look = [label: string, tone: Tone, marker: string];

const UNANSWERED: Look = ['待处理', 'pending', '·'];
const CLOSED_ISSUE: Look = ['异常已闭环', 'success', '✓'];
const LOOKS: Partial<Record<string, Look>> = {
  NORMAL: ['结果正常', 'success', '✓'],
  ISSUE: ['发现异常', 'denied', '!'],
  SKIPPED: ['已跳过', 'done', '—'],
};

const ANSWERS: [label: string, outcome: ChecklistOutcome, look?: ButtonLook][] = [
  ['正常', 'NORMAL', 'approve'],
  ['发现异常', 'ISSUE', 'danger'],
  ['说明跳过', 'SKIPPED'],
];

/**
 * A recorded result wins. An item that is done without one counts as normal, and otherwise the
 * status is passed on: PENDING has no entry in LOOKS and so ends up as UNANSWERED.
 */
const resultOf = ({ result, status }: Item): string => result || (status === 'DONE' ? 'NORMAL' : status);
const isIssue = (item: Item) => item.result === 'ISSUE';
/**
 * The result stays ISSUE after the task has ended, so closing shows only in the linked task's
 * status.
 */
const isClosedIssue = (item: Item) => isIssue(item) && isTerminal(item.work_status);

function metaLine(item: Item): string {
  const issue = isIssue(item) ? [item.issue_priority || 'P1', item.work_no] : [];
  const answer = item.completed_by ? [item.completed_by, dateTime(item.completed_at)] : [];
  // The filter drops empty parts, so no stray separators appear. A required issue without a
  // priority or task number, not yet signed, reads 必检事项 · P1.
  return [item.required ? '必检事项' : '可选事项', ...issue, ...answer].filter(Boolean).join(' · ');
}

/** How the task that an issue opened is getting on. */
function issueProgress(item: Item): MarkupValue {
  if (!isIssue(item) || !item.work_status) return null;
  const sla = item.work_sla_state ? labelOf(WORK_ITEM_SLA, item.work_sla_state) : '未设置 SLA';
  // The completion time takes the place of the due time once there is one.
  const line = `${assigneeName(item.work_assignee)} · ${sla} · ${dateTime(item.work_completed_at || item.work_due_at)}`;
  // The resolution is held back until the task has ended, even if some text is already recorded.
  const resolution = isClosedIssue(item) && item.work_resolution;
  return [
    html`<div class="checklist-progress">${workStatusPill(item.work_status)}<small>${line}</small></div>`,
    resolution && html`<div class="checklist-resolution"><strong>处置结论</strong><p>${resolution}</p></div>`,
  ];
}

function actionsOf(schedule: ScheduleDetail, item: Item): Markup[] {
  // Both conditions are needed: the user may update this schedule, and the item is still
  // unanswered. After that, the only button left is the one leading to a linked task.
  if (schedule.can_update_checklist && item.status === 'PENDING') {
    // Each button names the schedule as well as the item, because an answer is sent under both.
    const place = { 'data-checklist-item': item.id, 'data-checklist-schedule': schedule.schedule_no };
    return ANSWERS.map(([label, outcome, look]) =>
      rowButton(label, { 'data-checklist-result': outcome, ...place }, look),
    );
  }
  if (!item.work_no) return [];
  const marker = { 'data-open-checklist-work': item.work_no };
  return [isClosedIssue(item) ? rowButton('查看结论', marker) : rowButton('查看处置', marker, 'danger')];
}

export function checklistItem(schedule: ScheduleDetail, item: Item): Markup {
  const result = resultOf(item);
  // The closed case has to be tested first. Its result is still ISSUE, so the table would show it
  // as an open anomaly.
  const [label, tone, marker] = isClosedIssue(item) ? CLOSED_ISSUE : (LOOKS[result] ?? UNANSWERED);
  const actions = actionsOf(schedule, item);
  return html`
    <article class="checklist-item ${result.toLowerCase()} ${isClosedIssue(item) && 'closed'}">
      <header><i>${marker}</i><strong>${item.title}</strong>${pill(label, tone)}</header>
      <small>${metaLine(item)}</small>
      ${item.note && html`<p>${item.note}</p>`}
      ${issueProgress(item)}
      ${actions.length > 0 && html`<div class="button-row">${actions}</div>`}
    </article>`;
}
