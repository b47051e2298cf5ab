/*
 * Creates action tasks from the suggestions of a scorecard metric. The scorecard is computed anew
 * for the current period, and the metric, suggestion, owner, priority and due date are checked
 * against it before anything is written. The task's source reference ties it to the exact
 * suggestion, which is how an unfinished duplicate is detected. Task, opening event and member
 * activity are then stored in one transaction, and the task is returned from the regular task
 * list.
 */
import { insertRow, queryNumber } from '../../db/query.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { DAY_MS, nowIso } from '../../domain/dates.ts';
import { textOf, upperCased } from '../../domain/input.ts';
import { periodOf } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { type CommandContext, readCode, readCommandContext, readFutureTime, readRounded } from '../input.ts';
import { SEVERITIES } from '../schema/members.ts';
import type { ActionEventRow, ActionTaskRow } from '../schema/records.ts';
import { canAccessScope } from '../scope.ts';
import type { MetricStatus } from '../scorecard/readings.ts';
import { operatingScorecard, type ScorecardMetric } from '../scorecard/scorecard.ts';
import { newRecordNumber, randomHex } from '../tokens.ts';
import { recordActivity } from './activity.ts';
import { storedRecord } from './history.ts';
import { type ActionTaskRecord, actionTasks } from './tasks.ts';

const INVALID = 'TEAM_METRIC_ACTION_INVALID';
const MAX_DUE_DAYS = 90;
/**
 * The metric's status picks the verb that opens the task title, so the same metric yields a
 * different title as its status changes.
 */
const TITLE_VERBS: Record<MetricStatus, string> = { ACTION: '改善', WATCH: '跟进', HEALTHY: '巩固' };

type MetricActionInput = Input<'metricId' | 'ownerMemberId' | 'actionIndex' | 'priority' | 'dueAt'>;

/** Turns one of a scorecard metric's suggested actions into a task for a member of the scope. */
export function createMetricAction(
  team: TeamContext,
  input: MetricActionInput,
  context: CommandContext,
): ActionTaskRecord {
  const { scopeId, actorId } = readCommandContext(context);
  // Without a chosen owner the task goes to the scope's own member, not to the actor.
  const ownerId = textOf(input.ownerMemberId || scopeId);
  // Two steps of reach are required: the actor must reach the scope, and the scope must reach the
  // owner.
  ensure(
    canAccessScope(team, actorId, scopeId) && canAccessScope(team, scopeId, ownerId),
    'TEAM_METRIC_ACTION_DENIED',
    '当前团队长无权在该网体派发指标行动任务',
    403,
  );
  const period = periodOf();
  // The id is upper-cased before the comparison, so callers may send it in lower case.
  const metric = operatingScorecard(team, scopeId, period).metrics.find(({ id }) => id === upperCased(input.metricId));
  ensure(metric, INVALID, '经营指标不存在或当前范围无法计算');
  // The index counts from 0, and a missing one selects the first suggestion. An index outside the
  // list finds no action and is refused below.
  const actionIndex = readRounded(input.actionIndex ?? 0);
  const action = metric.management_actions[actionIndex];
  ensure(action, INVALID, '请选择有效的经营行动建议');
  const priority = readCode(input.priority ?? 'MEDIUM', SEVERITIES);
  ensure(priority, INVALID, '任务优先级无效');
  const dueAt = readFutureTime(input.dueAt);
  // A due date that is missing or unreadable fails here together with one more than 90 days ahead.
  ensure(dueAt && Date.parse(dueAt) <= Date.now() + MAX_DUE_DAYS * DAY_MS, INVALID, '截止时间须在未来 90 天内');

  const now = nowIso();
  const task: ActionTaskRow = {
    task_id: newRecordNumber('ACT-METRIC'),
    scope_root_id: scopeId,
    source_type: 'DIAGNOSTIC',
    source_ref: `METRIC-${scopeId}-${period}-${metric.id}-${actionIndex + 1}`,
    title: `${TITLE_VERBS[metric.status]}${metric.name}`,
    description: `${action}。当前依据：${metric.evidence}；建议目标：${metric.target_range}。`,
    priority,
    owner_member_id: ownerId,
    due_at: dueAt,
    status: 'TODO',
    completion_note: '',
    completed_at: null,
    created_at: now,
    updated_at: now,
  };
  // Has to run before the insert, since the new task would otherwise match itself.
  ensure(
    !hasOpenTwin(team, task),
    'TEAM_METRIC_ACTION_DUPLICATE',
    '该负责人已有相同指标行动任务，请先处理现有任务',
    409,
  );
  inTransaction(team.db, () => issueTask(team, task, metric, actorId));
  return storedRecord(actionTasks(team, scopeId), 'task_id', task.task_id);
}

/**
 * A twin shares scope, owner and source reference and is not completed. Another suggestion of the
 * same metric, another owner or another period therefore does not block the task, and neither does
 * a finished one.
 */
function hasOpenTwin({ db }: TeamContext, task: ActionTaskRow): boolean {
  const twins = queryNumber(
    db,
    `SELECT COUNT(*) FROM team_action_tasks
     WHERE scope_root_id = ? AND source_ref = ? AND owner_member_id = ? AND status <> 'COMPLETED'`,
    task.scope_root_id,
    task.source_ref,
    task.owner_member_id,
  );
  return twins > 0;
}

/**
 * Must be called inside a transaction, because its three inserts belong together. All of them
 * carry the task's creation time.
 */
function issueTask(team: TeamContext, task: ActionTaskRow, metric: ScorecardMetric, actorId: string): void {
  insertRow<ActionTaskRow>(team.db, 'team_action_tasks', task);
  insertRow<ActionEventRow>(team.db, 'team_action_events', {
    event_no: `ACTEV-${task.task_id}-${randomHex(8)}`,
    task_id: task.task_id,
    actor_member_id: actorId,
    from_status: '',
    to_status: 'TODO',
    note: `由${metric.name}指标创建；当前 ${metric.display_value}，目标 ${metric.target_range}。`,
    created_at: task.created_at,
  });
  // Logged in the history of the owner who has to do the work, not in that of the actor who issued
  // it.
  recordActivity(team, {
    member_id: task.owner_member_id,
    title: '经营指标行动已派发',
    description: `${metric.name}行动任务已派发，截止时间 ${task.due_at.slice(0, 16).replace('T', ' ')}。`,
    reference_no: task.task_id,
    created_at: task.created_at,
  });
}
