import { cutText } from '#runtime/text.ts';
import { Filter } from '../../db/filter.ts';
import { AUDIT_OUTCOMES } from '../../db/schema/control.ts';
import type { Input } from '../../domain/context.ts';
import { normalizeBusinessDate, parseInstant } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { isOneOf, textOf, trimmed, upperCased } from '../../domain/input.ts';

export type AuditFilterInput = Input<'actor' | 'action' | 'outcome' | 'query' | 'startDate' | 'endDate'>;

const SEARCHED_COLUMNS = [
  'actor',
  'action',
  'target',
  'request_method',
  'request_path',
  'detail_json',
  "COALESCE(error_code, '')",
  "COALESCE(error_message, '')",
];

/** Midnight on the device's clock, which is how an administrator reads the audit's days. */
function localMidnight(date: string, daysLater = 0): string {
  const midnight = new Date(`${normalizeBusinessDate(date)}T00:00:00`);
  midnight.setDate(midnight.getDate() + daysLater);
  return midnight.toISOString();
}

/** The WHERE clause of an audit listing, with its arguments and the filters as they were understood. */
export function adminAuditFilters(input: AuditFilterInput = {}) {
  const normalized = {
    actor: cutText(trimmed(input.actor), 80),
    action: cutText(upperCased(input.action), 80),
    outcome: upperCased(input.outcome),
    query: cutText(trimmed(input.query).toLowerCase(), 200),
    startDate: textOf(input.startDate),
    endDate: textOf(input.endDate),
  };
  const { actor, action, outcome, query, startDate, endDate } = normalized;
  invariant(!outcome || isOneOf(AUDIT_OUTCOMES, outcome), 'INVALID_AUDIT_OUTCOME', '审计结果筛选值无效');

  const filter = new Filter().equals('actor', actor).equals('action', action).equals('outcome', outcome);
  filter.searchJoined(SEARCHED_COLUMNS, query);
  if (startDate) filter.where('created_at >= ?', localMidnight(startDate));
  // The midnight after 9999-12-31 is no time that could be stored, and so no bound.
  const before = endDate && parseInstant(localMidnight(endDate, 1));
  if (before) filter.where('created_at < ?', before);
  return { where: filter.sql && ` ${filter.sql}`, params: filter.args, normalized };
}
