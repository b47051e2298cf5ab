/** How a work item is shown wherever it appears: in the task centre, on a checklist, in a handover's snapshot. */

import { html, type Markup } from '#runtime/markup.ts';
import type { WorkStatus } from '../../../../backend/db/schema/work-items.ts';
import { labelOf } from '../../../shared/labels.ts';
import { pill, type Tone } from '../../../shared/pieces.ts';
import type { Answer } from '../../frame/api.ts';
import { dateTime } from '../../frame/format.ts';
import { isTerminal, WORK_ITEM_SLA, WORK_ITEM_STATUS } from '../../frame/work-labels.ts';

export type WorkItem = Answer<'GET /api/admin/work-items'>[number];
export type WorkItemDetail = Answer<'GET /api/admin/work-items/:workNo'>;

type SlaTone = 'escalated' | 'danger' | 'warning' | '';

const WARNING_MINUTES = 30;

const STATUS_TONES: Record<WorkStatus, Tone> = {
  OPEN: 'pending',
  IN_PROGRESS: 'active',
  BLOCKED: 'denied',
  COMPLETED: 'success',
  CANCELLED: 'done',
};

export const workStatusName = (status: string): string => labelOf(WORK_ITEM_STATUS, status);

export const workStatusPill = (status: WorkStatus): Markup =>
  pill(workStatusName(status), STATUS_TONES[status] ?? 'pending');

export const assigneeName = (assignee: string | null | undefined): string => assignee || '待认领';

/** Empty for an item that refers to nothing. */
export function referenceText({ reference_type, reference_no }: WorkItem): string {
  return reference_no && `${reference_type || 'REF'} · ${reference_no}`;
}

export function priorityTag(priority: string): Markup {
  return html`<span class="status-pill priority-tag ${priority.toLowerCase()}">${priority}</span>`;
}

export function slaBadge(label: string, tone: SlaTone = ''): Markup {
  return html`<span class="status-pill sla-badge ${tone}">${label}</span>`;
}

function durationMinutes(signedMinutes: number): string {
  const total = Math.abs(signedMinutes);
  if (total < 60) return `${total} 分钟`;
  const hours = `${Math.floor(total / 60)} 小时`;
  return total % 60 === 0 ? hours : `${hours} ${total % 60}分`;
}

function slaTone(item: WorkItem): SlaTone {
  if (item.sla_state === 'ESCALATED') return 'escalated';
  if (item.overdue) return 'danger';
  return (item.sla_remaining_minutes ?? 0) <= WARNING_MINUTES ? 'warning' : '';
}

function remainingText(item: WorkItem): string {
  const minutes = item.sla_remaining_minutes;
  if (minutes === null) return '未设置';
  const awaitsResponse = !item.resolution_overdue && item.status === 'OPEN' && !item.first_claimed_at;
  return `${awaitsResponse ? '首响' : '处理'}${minutes < 0 ? '超时' : '剩余'} ${durationMinutes(minutes)}`;
}

export function workItemSlaMarkup(item: WorkItem): Markup {
  if (isTerminal(item.status)) return html`${slaBadge('已闭环')}<small>${dateTime(item.completed_at)}</small>`;
  const badge = slaBadge(labelOf(WORK_ITEM_SLA, item.sla_state), slaTone(item));
  return html`${badge}<small>${remainingText(item)} · ${dateTime(item.due_at)}</small>`;
}
