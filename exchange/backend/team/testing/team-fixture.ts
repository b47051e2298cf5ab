/*
 * Sets up team networks for tests, either with the demo data or as a small tree described by a
 * list of members. Both start from an empty exchange and a stopped clock, so dates and month
 * boundaries are the same in each run. A refused action is reduced to a short text that a test can
 * compare.
 */
import { insertRow } from '../../db/query.ts';
import { failureOf } from '../../domain/errors.ts';
import { setClock } from '../../testing/clock.ts';
import { createEmptyExchange } from '../../testing/exchange-fixture.ts';
import { actingAs } from '../input.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import type { DailyMetricRow } from '../schema/performance.ts';
import { createTeamNetwork, type TeamNetworkOptions } from '../team-network.ts';

/** A Wednesday. */
export const NOW = '2026-08-26T08:00:00.000Z';
export const ROOT_KEY = 'the root leader key';
export const DEMO_RATES = [600, 450, 300, 150];
export const AS_ROOT = actingAs('TL1000');
export const AS_EAST = actingAs('TL1100');

/** A team network on real SQLite, with the clock stopped at `NOW`. `restart` builds another on the same store. */
export function createTestTeam(options: TeamNetworkOptions = {}) {
  // Stopped before anything is created, so the setup itself already runs at the fixed time.
  setClock(NOW);
  const { db, service, countRows } = createEmptyExchange();
  const restart = (changes: TeamNetworkOptions = {}) =>
    createTeamNetwork(db, { accessKey: ROOT_KEY, demoIdentities: true, ...options, ...changes });
  return { db, service, countRows, restart, team: restart() };
}

/**
 * A missing last month counts as 0.
 */
export type TreeMember = [id: string, parent: string | null, thisMonth: number, lastMonth?: number];

/** A network under the root "R" with the demo's rates. Parents come before their children; turnovers are cents. */
export function createTree(members: TreeMember[], config: object = {}) {
  const fixture = createTestTeam({ seedDemo: false });
  const { db, team } = fixture;
  // The entry for null puts the root at level 0 and its children at level 1. A parent must be
  // listed first, because its level is looked up here.
  const levels = new Map<string | null, number>([[null, -1]]);
  for (const [id, parent, thisMonth, lastMonth = 0] of members) {
    const level = (levels.get(parent) ?? 0) + 1;
    levels.set(id, level);
    insertRow<TeamMemberRow>(db, 'team_members', {
      member_id: id,
      parent_id: parent,
      member_name: id,
      member_role: '成员',
      network_level: level,
      member_status: 'ACTIVE',
      kyc_status: 'VERIFIED',
      risk_level: 'LOW',
      joined_at: '2025-01-01T00:00:00.000Z',
      last_active_at: NOW,
      created_at: NOW,
    });
    insertRow<DailyMetricRow>(db, 'team_daily_metrics', {
      member_id: id,
      stat_date: '2026-08-10',
      turnover: thisMonth,
    });
    // The 10th lies before the 26th, the day of the stopped clock, so this row falls into the part
    // of July that is compared with August.
    insertRow<DailyMetricRow>(db, 'team_daily_metrics', {
      member_id: id,
      stat_date: '2026-07-10',
      turnover: lastMonth,
    });
  }
  // Acts as "R", so the members are inserted first and the list has to contain that id.
  team.updateDividendScheme({ rates: DEMO_RATES, config, reason: '建立方案' }, actingAs('R'));
  return fixture;
}

/** How an action is refused, as "status code". */
export function refusal(action: () => unknown): string {
  try {
    // Must fail synchronously: a promise that rejects later would be reported as accepted.
    action();
  } catch (error) {
    const { statusCode, code } = failureOf(error);
    // An error without a status is no refusal but a fault, and is thrown again so that the test
    // fails.
    if (!statusCode) throw error;
    return `${statusCode} ${code}`;
  }
  return 'accepted';
}
