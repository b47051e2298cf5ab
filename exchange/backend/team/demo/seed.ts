/*
 * Decides at a start whether a store may receive demo data, and writes it in one transaction.
 * seedDemo writes the network itself only into an empty store; links, older figures, the month,
 * records and history follow at each start that finds the demo network. openMonth repeats only the
 * month's part for a team that keeps running. The times of a run derive from a single now, which
 * the clock shifts by days.
 */
import { insertMissing } from '../../db/query.ts';
import { inTransaction } from '../../db/transaction.ts';
import { isoDate, isoTime } from '../../domain/dates.ts';
import { addDays } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import type { AccountLinkRow, LinkType, MemberStatus, TeamMemberRow } from '../schema/members.ts';
import type { DailyMetricRow } from '../schema/performance.ts';
import type { TeamAlertRow } from '../schema/records.ts';
import { allMembers } from '../scope.ts';
import { dailyFigures, OLDER_DAYS, RECENT_DAYS } from './daily-figures.ts';
import { DEMO_ALIASES, type DemoMember, TEAM_ALERTS, TEAM_MEMBERS } from './network-data.ts';
import { seedMemberHistory } from './seed-history.ts';
import { seedMonth } from './seed-month.ts';
import { type DemoClock, seedRecords } from './seed-records.ts';

/**
 * Days since the last activity. Members of other statuses get 0 to 3 days from their position, so
 * index 5 was active one day ago.
 */
const IDLE_DAYS: Partial<Record<MemberStatus, number>> = { DORMANT: 17, SUSPENDED: 2 };

/**
 * TL1000 becomes TLA-1000. Member rows and primary links both use this, so that the two tables
 * name the same account.
 */
const fundAccountOf = (memberId: string) => `TLA-${memberId.slice(-4)}`;

/**
 * The tuples in the data are unpacked by position, so their order must match the names here.
 * Joining dates step back 31 days per index: 28 days before the start for the first member, 59 for
 * the second, 90 for the third.
 */
function demoMemberRow(member: DemoMember, index: number, at: DemoClock): TeamMemberRow {
  const [member_name, member_role, region, city, mobile_masked, avatar_color] = member.person;
  const [member_status, kyc_status, risk_level] = member.standing;
  const [available_balance, frozen_balance, cumulative_inflow, cumulative_outflow, pending_settlement] = member.cents;
  return {
    member_id: member.id,
    parent_id: member.parent,
    member_name,
    member_role,
    network_level: member.level,
    region,
    city,
    mobile_masked,
    fund_account: fundAccountOf(member.id),
    member_status,
    kyc_status,
    risk_level,
    available_balance,
    frozen_balance,
    cumulative_inflow,
    cumulative_outflow,
    pending_settlement,
    avatar_color,
    tags: member.tags,
    joined_at: at(-(28 + 31 * index)),
    last_active_at: at(-(IDLE_DAYS[member_status] ?? index % 4)),
    created_at: at(0),
  };
}

function seedNetwork({ db }: TeamContext, now: Date, at: DemoClock): void {
  const members = TEAM_MEMBERS.map((member, index) => demoMemberRow(member, index, at));
  // The first alert is dated at the start and each further one a day earlier.
  const alerts = TEAM_ALERTS.map((alert, index) => ({ ...alert, created_at: at(-index) }));
  insertMissing<TeamMemberRow>(db, 'team_members', members);
  insertMissing<DailyMetricRow>(db, 'team_daily_metrics', dailyFigures(RECENT_DAYS, now));
  insertMissing<TeamAlertRow>(db, 'team_alerts', alerts);
}

function seedAccountLinks({ db }: TeamContext, now: Date): void {
  const link = (fundAccount: string, memberId: string, type: LinkType): AccountLinkRow => ({
    fund_account: fundAccount,
    member_id: memberId,
    link_type: type,
    created_at: isoTime(now),
  });
  // This runs at every start that seeds, so a link that was lost, or an alias added to the data
  // later, reaches an existing store as well.
  insertMissing<AccountLinkRow>(db, 'team_account_links', [
    ...TEAM_MEMBERS.map(({ id }) => link(fundAccountOf(id), id, 'PRIMARY')),
    ...Object.entries(DEMO_ALIASES).map(([fundAccount, memberId]) => link(fundAccount, memberId, 'DEMO_ALIAS')),
  ]);
}

function seedOlderFigures(team: TeamContext, now: Date): void {
  // Joining dates come from the stored members and not from the data. The dates computed at this
  // start would lie later than those of the first start, and the filter would move with them.
  const joinedOn = new Map(allMembers(team).map((member) => [member.member_id, isoDate(member.joined_at)]));
  // Days are compared as ISO texts, which sort like the dates they stand for. The joining day
  // itself is kept.
  const sinceJoining = dailyFigures(OLDER_DAYS, now).filter(
    (day) => day.stat_date >= (joinedOn.get(day.member_id) ?? ''),
  );
  insertMissing<DailyMetricRow>(team.db, 'team_daily_metrics', sinceJoining);
}

/**
 * Member history comes last because it reads each member's newest daily figures, and the alert
 * events within seedRecords need stored alerts.
 */
function seedOperationalInfo(team: TeamContext, now: Date, at: DemoClock): void {
  seedOlderFigures(team, now);
  seedMonth(team, now);
  seedRecords(team, at);
  seedMemberHistory(team, at);
}

/**
 * All demo members must be present; further members do no harm. A store that lacks even one of
 * them counts as another team.
 */
function holdsDemoNetwork(team: TeamContext): boolean {
  const storedIds = new Set(allMembers(team).map((member) => member.member_id));
  return TEAM_MEMBERS.every(({ id }) => storedIds.has(id));
}

/**
 * Writes the demo network into an empty store and, at every start, whatever of its records is missing.
 * A store that holds another team is left alone. Answers whether the network itself was written.
 */
export function seedDemo(team: TeamContext): boolean {
  // Taken before anything is written, because it also serves as the answer at the end, when the
  // store is no longer empty.
  const isEmpty = allMembers(team).length === 0;
  if (!isEmpty && !holdsDemoNetwork(team)) return false;

  const now = new Date();
  const at: DemoClock = (days) => isoTime(addDays(now, days));
  // All or nothing: a later start would never complete half a network.
  inTransaction(team.db, () => {
    if (isEmpty) seedNetwork(team, now, at);
    seedAccountLinks(team, now);
    seedOperationalInfo(team, now, at);
  });
  return isEmpty;
}

/** Gives the demo network what a start would give it for a month that has begun since. */
export function openMonth(team: TeamContext): void {
  // An empty store fails the second test too, so this never starts a network.
  if (team.independent || !holdsDemoNetwork(team)) return;
  inTransaction(team.db, () => seedMonth(team, new Date()));
}
