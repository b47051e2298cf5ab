/*
 * Lists the action tasks owned within a scope and moves them between statuses. An update is
 * validated, checked against the scope of the task's owner, and written with its event in one
 * transaction; a request that changes nothing skips the write. The answer is read back through the
 * listing, so it carries the same names, due flags and history as the list.
 */
import { insertRow, queryAll, queryOne, updateRows } from '../../db/query.ts';
import { rankSql } from '../../db/rank.ts';
import { inTransaction } from '../../db/transaction.ts';
import { DAY_MS, nowIso } from '../../domain/dates.ts';
import { trimmed } from '../../domain/input.ts';
import { dueFlags } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { oneDecimal } from '../figures.ts';
import { type CommandContext, MAX_NOTE_LENGTH, readCode, readCommandContext, type StatusInput } from '../input.ts';
import { type ActionEventRow, type ActionTaskRow, TASK_STATUSES, type TaskStatus } from '../schema/records.ts';
import { canAccessScope, DEFAULT_ROOT_ID, SUBTREE_IDS } from '../scope.ts';
import { newRecordNumber } from '../tokens.ts';
import { type HistoryEntry, readHistories, storedRecord } from './history.ts';

interface OwnedTaskRow extends ActionTaskRow {
  owner_name: string;
  owner_role: string;
  owner_region: string;
  owner_city: string;
  scope_name: string;
}

/**
 * A stored task with what is worked out at reading time: the due flags and remaining days go stale
 * as the clock runs and are not saved.
 */
export interface ActionTaskRecord extends OwnedTaskRow {
  is_overdue: boolean;
  is_due_soon: boolean;
  /** Negative once the due time has passed. */
  days_remaining: number;
  history: HistoryEntry<ActionEventRow>[];
}

/** The tasks that members of the scope own, also those that were issued from above it. */
export function actionTasks(team: TeamContext, scopeId = DEFAULT_ROOT_ID): ActionTaskRecord[] {
  // Unfinished tasks are ranked by status, then by priority and due time. The task id comes last,
  // so tasks that tie on all of these keep a steady order.
  const tasks = queryAll<OwnedTaskRow>(
    team.db,
    `SELECT task.*, owner.member_name AS owner_name, owner.member_role AS owner_role,
       owner.region AS owner_region, owner.city AS owner_city, scope.member_name AS scope_name
     FROM team_action_tasks task
     JOIN team_members owner ON owner.member_id = task.owner_member_id
     JOIN team_members scope ON scope.member_id = task.scope_root_id
     WHERE task.owner_member_id IN (${SUBTREE_IDS})
     ORDER BY ${rankSql('task.status', ['TODO', 'IN_PROGRESS'])},
       ${rankSql('task.priority', ['HIGH', 'MEDIUM'])},
       task.due_at, task.task_id`,
    scopeId,
  );
  const taskIds = tasks.map((task) => task.task_id);
  const historyOf = readHistories<ActionEventRow>(team, 'team_action_events', 'task_id', taskIds);
  const now = Date.now();
  return tasks.map((task) => {
    // A completed task is passed as not open, so its due time no longer counts against it.
    const { is_overdue, is_due_soon } = dueFlags(task.status !== 'COMPLETED', task.due_at, now);
    // In days with one decimal: 36 hours ahead gives 1.5, and 12 hours late gives -0.5. Completed
    // tasks get a figure as well.
    const daysRemaining = oneDecimal((Date.parse(task.due_at) - now) / DAY_MS);
    return { ...task, is_overdue, is_due_soon, days_remaining: daysRemaining, history: historyOf(task.task_id) };
  });
}

export function updateActionTask(
  team: TeamContext,
  taskId: string,
  input: StatusInput,
  context: CommandContext,
): ActionTaskRecord {
  const { scopeId, actorId } = readCommandContext(context);
  // The status and note are checked before the task is looked up, so an invalid status is refused
  // as such even for an unknown task id.
  const status = readCode(input.status, TASK_STATUSES);
  ensure(status, 'TEAM_ACTION_INVALID', '行动任务状态无效');
  const note = trimmed(input.note);
  ensure(note.length <= MAX_NOTE_LENGTH, 'TEAM_ACTION_INVALID', '处理记录不能超过 500 个字符');
  const task = queryOne<ActionTaskRow>(team.db, 'SELECT * FROM team_action_tasks WHERE task_id = ?', taskId);
  // A missing task and one outside the scope get the same refusal. What counts is the owner's
  // place in the network, not the scope that issued the task.
  ensure(
    task && canAccessScope(team, scopeId, task.owner_member_id),
    'TEAM_ACTION_DENIED',
    '当前网体无权处理该行动任务',
    403,
  );
  // Only the step into COMPLETED demands a result; a task that is already completed can be sent
  // again without one.
  const completes = status === 'COMPLETED' && task.status !== 'COMPLETED';
  ensure(note || !completes, 'TEAM_ACTION_NOTE_REQUIRED', '标记完成时请填写处理结果');

  // With the same status and no note there is nothing to record, so neither updated_at nor the
  // history changes.
  if (note || status !== task.status) {
    inTransaction(team.db, () => moveTask(team, task, status, note, actorId || scopeId));
  }
  return storedRecord(actionTasks(team, scopeId), 'task_id', taskId);
}

/**
 * Writes the new state and its event; the caller provides the transaction that keeps the two
 * together. The task must be the row as read before the update, since its status becomes
 * from_status.
 */
function moveTask({ db }: TeamContext, task: ActionTaskRow, status: TaskStatus, note: string, actorId: string): void {
  const now = nowIso();
  const completed = status === 'COMPLETED';
  // Any status other than COMPLETED clears the completion note and time, so a reopened task
  // carries no old result. The earlier note remains in the events.
  updateRows<ActionTaskRow>(
    db,
    'team_action_tasks',
    { status, completion_note: completed ? note : '', completed_at: completed ? now : null, updated_at: now },
    { task_id: task.task_id },
  );
  // An empty note gets here only with a changed status other than COMPLETED, so the two default
  // texts cover starting the work and reopening.
  insertRow<ActionEventRow>(db, 'team_action_events', {
    event_no: newRecordNumber('ACTEV'),
    task_id: task.task_id,
    actor_member_id: actorId,
    from_status: task.status,
    to_status: status,
    note: note || (status === 'IN_PROGRESS' ? '任务已开始处理。' : '任务已重新打开。'),
    created_at: now,
  });
}
