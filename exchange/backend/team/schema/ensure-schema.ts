/*
 * Creates the team's tables and indexes in one go, then adds a column that an existing table may
 * lack. It can be repeated, because the statements skip what is already there.
 */
import { ensureColumn } from '../../db/ensure-column.ts';
import type { TeamContext } from '../context.ts';
import { ACCESS_SCHEMA } from './access.ts';
import { ACCOUNT_LINKS_SCHEMA, MEMBER_EVENTS_SCHEMA, MEMBERS_SCHEMA, NETWORK_CHANGES_SCHEMA } from './members.ts';
import { DAILY_METRICS_SCHEMA, DIVIDEND_SCHEMES_SCHEMA, FUNNELS_SCHEMA, GOAL_SCHEMA } from './performance.ts';
import { ACTION_SCHEMA, ALERT_SCHEMA, ANNOUNCEMENT_SCHEMA, FOLLOWUPS_SCHEMA, OBSERVATION_SCHEMA } from './records.ts';

/**
 * The parts run as one script, so each must end its last statement with a semicolon. The members
 * table comes first, as most of the others refer to it.
 */
const TEAM_SCHEMA = [
  MEMBERS_SCHEMA,
  ACCOUNT_LINKS_SCHEMA,
  DAILY_METRICS_SCHEMA,
  ALERT_SCHEMA,
  GOAL_SCHEMA,
  DIVIDEND_SCHEMES_SCHEMA,
  FUNNELS_SCHEMA,
  ACTION_SCHEMA,
  ANNOUNCEMENT_SCHEMA,
  MEMBER_EVENTS_SCHEMA,
  FOLLOWUPS_SCHEMA,
  OBSERVATION_SCHEMA,
  ACCESS_SCHEMA,
  NETWORK_CHANGES_SCHEMA,
].join('\n');

/** Runs at every start and makes only what is missing. */
export function ensureSchema({ db }: TeamContext): void {
  db.exec(TEAM_SCHEMA);
  // CREATE TABLE IF NOT EXISTS doesn't touch a table that exists, so this column has to be added
  // separately. The default is needed because SQLite refuses to add a NOT NULL column without one.
  ensureColumn(db, 'team_dividend_schemes', 'plan_config_json', "TEXT NOT NULL DEFAULT '{}'");
}
