/*
 * Lists a leader's active goals for a period and lets their targets be changed with a stated
 * reason. The goal row holds the current target, while each change adds an event with the old and
 * new value, from which the list derives the version count and update time. A change writes the
 * row, the event and a member activity in one transaction. Only active goals of the current period
 * can be changed.
 */
import { insertRow, queryAll, queryOne, updateRows } from '../../db/query.ts';
import { rankSql } from '../../db/rank.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { trimmed } from '../../domain/input.ts';
import { periodOf } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { type CommandContext, isBetween, MAX_NOTE_LENGTH, readCommandContext, readNumber } from '../input.ts';
import type { GoalEventRow, GoalRow, GoalType } from '../schema/performance.ts';
import { canAccessScope, DEFAULT_ROOT_ID } from '../scope.ts';
import { newRecordNumber } from '../tokens.ts';
import { recordActivity } from './activity.ts';
import { type HistoryEntry, readHistories, storedRecord } from './history.ts';

/**
 * In whole currency units this is 10,000,000,000.
 */
const MAX_AMOUNT_CENTS = 1_000_000_000_000;

/**
 * The limits are compared with the target exactly as it is stored, without conversion, so each
 * pair has to be in the unit of its goal type. The label is used in the activity text.
 */
const GOAL_RULES: Record<GoalType, { label: string; min: number; max: number }> = {
  TURNOVER: { label: '团队交易额', min: 100, max: MAX_AMOUNT_CENTS },
  COMMISSION: { label: '佣金贡献', min: 100, max: MAX_AMOUNT_CENTS },
  NEW_MEMBER: { label: '新增成员', min: 1, max: 1000 },
  ACTIVE_RATE: { label: '成员活跃率', min: 100, max: 10_000 },
};

export interface GoalRecord extends GoalRow {
  history: HistoryEntry<GoalEventRow>[];
  /**
   * Counts the recorded events, so a goal without any has 0 versions and shows its creation time
   * as updated_at.
   */
  version_count: number;
  updated_at: string;
}

/**
 * Matches the leader exactly and does not descend into the network, unlike the lists of alerts and
 * follow-ups.
 */
export function goalRecords(team: TeamContext, leaderId = DEFAULT_ROOT_ID, period = periodOf()): GoalRecord[] {
  const goals = queryAll<GoalRow>(
    team.db,
    `SELECT * FROM team_goals
     WHERE leader_id = ? AND period_label = ? AND status = 'ACTIVE'
     ORDER BY ${rankSql('goal_type', ['TURNOVER', 'COMMISSION', 'NEW_MEMBER'])}`,
    leaderId,
    period,
  );
  const goalIds = goals.map((goal) => goal.goal_id);
  const historyOf = readHistories<GoalEventRow>(team, 'team_goal_events', 'goal_id', goalIds);
  return goals.map((goal) => {
    const history = historyOf(goal.goal_id);
    return { ...goal, history, version_count: history.length, updated_at: history[0]?.created_at ?? goal.created_at };
  });
}

export type GoalInput = Input<'targetValue' | 'reason'>;

export function updateGoalTarget(
  team: TeamContext,
  goalId: string,
  input: GoalInput,
  context: CommandContext,
): GoalRecord {
  const { scopeId, actorId } = readCommandContext(context);
  const goal = queryOne<GoalRow>(team.db, 'SELECT * FROM team_goals WHERE goal_id = ?', goalId);
  // The goal must belong to the scope's own leader, and the actor must reach that scope. An
  // unknown id leaves leader_id undefined and fails in the same way.
  ensure(
    goal?.leader_id === scopeId && canAccessScope(team, actorId, scopeId),
    'TEAM_GOAL_DENIED',
    '当前团队长无权调整该网体目标',
    403,
  );
  // Both conditions are needed: an active goal of an earlier period is locked as well.
  const isCurrent = goal.status === 'ACTIVE' && goal.period_label === periodOf();
  ensure(isCurrent, 'TEAM_GOAL_PERIOD_LOCKED', '仅允许调整当前自然月的有效目标', 409);
  const { label, min, max } = GOAL_RULES[goal.goal_type];
  const target = readNumber(input.targetValue);
  // Fractions are refused, not rounded. For NEW_MEMBER, 12 passes while 12.5 and 1001 fail.
  ensure(Number.isInteger(target) && isBetween(target, min, max), 'TEAM_GOAL_INVALID', '目标值超出当前指标允许范围');
  const reason = trimmed(input.reason);
  ensure(
    isBetween(reason.length, 4, MAX_NOTE_LENGTH),
    'TEAM_GOAL_REASON_REQUIRED',
    '调整目标时请填写 4 至 500 个字符的依据',
  );
  // Stops events that change nothing, which would otherwise raise the version count.
  ensure(target !== goal.target_value, 'TEAM_GOAL_UNCHANGED', '新目标与当前目标相同，无需重复调整');

  const now = nowIso();
  inTransaction(team.db, () => {
    updateRows<GoalRow>(team.db, 'team_goals', { target_value: target }, { goal_id: goalId });
    insertRow<GoalEventRow>(team.db, 'team_goal_events', {
      event_no: newRecordNumber('GOALEV'),
      goal_id: goalId,
      actor_member_id: actorId,
      from_target_value: goal.target_value,
      to_target_value: target,
      reason,
      created_at: now,
    });
    // The activity goes to the leader who owns the goal, even when a leader above made the change.
    recordActivity(team, {
      member_id: scopeId,
      title: '经营目标已调整',
      description: `${label}目标已更新。调整依据：${reason}`,
      reference_no: goalId,
      created_at: now,
    });
  });
  // Uses the goal's own period instead of the default, so the record is still found if the period
  // rolls over during the command.
  return storedRecord(goalRecords(team, scopeId, goal.period_label), 'goal_id', goalId);
}
