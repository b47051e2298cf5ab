/*
 * Generates daily trading figures for the demo members by formula, without any randomness, so the
 * same clock gives the same rows. A stretch supplies the factors, and each member's list position
 * and status and each day's place and weekday select among them. All amounts of a row derive from
 * one volume, which keeps them in proportion.
 */
import { isoDate } from '../../domain/dates.ts';
import { addDays } from '../calendar.ts';
import type { MemberStatus } from '../schema/members.ts';
import type { DailyMetricRow } from '../schema/performance.ts';
import { TEAM_MEMBERS } from './network-data.ts';

/** How a stretch of demo days is made up, from a member's position and the day's within the stretch. */
interface Stretch {
  /**
   * Day 0 lies this many days back and later days count towards now. The two stretches cover 29 to
   * 0 and 89 to 30 days ago, so they meet without overlapping; change one and the other must
   * follow.
   */
  oldestDaysAgo: number;
  length: number;
  /**
   * Share of the base volume that a member with this status trades.
   */
  activity: Record<MemberStatus, number>;
  /** Sunday first. */
  weekdays: number[];
  base(member: number): number;
  rhythm(member: number, day: number): number;
  peakInflow: number;
  peakOutflow: number;
  centsPerOrder: number;
}

export const RECENT_DAYS: Stretch = {
  oldestDaysAgo: 29,
  length: 30,
  activity: { ACTIVE: 1, DORMANT: 0.22, SUSPENDED: 0.08, PENDING: 0.35 },
  weekdays: [0.48, 0.9, 1.04, 1.1, 1.18, 1.06, 0.64],
  base: (member) => 185_000 + 27_000 * member,
  // Swings between 0.72 and 1.06, as the remainder runs from 0 to 34.
  rhythm: (member, day) => 0.72 + ((7 * member + 11 * day) % 35) / 100,
  peakInflow: 0.52,
  peakOutflow: 0.31,
  centsPerOrder: 78_000,
};

export const OLDER_DAYS: Stretch = {
  oldestDaysAgo: 89,
  length: 60,
  activity: { ACTIVE: 0.91, DORMANT: 0.28, SUSPENDED: 0.12, PENDING: 0.4 },
  weekdays: [0.5, 0.87, 1.02, 1.08, 1.13, 1.03, 0.67],
  base: (member) => 176_000 + 25_500 * member,
  rhythm: (member, day) => 0.68 + ((5 * member + 9 * day) % 34) / 100,
  peakInflow: 0.48,
  peakOutflow: 0.28,
  centsPerOrder: 80_000,
};

/** Every demo member's figures for the days of a stretch. */
export function dailyFigures(stretch: Stretch, now: Date): DailyMetricRow[] {
  const days = Array.from({ length: stretch.length }, (_, day) => {
    const instant = addDays(now, day - stretch.oldestDaysAgo);
    return { date: isoDate(instant), weekdayFactor: stretch.weekdays[instant.getUTCDay()] ?? 1 };
  });
  return TEAM_MEMBERS.flatMap(({ id, standing: [status] }, index) =>
    days.map(({ date, weekdayFactor }, day): DailyMetricRow => {
      // For member 0, active, on day 0 of the recent stretch, if a Wednesday: 185,000 × 1 × 0.72 ×
      // 1.1 = 146,520. That is above 80,000, so the day counts as active, with 2 orders and a
      // commission of 1,612. On a Sunday the same member reaches 63,936 and is inactive.
      const volume = stretch.base(index) * stretch.activity[status] * stretch.rhythm(index, day) * weekdayFactor;
      const turnover = Math.round(volume);
      return {
        member_id: id,
        stat_date: date,
        turnover,
        inflow: Math.round(volume * ((index + day) % 5 === 0 ? stretch.peakInflow : 0.08)),
        outflow: Math.round(volume * ((3 * index + day) % 7 === 0 ? stretch.peakOutflow : 0.045)),
        commission: Math.round(turnover * (0.011 + 0.0015 * (index % 4))),
        order_count: Math.round(turnover / stretch.centsPerOrder),
        active: turnover > 80_000 ? 1 : 0,
      };
    }),
  );
}
