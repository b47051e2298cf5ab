/*
 * Writes the records that belong to one calendar month: goals with their first events, a dividend
 * scheme and the operating funnels. seedMonth derives the period from the given time once and
 * passes it to the three steps, which then write to separate tables. Each step keeps what the
 * month already holds, so running it again in the same month does not undo a leader's changes. It
 * opens no transaction itself and relies on its caller for that.
 */
import { execute, insertMissing, insertRow, queryAll } from '../../db/query.ts';
import { isoTime } from '../../domain/dates.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { addMonths, periodOf } from '../calendar.ts';
import { DEFAULT_DIVIDEND_PLAN } from '../commission/plan.ts';
import { dividendSchemeRecords } from '../commission/schemes.ts';
import type { TeamContext } from '../context.ts';
import {
  type DividendSchemeRow,
  type FunnelRow,
  GOAL_TYPES,
  type GoalEventRow,
  type GoalRow,
  type GoalType,
} from '../schema/performance.ts';
import { DEFAULT_ROOT_ID } from '../scope.ts';

const MONTHLY_GOALS: Record<string, Record<GoalType, number>> = {
  TL1000: { TURNOVER: 140_000_000, COMMISSION: 2_000_000, NEW_MEMBER: 5, ACTIVE_RATE: 9000 },
  TL1100: { TURNOVER: 54_000_000, COMMISSION: 760_000, NEW_MEMBER: 2, ACTIVE_RATE: 9000 },
  TL1200: { TURNOVER: 48_000_000, COMMISSION: 690_000, NEW_MEMBER: 2, ACTIVE_RATE: 9000 },
  TL1300: { TURNOVER: 38_000_000, COMMISSION: 550_000, NEW_MEMBER: 1, ACTIVE_RATE: 8500 },
};

/**
 * The order counts: seedFunnels unpacks these tuples by position, and six plain numbers would
 * still type-check if two were swapped.
 */
type Funnel = [contacted: number, converted: number, before: number, retained: number, buying: number, repeat: number];

/** Two months ago, last month and this month. */
const FUNNELS: Record<string, Funnel[]> = {
  TL1000: [
    [24, 5, 12, 10, 11, 7],
    [26, 6, 13, 11, 12, 8],
    [28, 7, 14, 12, 13, 10],
  ],
  TL1100: [
    [9, 2, 4, 3, 4, 2],
    [10, 2, 5, 4, 5, 3],
    [11, 3, 5, 4, 5, 4],
  ],
  TL1200: [
    [8, 1, 4, 3, 3, 2],
    [9, 2, 5, 4, 4, 3],
    [9, 2, 5, 4, 4, 3],
  ],
  TL1300: [
    [7, 1, 3, 2, 3, 1],
    [7, 2, 4, 3, 3, 2],
    [8, 2, 4, 3, 3, 2],
  ],
};

function seedGoals(db: DatabaseSync, period: string, now: string): void {
  // Yields one goal for each leader and goal type. The root's goals carry no leader in their id:
  // in 2026-09 the root has GOAL-2026-09-TURNOVER, while TL1100 has GOAL-TL1100-2026-09-TURNOVER.
  const goals = Object.entries(MONTHLY_GOALS).flatMap(([leaderId, targets]) =>
    GOAL_TYPES.map(
      (type): GoalRow => ({
        goal_id: leaderId === DEFAULT_ROOT_ID ? `GOAL-${period}-${type}` : `GOAL-${leaderId}-${period}-${type}`,
        leader_id: leaderId,
        goal_type: type,
        period_label: period,
        target_value: targets[type],
        status: 'ACTIVE',
        created_at: now,
      }),
    ),
  );
  insertMissing<GoalRow>(db, 'team_goals', goals);

  // The goals are read back because a stored one may differ from the constants above. The first
  // event then shows the target and time that the store really holds, also for goals of this
  // period that were not seeded here.
  const stored = queryAll<GoalRow>(
    db,
    'SELECT * FROM team_goals WHERE period_label = ? ORDER BY leader_id, goal_type',
    period,
  );
  // Both target values are the same, since a first version changes nothing. The event number is
  // derived from the goal, so a goal gets one such event however often this runs.
  const firstVersions = stored.map((goal) => ({
    event_no: `GOALEV-SEED-${goal.goal_id}`,
    goal_id: goal.goal_id,
    actor_member_id: goal.leader_id,
    from_target_value: goal.target_value,
    to_target_value: goal.target_value,
    reason: '自然月经营目标已建立。',
    created_at: goal.created_at,
  }));
  insertMissing<GoalEventRow>(db, 'team_goal_events', firstVersions);
}

function seedScheme(team: TeamContext, period: string, now: string): void {
  const defaultPlan = JSON.stringify(DEFAULT_DIVIDEND_PLAN);
  // A leader may have saved the month's first version before this start.
  if (dividendSchemeRecords(team, DEFAULT_ROOT_ID, period).length === 0) {
    // Rates are in basis points, so 600 stands for 6.00% and 150 for 1.50%.
    insertRow<DividendSchemeRow>(team.db, 'team_dividend_schemes', {
      scheme_no: `DIV-${period}-V1`,
      root_member_id: DEFAULT_ROOT_ID,
      period_label: period,
      scheme_version: 1,
      level_0_rate_bp: 600,
      level_1_rate_bp: 450,
      level_2_rate_bp: 300,
      level_3_rate_bp: 150,
      plan_config_json: defaultPlan,
      status: 'ACTIVE',
      created_by: DEFAULT_ROOT_ID,
      change_reason: '自然月级差分红测算方案已建立。',
      created_at: now,
    });
  }
  // This has no period filter: schemes of earlier months that hold no plan, or just an empty
  // object, receive the default too. Plans with content are left as they are.
  execute(
    team.db,
    "UPDATE team_dividend_schemes SET plan_config_json = ? WHERE TRIM(COALESCE(plan_config_json, '')) IN ('', '{}')",
    defaultPlan,
  );
}

function seedFunnels(db: DatabaseSync, period: string, now: string): void {
  // The last tuple belongs to the given period and the first to two months before it. For 2026-09,
  // indexes 0, 1 and 2 become 2026-07, 2026-08 and 2026-09. The numbers go with the distance from
  // the current month, so a month seeded earlier would get other numbers now; insertMissing keeps
  // the row it has.
  const funnels = Object.entries(FUNNELS).flatMap(([leaderId, months]) =>
    months.map(([contacted, converted, before, retained, buying, repeat], index) => ({
      root_member_id: leaderId,
      period_label: addMonths(period, index - 2),
      contacted_count: contacted,
      converted_count: converted,
      previous_active_count: before,
      retained_count: retained,
      buying_member_count: buying,
      repeat_buyer_count: repeat,
      updated_at: now,
    })),
  );
  insertMissing<FunnelRow>(db, 'team_operating_funnels', funnels);
}

/** What every new month needs of its own: goals, a scheme and funnels. */
export function seedMonth(team: TeamContext, now: Date): void {
  const period = periodOf(now);
  seedGoals(team.db, period, isoTime(now));
  seedScheme(team, period, isoTime(now));
  seedFunnels(team.db, period, isoTime(now));
}
