/*
 * Reads the refused commands of a period, rates each by its error code, and groups them by day,
 * code and operation. The grouping functions take the loaded events and make no queries, so one
 * load serves them all. They share the same counts by level and the same rule for counting
 * affected accounts and products.
 */
import { countBy, groupBy, indexBy } from '../../../shared/lists.ts';
import { queryAll } from '../../db/query.ts';
import type { RiskEventRow } from '../../db/schema/monitoring.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { type RiskEventView, type RiskLevel, riskEventLevel, riskEventView } from '../../ledger/risk-events.ts';
import { distinct, ranked } from './aggregation.ts';
import type { Period } from './period.ts';

/**
 * The level is worked out from the error code on reading, so a change to the rating also applies
 * to past events.
 */
export interface RatedRiskEvent extends RiskEventView {
  level: RiskLevel;
}

interface RiskCodeRow {
  error_code: string;
  count: number;
  /**
   * One level fits the whole group, since it depends on the code alone.
   */
  level: RiskLevel;
  last_seen_at: string;
  message: string;
}

/**
 * The id settles the order of events with the same timestamp. At most 10000 rows are read, the
 * newest of the UTC window.
 */
const SELECT_EVENTS = `
  SELECT * FROM risk_events WHERE created_at >= ? AND created_at < ? ORDER BY created_at DESC, id DESC LIMIT 10000`;

/** The period's refused commands, newest first. */
export const riskEventsOf = ({ db }: ExchangeContext, period: Period): RatedRiskEvent[] =>
  queryAll<RiskEventRow>(db, SELECT_EVENTS, ...period.utcWindow)
    .filter(period.includes)
    .map((row) => ({ ...riskEventView(row), level: riskEventLevel(row.error_code) }));

export function levelCounts(events: RatedRiskEvent[]) {
  const countOf = (wanted: RiskLevel) => countBy(events, ({ level }) => level === wanted);
  return { high_count: countOf('HIGH'), medium_count: countOf('MEDIUM'), low_count: countOf('LOW') };
}

/**
 * Counts different subjects, not events, and skips events whose subject is empty: three refusals
 * of one account give 1.
 */
export const countAffected = (events: RatedRiskEvent[], subject: 'fund_account' | 'stock_code'): number =>
  distinct(events.map((event) => event[subject])).length;

/**
 * A date without refusals keeps its row, with all counts at 0.
 */
export function eventsByDay(period: Period, events: RatedRiskEvent[]) {
  const eventsOn = indexBy(events, (event) => period.dateOf(event.created_at));
  return period.dates.map((date) => ({
    business_date: date,
    event_count: eventsOn(date).length,
    ...levelCounts(eventsOn(date)),
    unique_account_count: countAffected(eventsOn(date), 'fund_account'),
  }));
}

/** Events come newest first, so the first of each code gives its row the time and the message. */
export function eventsByCode(events: RatedRiskEvent[]): RiskCodeRow[] {
  // A group exists only because an event opened it, so its first element is always there.
  const rows = [...groupBy(events, (event) => event.error_code).values()].map((group) => {
    const [{ error_code, level, created_at, error_message }] = group;
    return { error_code, count: group.length, level, last_seen_at: created_at, message: error_message };
  });
  return ranked(rows, 'count', 'error_code');
}

/**
 * Here distinct supplies the operations, so an event with an empty operation gets no row.
 */
export function eventsByOperation(events: RatedRiskEvent[]) {
  const eventsOf = indexBy(events, (event) => event.operation);
  const rows = distinct(events.map((event) => event.operation)).map((operation) => ({
    operation,
    count: eventsOf(operation).length,
    ...levelCounts(eventsOf(operation)),
  }));
  return ranked(rows, 'count', 'operation');
}
