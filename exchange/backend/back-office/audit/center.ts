/*
 * Builds the audit screen and its CSV export from the filters, the record list and the chain
 * inspection. Both entry points first pass their input through withinScope, so a scoped caller's
 * actor replaces the one asked for before any query is made. The screen then combines counts,
 * facets and one page of events, and marks each event with its result from the chain.
 */
import { queryAll, queryNumber } from '../../db/query.ts';
import { AUDIT_OUTCOMES, type AuditOutcome } from '../../db/schema/control.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { type CsvColumn, csvTable } from '../../domain/csv.ts';
import { trimmed } from '../../domain/input.ts';
import { sumOf } from '../../domain/money.ts';
import type { PageInput } from '../../domain/paging.ts';
import { type AuditFilterInput, adminAuditFilters } from './filters.ts';
import { type AdminAuditView, listAdminAudit, MAX_AUDIT_PAGE, readAuditPage } from './records.ts';
import { inspectAdminAuditChain } from './verification.ts';

/** A `scopeActor` confines the caller to their own records, whatever `actor` asks for. */
type ScopedAuditInput = AuditFilterInput & Input<'scopeActor'>;

/**
 * The order of the entries is the order of the columns in the export.
 */
const CSV_COLUMNS: CsvColumn<AdminAuditView>[] = [
  ['审计序号', (event) => event.id],
  ['时间', (event) => event.created_at],
  ['结果', (event) => event.outcome],
  ['操作者', (event) => event.actor],
  ['动作代码', (event) => event.action],
  ['业务目标', (event) => event.target],
  ['请求方法', (event) => event.request_method],
  ['请求路径', (event) => event.request_path],
  ['请求摘要', (event) => JSON.stringify(event.detail)],
  ['错误代码', (event) => event.error_code],
  ['错误原因', (event) => event.error_message],
  ['前序哈希', (event) => event.previous_hash],
  ['事件哈希', (event) => event.event_hash],
];

/**
 * The actor is set after the spread, so the scope overrides it; a blank scope leaves the requested
 * actor in place.
 */
const withinScope = (input: ScopedAuditInput): AuditFilterInput => ({
  ...input,
  actor: trimmed(input.scopeActor) || input.actor,
});

function tallyOf<Column extends 'actor' | 'action' | 'outcome'>(
  { db }: ExchangeContext,
  column: Column,
  filters: AuditFilterInput,
  limit: number,
) {
  const { where, params } = adminAuditFilters(filters);
  // The column name goes into the SQL text itself, which is why its type admits only three fixed
  // names; filter values travel as parameters. Equal counts are ordered by name, so the list does
  // not shift between calls.
  const sql = `
    SELECT ${column}, COUNT(*) AS count FROM admin_audit_events${where}
    GROUP BY ${column} ORDER BY count DESC, ${column} LIMIT ?`;
  return queryAll<Record<Column, string> & { count: number }>(db, sql, ...params, limit);
}

function outcomeSummary(exchange: ExchangeContext, filters: AuditFilterInput) {
  // With as many rows allowed as there are outcomes, none is cut off and the total is complete.
  const counts = tallyOf(exchange, 'outcome', filters, AUDIT_OUTCOMES.length);
  // An outcome without records has no row in the tally and counts as 0.
  const countOf = (outcome: AuditOutcome) => counts.find((row) => row.outcome === outcome)?.count ?? 0;
  return {
    total: sumOf(counts, (row) => row.count),
    success: countOf('SUCCESS'),
    rejected: countOf('REJECTED'),
    denied: countOf('DENIED'),
  };
}

export function adminAuditCenter(exchange: ExchangeContext, input: ScopedAuditInput & PageInput = {}) {
  const scopeActor = trimmed(input.scopeActor);
  const filters = withinScope(input);
  const { where, params, normalized } = adminAuditFilters(filters);
  const page = readAuditPage(input);
  // The summary and each facet leave out their own filter, so that they still show what else could be chosen.
  const anyOutcome = { ...filters, outcome: '' };
  // The inspection covers the whole chain whatever the filters say, because a record's chain
  // result depends on all records before it.
  const { ok, eventCount, validEventCount, firstBrokenId, headHash, issues, receipts } =
    inspectAdminAuditChain(exchange);
  const receiptsById = new Map(receipts.map((receipt) => [receipt.eventId, receipt]));

  // The total counts every match, not just the page. In the actor facet the filter is reset to the
  // scope: empty for an unscoped caller, who sees up to 100 actors, and their own name for a
  // scoped one.
  return {
    scope: { mode: scopeActor ? ('SELF' as const) : ('ALL' as const), actor: scopeActor },
    filters: normalized,
    summary: outcomeSummary(exchange, anyOutcome),
    total: queryNumber(exchange.db, `SELECT COUNT(*) FROM admin_audit_events${where}`, ...params),
    ...page,
    facets: {
      actors: tallyOf(exchange, 'actor', { ...anyOutcome, actor: scopeActor }, 100),
      actions: tallyOf(exchange, 'action', { ...anyOutcome, action: '' }, 200),
    },
    integrity: { ok, eventCount, validEventCount, firstBrokenId, headHash, issues },
    events: listAdminAudit(exchange, { ...filters, ...page }).map((event) => ({
      ...event,
      hash_valid: receiptsById.get(event.id)?.hashValid ?? false,
      chain_valid: receiptsById.get(event.id)?.chainValid ?? false,
    })),
  };
}

export function adminAuditCsv(exchange: ExchangeContext, input: ScopedAuditInput = {}): string {
  // Limit and offset come last and override any in the input, so an export holds the newest 500
  // matches at most.
  return csvTable(CSV_COLUMNS, listAdminAudit(exchange, { ...withinScope(input), limit: MAX_AUDIT_PAGE, offset: 0 }));
}
