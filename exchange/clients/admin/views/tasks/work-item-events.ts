import type { TrailEntry } from './trail.ts';
import { assigneeName, type WorkItemDetail, workStatusName } from './work-item.ts';

type WorkItemEvent = WorkItemDetail['events'][number];

const WORK_ITEM_EVENT: Partial<Record<string, [label: string, tone: 'neutral' | 'active' | 'success' | 'danger']>> = {
  BASELINE: ['历史状态基线', 'neutral'],
  CREATE: ['创建任务', 'neutral'],
  CLAIM: ['认领任务', 'active'],
  BULK_CLAIM: ['批量认领', 'active'],
  RELEASE: ['释放任务', 'neutral'],
  ASSIGN: ['调整处理人', 'neutral'],
  UPDATE: ['更新任务', 'neutral'],
  PRIORITY_CHANGE: ['调整优先级', 'neutral'],
  STATUS_CHANGE: ['变更状态', 'neutral'],
  BLOCK: ['标记阻塞', 'danger'],
  COMPLETE: ['完成任务', 'success'],
  CANCEL: ['取消任务', 'danger'],
  REOPEN: ['重新打开', 'active'],
  EVIDENCE_VERIFY: ['证据核验通过', 'success'],
  EVIDENCE_REJECT: ['证据标记异常', 'danger'],
  EVIDENCE_REMEDIATE: ['证据整改完成', 'success'],
  EVIDENCE_REMEDIATION_REOPEN: ['证据整改重开', 'active'],
  EVIDENCE_REVERIFY: ['原证据复验通过', 'success'],
  REMEDIATION_UPDATE: ['补充整改要求', 'danger'],
  SLA_ESCALATE: ['SLA 自动升级', 'danger'],
  AUTO_UPDATE: ['同步业务状态', 'neutral'],
  AUTO_REOPEN: ['业务源重新打开', 'active'],
  AUTO_COMPLETE: ['业务源自动闭环', 'success'],
};

function statusChange({ from_status: from, to_status: to }: WorkItemEvent): string {
  if (!to) return '';
  return from && from !== to ? `${workStatusName(from)} → ${workStatusName(to)}` : workStatusName(to);
}

function assigneeChange({ from_assignee: from, to_assignee: to }: WorkItemEvent): string {
  return from === to ? '' : `${assigneeName(from)} → ${assigneeName(to)}`;
}

export function eventEntry(event: WorkItemEvent): TrailEntry {
  const [title, tone] = WORK_ITEM_EVENT[event.action] ?? [event.action, 'neutral'];
  const byline = [event.actor, statusChange(event), assigneeChange(event)].filter(Boolean).join(' · ');
  return { title, tone, icon: title.charAt(0), time: event.created_at, byline, note: event.note };
}
