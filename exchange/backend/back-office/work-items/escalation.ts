/*
 * Finds tasks that have missed a deadline and raises them to escalation level 1. escalateOverdue
 * first fills in missing deadlines, then selects the overdue tasks still at level 0 and, in one
 * transaction, updates each and adds a note and an event. The raised level keeps a task out of the
 * next run, so repeated runs are harmless.
 */
import { queryAll } from '../../db/query.ts';
import type { WorkItemRow } from '../../db/schema/work-items.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { OVERDUE_SQL, slaDeadlines, slaView } from './sla.ts';
import { insertNote, recordEvent, writeWorkItem } from './store.ts';

const SLA_ACTOR = 'system-sla';

/** Gives items without a deadline the one that their priority would have set at creation, and counts them. */
export function backfillSlaDeadlines(db: DatabaseSync): number {
  const sql = 'SELECT * FROM admin_work_items WHERE response_due_at IS NULL OR due_at IS NULL';
  const items = queryAll<WorkItemRow>(db, sql);
  for (const item of items) {
    // The deadlines count from the creation, not from now, so an old task may be overdue as soon
    // as it gets them. A deadline that is already set is kept.
    const deadlines = slaDeadlines(item.priority, item.created_at);
    writeWorkItem(db, item.work_no, {
      response_due_at: item.response_due_at ?? deadlines.response_due_at,
      due_at: item.due_at ?? deadlines.due_at,
    });
  }
  return items.length;
}

function overdueReason(item: WorkItemRow, now: string): string {
  const { response_overdue, resolution_overdue } = slaView(item, now);
  if (response_overdue && resolution_overdue) return '首响与处理时限均已逾期';
  // The query selects tasks with at least one missed deadline, so if it is not the response, it is
  // the resolution.
  return response_overdue ? '首响时限已逾期' : '处理时限已逾期';
}

function escalate(db: DatabaseSync, item: WorkItemRow, now: string): void {
  const reason = overdueReason(item, now);
  writeWorkItem(db, item.work_no, { escalation_level: 1, escalated_at: now, updated_at: now });
  insertNote(db, item.work_no, { actor: SLA_ACTOR, note: `${reason}，任务已自动升级并通知超级管理员关注。`, at: now });
  // Both statuses are the same because an escalation changes the level, not the progress of the
  // task.
  recordEvent(db, {
    workNumber: item.work_no,
    action: 'SLA_ESCALATE',
    actor: SLA_ACTOR,
    fromStatus: item.status,
    toStatus: item.status,
    note: `${reason}，任务升级级别调整为 1。`,
    createdAt: now,
  });
}

/** There is one level: an item is escalated at most once between two reopenings. */
export function escalateOverdue(db: DatabaseSync, time = new Date()) {
  const now = time.toISOString();
  // Without this, a task lacking deadlines would have nothing to compare with the time and would
  // be passed over.
  backfillSlaDeadlines(db);
  const sql = `SELECT * FROM admin_work_items WHERE escalation_level = 0 AND ${OVERDUE_SQL}`;
  // The time is bound twice, once for each of the two deadlines in the condition.
  const overdue = queryAll<WorkItemRow>(db, sql, now, now);
  if (overdue.length) {
    inTransaction(db, () => {
      for (const item of overdue) escalate(db, item, now);
    });
  }
  return { escalated: overdue.length, workNos: overdue.map((item) => item.work_no) };
}
