/*
 * Fills team_member_events with a short history for the stored members, plus a fixed list of
 * notable events. For each member it joins two entries taken from the member row with entries
 * drawn from that member's newest daily figures, so members and figures must be in the store
 * before seedMemberHistory runs. The event numbers built here depend on the member and not on the
 * date, so a later start arrives at the same numbers and insertMissing adds only what is absent.
 */
import { insertMissing, queryOne } from '../../db/query.ts';
import { isoTime } from '../../domain/dates.ts';
import type { TeamContext } from '../context.ts';
import type { MemberEventRow, TeamMemberRow } from '../schema/members.ts';
import type { DailyMetricRow } from '../schema/performance.ts';
import { allMembers } from '../scope.ts';
import { NOTABLE_EVENTS } from './network-data.ts';
import type { DemoClock } from './seed-records.ts';

function membershipEvents(member: TeamMemberRow): MemberEventRow[] {
  const { member_id } = member;
  return [
    {
      event_no: `EVT-JOIN-${member_id}`,
      member_id,
      event_type: 'JOIN',
      title: '加入当前团队网体',
      description: `由 ${member.parent_id ?? '系统'} 建立组织归属，当前为 ${member.network_level} 级成员。`,
      amount: 0,
      reference_no: member_id,
      created_at: member.joined_at,
    },
    {
      event_no: `EVT-ACTIVE-${member_id}`,
      member_id,
      event_type: 'ACTIVE',
      title: '最近一次活跃',
      description: `${member.region}${member.city} · 团队工作台活跃记录`,
      amount: 0,
      reference_no: member.fund_account,
      created_at: member.last_active_at,
    },
  ];
}

/** The member's position spreads the entries over the hour, and gives every third member a payment. */
function latestDayEvents(day: DailyMetricRow, position: number): MemberEventRow[] {
  const { member_id, stat_date } = day;
  // Minutes wrap within the hour: position 9 gives 63 for the trade, which becomes 10:03, and 81
  // for the payment, which becomes 08:21.
  const timeAt = (hour: number, minutes: number) =>
    isoTime(Date.parse(stat_date) + (hour * 60 + (minutes % 60)) * 60_000);
  const trade: MemberEventRow = {
    event_no: `EVT-TRADE-${member_id}`,
    member_id,
    event_type: 'TRADE',
    title: '产生当日交易贡献',
    description: `${day.order_count} 笔有效订单计入团队业绩。`,
    amount: day.turnover,
    reference_no: `PERF-${stat_date}-${member_id}`,
    created_at: timeAt(10, 7 * position),
  };
  const payment: MemberEventRow = {
    event_no: `EVT-FUND-${member_id}`,
    member_id,
    event_type: 'FUND_IN',
    title: '资金流入已入账',
    description: '资金已完成系统核对并计入团队资金统计。',
    amount: day.inflow,
    reference_no: `FUND-${stat_date}-${member_id}`,
    created_at: timeAt(8, 9 * position),
  };
  // Positions 1, 4, 7 and so on get both entries. The filter then drops an entry without a
  // positive amount, so a day without turnover yields no trade.
  return (position % 3 === 1 ? [trade, payment] : [trade]).filter(({ amount }) => amount > 0);
}

export function seedMemberHistory(team: TeamContext, at: DemoClock): void {
  const events = allMembers(team).flatMap((member, position) => {
    const latestDay = queryOne<DailyMetricRow>(
      team.db,
      'SELECT * FROM team_daily_metrics WHERE member_id = ? ORDER BY stat_date DESC LIMIT 1',
      member.member_id,
    );
    // A member without stored figures still gets the two membership entries.
    return [...membershipEvents(member), ...(latestDay ? latestDayEvents(latestDay, position) : [])];
  });
  // The data gives a number of days under the same name as the clock, hence the renaming before
  // the clock turns it into created_at.
  const notable = NOTABLE_EVENTS.map(({ at: days, ...event }) => ({ ...event, created_at: at(days) }));
  insertMissing<MemberEventRow>(team.db, 'team_member_events', [...events, ...notable]);
}
