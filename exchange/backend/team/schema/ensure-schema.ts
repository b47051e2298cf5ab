import { ensureColumn } from '../../db/ensure-column.ts';
import type { TeamContext } from '../context.ts';
import { ACCESS_TABLES } from './access.ts';
import { ACCOUNT_LINKS_TABLE, MEMBER_EVENTS_TABLE, MEMBERS_TABLE, NETWORK_CHANGES_TABLE } from './members.ts';
import { DAILY_METRICS_TABLE, DIVIDEND_SCHEMES_TABLE, FUNNELS_TABLE, GOAL_TABLES } from './performance.ts';
import { ACTION_TABLES, ALERT_TABLES, ANNOUNCEMENT_TABLES, FOLLOWUPS_TABLE, OBSERVATION_TABLES } from './records.ts';

const TEAM_SCHEMA = [
  MEMBERS_TABLE,
  ACCOUNT_LINKS_TABLE,
  DAILY_METRICS_TABLE,
  ALERT_TABLES,
  GOAL_TABLES,
  DIVIDEND_SCHEMES_TABLE,
  FUNNELS_TABLE,
  ACTION_TABLES,
  ANNOUNCEMENT_TABLES,
  MEMBER_EVENTS_TABLE,
  FOLLOWUPS_TABLE,
  OBSERVATION_TABLES,
  ACCESS_TABLES,
  NETWORK_CHANGES_TABLE,
].join('\n');

/** Runs at every start and makes only what is missing. */
export function ensureSchema({ db }: TeamContext): void {
  db.exec(TEAM_SCHEMA);
  ensureColumn(db, 'team_dividend_schemes', 'plan_config_json', "TEXT NOT NULL DEFAULT '{}'");
}
