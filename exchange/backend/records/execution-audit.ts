/*
 * Rebuilds sweeps from their fills, holds each against its stored plan and the ledger, and gives
 * the results as a page with a summary or as CSV. Both outputs share one path: the filters are
 * checked, the fills are read and grouped by execution number, each group is paired with its
 * stored plan and judged, and the judged batches are filtered and sorted. Status is a result of
 * the judging, so it cannot narrow the query, and every batch in the date range is judged on each
 * request. The judging of a single batch is exported as well, so that the detail view reaches its
 * verdict by the same rules. Nothing is written.
 */
import { cutText } from '#runtime/text.ts';
import { countBy, descending, groupBy, lastOf, sorted } from '../../shared/lists.ts';
import { Filter } from '../db/filter.ts';
import type { TradeExecutionBatchRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { type CsvColumn, csvTable } from '../domain/csv.ts';
import { compactDate, normalizeBusinessDate, nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { isOneOf, keywordMatcher, trimmed, upperCased } from '../domain/input.ts';
import { money, sumOf } from '../domain/money.ts';
import { type PageInput, readPage, slicePage } from '../domain/paging.ts';
import { oppositeSide } from '../domain/sides.ts';
import { partyOn, SIDE_NAMES } from '../trading/views.ts';
import {
  batchFills,
  type ExecutedBatch,
  executedBatch,
  incoherenceOf,
  isSettledFor,
  PLAN_STATUSES,
  type PlanStatus,
  planStatusOf,
  storedBatches,
  sweepTotals,
  takerSideOf,
  verifyPlan,
} from './execution-batches.ts';

type ExecutionAuditFilters = Input<'status' | 'side' | 'startDate' | 'endDate' | 'query'>;
export type AuditedBatch = ReturnType<typeof auditBatch>;

/**
 * The CSV stops after this many batches, which are the newest because the cut follows the sorting.
 * The summary of the list counts beyond it.
 */
const MAX_BATCHES = 5000;

const PLAN_STATUS_NAMES: Readonly<Record<PlanStatus, string>> = {
  VERIFIED: '指纹有效',
  INVALID: '指纹异常',
  LEGACY: '历史批次',
};

/**
 * These codes apply to batches whose fills fit together. A corrupted batch is INVALID as well, but
 * gets EXECUTION_BATCH_CORRUPTED instead of the fingerprint code.
 */
const PLAN_ISSUES: Readonly<Record<PlanStatus, readonly string[]>> = {
  VERIFIED: [],
  INVALID: ['PLAN_FINGERPRINT_INVALID'],
  LEGACY: ['PLAN_METADATA_MISSING'],
};

/**
 * The order here is the column order of the export. The boundary price and the plan version are
 * left blank when no plan is stored, since the batch holds 0 for them and a printed 0.00 would
 * look like a real limit.
 */
const CSV_COLUMNS: readonly CsvColumn<AuditedBatch>[] = [
  ['执行批次', (batch) => batch.execution_no],
  ['成交时间', (batch) => batch.executed_at],
  ['主动账户', (batch) => batch.taker_account],
  ['拍品代码', (batch) => batch.stock_code],
  ['拍品名称', (batch) => batch.stock_name],
  ['方向', (batch) => SIDE_NAMES[batch.side]],
  ['请求数量', (batch) => batch.requested_amount],
  ['成交数量', (batch) => batch.executed_amount],
  ['成交笔数', (batch) => batch.trade_count],
  ['对手方数量', (batch) => batch.counterparty_count],
  ['成交额', (batch) => money(batch.balance)],
  ['主动方手续费', (batch) => money(batch.taker_fee)],
  ['结算金额', (batch) => money(batch.settlement_amount)],
  ['最优价', (batch) => money(batch.best_price)],
  ['最差价', (batch) => money(batch.worst_price)],
  ['价格边界', (batch) => (batch.plan_available ? money(batch.boundary_price) : '')],
  ['计划版本', (batch) => batch.plan_version || ''],
  ['指纹状态', (batch) => PLAN_STATUS_NAMES[batch.plan_status]],
  ['计划指纹', (batch) => batch.plan_hash],
  ['重算指纹', (batch) => batch.computed_plan_hash],
  ['主动方账本', (batch) => (batch.ledger_complete ? '完整' : '异常')],
  ['异常代码', (batch) => batch.issue_codes.join('|')],
];

/**
 * Amounts, fees and settlement are seen from the taker's side, except the platform fee, which adds
 * both parties' fees. Best and worst depend on the side: for fills at 10000 and 10500 a buyer's
 * best is 10000 and a seller's is 10500. Two fills against the same account count as one
 * counterparty. The fills must not be empty, or the lowest price would be Infinity.
 */
function executionFigures({ fills, side }: ExecutedBatch) {
  const totals = sweepTotals(fills, side);
  const prices = fills.map((fill) => fill.business_price);
  const lowest = Math.min(...prices);
  const highest = Math.max(...prices);
  return {
    executed_amount: totals.amount,
    trade_count: totals.trade_count,
    counterparty_count: new Set(fills.map((fill) => partyOn(fill, oppositeSide(side)))).size,
    balance: totals.balance,
    taker_fee: totals.fee,
    platform_fee: sumOf(fills, (fill) => fill.buyer_fee + fill.seller_fee),
    settlement_amount: totals.settlement_amount,
    average_price: totals.average_price,
    best_price: side === 'BUY' ? lowest : highest,
    worst_price: side === 'BUY' ? highest : lowest,
  };
}

function findings(batch: ExecutedBatch, stored: TradeExecutionBatchRow | undefined) {
  const { fills, side } = batch;
  // The first test holds the fills against the batch's goods, taker and side. The second asks each
  // fill on its own which side took it, and wants the same answer from all.
  const coherent = !incoherenceOf(batch) && fills.every((fill) => takerSideOf(fill) === side);
  // The plan to be hashed takes its goods, taker and side from the batch, and these mean nothing
  // when the fills disagree on them. The hash then stays empty.
  const check = coherent && stored ? verifyPlan(batch, stored) : undefined;
  // Null stands for "no plan stored" and false for "a plan that does not hold". A corrupted batch
  // with a stored plan gives false, as no check was made.
  const verified = stored ? Boolean(check?.verified) : null;
  const status = coherent ? planStatusOf(verified) : 'INVALID';
  // A corrupted batch counts as incomplete without regard to its ledger entries, so it carries
  // both issue codes.
  const ledgerComplete = coherent && fills.every((fill) => isSettledFor(fill, side));
  return {
    computed_plan_hash: check?.hash ?? '',
    plan_status: status,
    plan_available: stored !== undefined,
    plan_verified: verified,
    ledger_complete: ledgerComplete,
    issue_codes: [
      ...(coherent ? PLAN_ISSUES[status] : ['EXECUTION_BATCH_CORRUPTED']),
      ...(ledgerComplete ? [] : ['TAKER_LEDGER_INCOMPLETE']),
    ],
  };
}

/** A batch that fails a test is a finding, never an error. */
export function auditBatch(batch: ExecutedBatch, stored: TradeExecutionBatchRow | undefined) {
  const { execution_no, otc_name } = batch.fills[0];
  const figures = executionFigures(batch);
  // Without a stored plan the requested amount repeats the executed one, and the boundary price
  // and version are 0; plan_available tells these from stored values. The fills are in execution
  // order, so the last one gives the time at which the sweep ended.
  return {
    execution_no,
    taker_account: batch.taker,
    stock_code: batch.stockCode,
    stock_name: otc_name,
    side: batch.side,
    requested_amount: stored?.requested_amount ?? figures.executed_amount,
    ...figures,
    boundary_price: stored?.boundary_price ?? 0,
    plan_version: stored?.plan_version ?? 0,
    plan_hash: stored?.plan_hash ?? '',
    ...findings(batch, stored),
    business_nos: batch.fills.map((fill) => fill.business_no),
    executed_at: lastOf(batch.fills).created_at,
    metadata_created_at: stored?.created_at ?? '',
  };
}

/** The dates narrow the fills, so a batch that straddles midnight is judged on the part within the range. */
function withinDates({ startDate, endDate }: ExecutionAuditFilters): Filter {
  // Both ends are included. If a sweep of 5 filled 2 before midnight and 3 after, a range starting
  // on the second day sees 3, which does not match the 5 requested, and the batch shows as
  // INVALID.
  const filter = new Filter();
  if (startDate) filter.where('t.init_date >= ?', compactDate(normalizeBusinessDate(startDate)));
  if (endDate) filter.where('t.init_date <= ?', compactDate(normalizeBusinessDate(endDate)));
  return filter;
}

/**
 * The numbers of the fills are included, so searching for one trade finds the sweep it belongs to.
 */
function searchedTexts({ execution_no, taker_account, stock_code, stock_name, business_nos }: AuditedBatch): string[] {
  return [execution_no, taker_account, stock_code, stock_name, ...business_nos];
}

/** Newest first. */
function auditedBatches(exchange: ExchangeContext, filters: ExecutionAuditFilters): AuditedBatch[] {
  // An empty status or side means no filter. Both are checked before any fills are read.
  const status = upperCased(filters.status);
  const side = upperCased(filters.side);
  const matches = keywordMatcher(cutText(trimmed(filters.query), 200));
  invariant(!status || isOneOf(PLAN_STATUSES, status), 'INVALID_EXECUTION_AUDIT_STATUS', '原子批次核验状态筛选值无效');
  invariant(['', 'BUY', 'SELL'].includes(side), 'INVALID_EXECUTION_AUDIT_SIDE', '原子批次方向筛选值无效');

  // The query sorts by execution number, time and business number. That order within a group
  // matters, because the first fill defines the batch and the last one dates it.
  const groups = groupBy(batchFills(exchange, withinDates(filters)), (fill) => fill.execution_no);
  // Plans are looked up from the fills, so a batch with no plan gets undefined and becomes LEGACY,
  // while a plan with no fills does not appear in the list.
  const stored = new Map(storedBatches(exchange).map((batch) => [batch.execution_no, batch]));
  const batches = [...groups]
    .map(([executionNo, fills]) => auditBatch(executedBatch(fills), stored.get(executionNo)))
    .filter((batch) => !status || batch.plan_status === status)
    .filter((batch) => !side || batch.side === side)
    .filter((batch) => matches(searchedTexts(batch)));
  // The execution number settles equal times, so that batches keep their places from one page
  // request to the next.
  return sorted(
    batches,
    descending((batch) => batch.executed_at),
    descending((batch) => batch.execution_no),
  );
}

/**
 * The summary covers all matching batches, and the page is cut from them afterwards. The exception
 * count takes a batch once even if both its plan and its ledger fail: 2 invalid and 2 incomplete
 * with one in common make 3. A LEGACY batch is an exception only when its ledger is incomplete.
 */
export function executionBatchAudit(exchange: ExchangeContext, input: ExecutionAuditFilters & PageInput = {}) {
  const batches = auditedBatches(exchange, input);
  const page = readPage(input, 100, MAX_BATCHES);
  return {
    summary: {
      total: batches.length,
      verified: countBy(batches, (batch) => batch.plan_status === 'VERIFIED'),
      invalid: countBy(batches, (batch) => batch.plan_status === 'INVALID'),
      legacy: countBy(batches, (batch) => batch.plan_status === 'LEGACY'),
      ledger_incomplete: countBy(batches, (batch) => !batch.ledger_complete),
      exception_count: countBy(batches, (batch) => batch.plan_status === 'INVALID' || !batch.ledger_complete),
      trade_count: sumOf(batches, (batch) => batch.trade_count),
      balance: sumOf(batches, (batch) => batch.balance),
    },
    total: batches.length,
    ...page,
    batches: slicePage(batches, page),
    generated_at: nowIso(),
  };
}

export function executionBatchAuditCsv(exchange: ExchangeContext, filters: ExecutionAuditFilters = {}): string {
  return csvTable(CSV_COLUMNS, auditedBatches(exchange, filters).slice(0, MAX_BATCHES), { finalLineEnd: false });
}
