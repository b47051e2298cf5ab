/**
 * Holds the figures by which teams are measured: daily metrics, goals with their changes, dividend
 * schemes and operating funnels. Metrics are kept per member and day, whereas goals, schemes and
 * funnels belong to a leading member and a period label. Money and rates are whole numbers, which
 * avoids rounding errors in sums. The tables enforce ranges and uniqueness themselves, so a write
 * that breaks a rule fails in the database.
 */
export interface DailyMetricRow {
  member_id: string;
  stat_date: string;
  turnover: number;
  inflow: number;
  outflow: number;
  commission: number;
  order_count: number;
  active: 0 | 1;
}

/**
 * The primary key allows one row for each member and day, so a second booking for the same day
 * must update the row. The extra index starts with the date, for reading a day across members.
 */
export const DAILY_METRICS_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_daily_metrics (
    member_id TEXT NOT NULL REFERENCES team_members(member_id) ON DELETE CASCADE,
    stat_date TEXT NOT NULL,
    turnover INTEGER NOT NULL DEFAULT 0 CHECK (turnover >= 0),
    inflow INTEGER NOT NULL DEFAULT 0 CHECK (inflow >= 0),
    outflow INTEGER NOT NULL DEFAULT 0 CHECK (outflow >= 0),
    commission INTEGER NOT NULL DEFAULT 0 CHECK (commission >= 0),
    order_count INTEGER NOT NULL DEFAULT 0 CHECK (order_count >= 0),
    active INTEGER NOT NULL DEFAULT 0 CHECK (active IN (0, 1)),
    PRIMARY KEY (member_id, stat_date)
  );
  CREATE INDEX IF NOT EXISTS idx_team_daily_metrics_date ON team_daily_metrics(stat_date, member_id);
`;

/**
 * The GoalType union is derived from this list, but the CHECK in GOAL_SCHEMA repeats the values
 * and has to be changed along with it.
 */
export const GOAL_TYPES = ['TURNOVER', 'COMMISSION', 'NEW_MEMBER', 'ACTIVE_RATE'] as const;
export type GoalType = (typeof GOAL_TYPES)[number];

export interface GoalRow {
  goal_id: string;
  leader_id: string;
  goal_type: GoalType;
  period_label: string;
  /** Cents for turnover and commission, persons for new members, basis points for the active rate. */
  target_value: number;
  status: 'ACTIVE' | 'COMPLETED' | 'ARCHIVED';
  created_at: string;
}

/**
 * One change of a goal's target. Both values are kept, so the course of the target can be read
 * without comparing neighbouring rows.
 */
export interface GoalEventRow {
  event_no: string;
  goal_id: string;
  actor_member_id: string;
  from_target_value: number;
  to_target_value: number;
  reason: string;
  created_at: string;
}

/**
 * Targets must be above zero, in the goal and on both sides of a change. Several goals of one type
 * may exist for the same leader and period, as no constraint forbids it. Deleting a goal deletes
 * its changes when foreign keys are enforced.
 */
export const GOAL_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_goals (
    goal_id TEXT PRIMARY KEY,
    leader_id TEXT NOT NULL REFERENCES team_members(member_id),
    goal_type TEXT NOT NULL CHECK (goal_type IN ('TURNOVER', 'COMMISSION', 'NEW_MEMBER', 'ACTIVE_RATE')),
    period_label TEXT NOT NULL,
    target_value INTEGER NOT NULL CHECK (target_value > 0),
    status TEXT NOT NULL DEFAULT 'ACTIVE' CHECK (status IN ('ACTIVE', 'COMPLETED', 'ARCHIVED')),
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_goals_leader_period ON team_goals(leader_id, status, period_label);

  CREATE TABLE IF NOT EXISTS team_goal_events (
    event_no TEXT PRIMARY KEY,
    goal_id TEXT NOT NULL REFERENCES team_goals(goal_id) ON DELETE CASCADE,
    actor_member_id TEXT NOT NULL REFERENCES team_members(member_id),
    from_target_value INTEGER NOT NULL CHECK (from_target_value > 0),
    to_target_value INTEGER NOT NULL CHECK (to_target_value > 0),
    reason TEXT NOT NULL DEFAULT '',
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_goal_events_goal_time
    ON team_goal_events(goal_id, created_at DESC, event_no DESC);
`;

/** The commission rates of the four levels in basis points; the last also holds for every deeper level. */
export interface LevelRateColumns {
  /**
   * One basis point is a hundredth of a percent: 150 means 1.5 percent, and the table's upper
   * limit of 2000 means 20 percent.
   */
  level_0_rate_bp: number;
  level_1_rate_bp: number;
  level_2_rate_bp: number;
  level_3_rate_bp: number;
}

/**
 * One version of a root member's scheme for a period. A change adds a version with its author and
 * reason, so earlier rates stay readable.
 */
export interface DividendSchemeRow extends LevelRateColumns {
  scheme_no: string;
  root_member_id: string;
  period_label: string;
  scheme_version: number;
  basis_type: 'TURNOVER';
  /**
   * A JSON text, "{}" when nothing is configured. ensureSchema also adds this column to older
   * tables, so the default there and in the SQL below must stay the same.
   */
  plan_config_json: string;
  status: 'ACTIVE' | 'ARCHIVED';
  created_by: string;
  change_reason: string;
  created_at: string;
}

/**
 * The partial unique index allows one ACTIVE scheme for each root and period, and any number of
 * archived ones. SQLite checks it at each statement, so the current scheme must be archived before
 * its successor is inserted as ACTIVE, even within one transaction.
 */
export const DIVIDEND_SCHEMES_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_dividend_schemes (
    scheme_no TEXT PRIMARY KEY,
    root_member_id TEXT NOT NULL REFERENCES team_members(member_id),
    period_label TEXT NOT NULL,
    scheme_version INTEGER NOT NULL CHECK (scheme_version > 0),
    basis_type TEXT NOT NULL DEFAULT 'TURNOVER' CHECK (basis_type = 'TURNOVER'),
    level_0_rate_bp INTEGER NOT NULL CHECK (level_0_rate_bp BETWEEN 0 AND 2000),
    level_1_rate_bp INTEGER NOT NULL CHECK (level_1_rate_bp BETWEEN 0 AND 2000),
    level_2_rate_bp INTEGER NOT NULL CHECK (level_2_rate_bp BETWEEN 0 AND 2000),
    level_3_rate_bp INTEGER NOT NULL CHECK (level_3_rate_bp BETWEEN 0 AND 2000),
    plan_config_json TEXT NOT NULL DEFAULT '{}',
    status TEXT NOT NULL CHECK (status IN ('ACTIVE', 'ARCHIVED')),
    created_by TEXT NOT NULL REFERENCES team_members(member_id),
    change_reason TEXT NOT NULL DEFAULT '',
    created_at TEXT NOT NULL,
    UNIQUE (root_member_id, period_label, scheme_version)
  );
  CREATE INDEX IF NOT EXISTS idx_team_dividend_schemes_root_period
    ON team_dividend_schemes(root_member_id, period_label, status, scheme_version DESC);
  CREATE UNIQUE INDEX IF NOT EXISTS idx_team_dividend_schemes_active
    ON team_dividend_schemes(root_member_id, period_label) WHERE status = 'ACTIVE';
`;

/**
 * Plain counts that form three pairs of a base and a part: contacted and converted, previously
 * active and retained, buying and repeat buying. With 40 contacted and 10 converted, the share is
 * 25 percent. A base may be 0, so check it before dividing.
 */
export interface FunnelCounts {
  contacted_count: number;
  converted_count: number;
  previous_active_count: number;
  retained_count: number;
  buying_member_count: number;
  repeat_buyer_count: number;
}

export interface FunnelRow extends FunnelCounts {
  root_member_id: string;
  period_label: string;
  updated_at: string;
}

/**
 * One row for each root member and period, overwritten as the counts change. The CHECKs only keep
 * each count from going negative; they don't compare a part with its base.
 */
export const FUNNELS_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_operating_funnels (
    root_member_id TEXT NOT NULL REFERENCES team_members(member_id),
    period_label TEXT NOT NULL,
    contacted_count INTEGER NOT NULL DEFAULT 0 CHECK (contacted_count >= 0),
    converted_count INTEGER NOT NULL DEFAULT 0 CHECK (converted_count >= 0),
    previous_active_count INTEGER NOT NULL DEFAULT 0 CHECK (previous_active_count >= 0),
    retained_count INTEGER NOT NULL DEFAULT 0 CHECK (retained_count >= 0),
    buying_member_count INTEGER NOT NULL DEFAULT 0 CHECK (buying_member_count >= 0),
    repeat_buyer_count INTEGER NOT NULL DEFAULT 0 CHECK (repeat_buyer_count >= 0),
    updated_at TEXT NOT NULL,
    PRIMARY KEY (root_member_id, period_label)
  );
`;
