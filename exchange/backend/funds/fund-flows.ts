/*
 * Derives cash flows from ledger batches at read time and serves them as a filtered list, a bank
 * transfer list, a receipt and a CSV export. `scanFlows` splits each batch into numbered
 * movements, the cheap filters run next, and `dated` adds the market time last. Lists take that
 * path through `matchingFlows`, while receipts and `flowsOfReference` walk one account's newest
 * flows in `newestFlowsWhere`. Both paths rely on the batches arriving newest first.
 */
import { optionalAccount, resolvedAccount } from '../accounts/accounts.ts';
import { Filter } from '../db/filter.ts';
import { queryAll } from '../db/query.ts';
import type { AssetLedgerEntryRow } from '../db/schema/ledger.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { type CsvColumn, csvTable } from '../domain/csv.ts';
import { invariant } from '../domain/errors.ts';
import { keywordMatcher, textOf, trimmed } from '../domain/input.ts';
import { money, sumOf } from '../domain/money.ts';
import { type PageInput, readPage, slicePage } from '../domain/paging.ts';
import { isIntact, ledgerEvidence } from '../ledger/audit.ts';
import { isCashAsset } from '../ledger/balances.ts';
import { type BusinessTimeReader, businessTimeReader } from '../trading/market-clock.ts';
import { scanCashBatches } from './cash-batches.ts';
import {
  cashMovements,
  type FlowDirection,
  TRANSACTION_KINDS,
  TRANSFER_CODES,
  TRANSFER_EVENT_TYPES,
  type TransCode,
} from './cash-movements.ts';
import { type DateRangeInput, isInRange, narrowToRange, readDateRange } from './date-range.ts';

/** Flows have no table: each is derived from a ledger batch, which never changes, so its number is stable. */
interface FundFlow {
  /**
   * Batch number, ledger id and place within the batch: the second movement of batch B with ledger
   * id 42 is `B-00000042-02`.
   */
  flow_no: string;
  fund_account: string;
  user_name: string;
  trans_code: TransCode;
  trans_name: string;
  occur_balance: number;
  /**
   * The account's cash after the whole batch, frozen cash included, so a purchase and its fee
   * carry the same figure.
   */
  post_balance: number;
  direction: FlowDirection;
  detail: string;
  business_date: string;
  occur_time: string;
  created_at: string;
  reference_no: string;
  event_type: string;
  batch_no: string;
  ledger_id: number;
}

type FundFlowFilters = DateRangeInput & Input<'fundAccount' | 'transCode' | 'query'>;

/** Market time costs host calls, so only the flows that get through the other filters are dated. */
type UndatedFlow = Omit<FundFlow, 'business_date' | 'occur_time'>;

/** The longest list, which is also how far back exports and receipts reach. */
const NEWEST_FLOWS = { limit: 1000, offset: 0 };

const DIRECTION_NAMES: Record<FlowDirection, string> = { IN: '收入', OUT: '支出', FREEZE: '冻结', UNFREEZE: '解冻' };

const CSV_COLUMNS: CsvColumn<FundFlow>[] = [
  ['流水号', (flow) => flow.flow_no],
  ['发生时间', (flow) => flow.occur_time],
  ['资金账号', (flow) => flow.fund_account],
  ['账户名称', (flow) => flow.user_name],
  ['业务类型', (flow) => flow.trans_name],
  ['发生金额', (flow) => money(flow.occur_balance)],
  ['变动后余额', (flow) => money(flow.post_balance)],
  ['方向', (flow) => DIRECTION_NAMES[flow.direction]],
  ['业务编号', (flow) => flow.reference_no],
  ['账本事件', (flow) => flow.event_type],
  ['账本批次', (flow) => flow.batch_no],
];

/**
 * A number with more digits than asked for is kept whole, so large ids stay distinct.
 */
const padded = (number: number, digits: number) => String(number).padStart(digits, '0');

/**
 * An empty account adds no condition, which is how a list without one spans accounts.
 */
const ofAccount = (fundAccount: string) => new Filter().equals('entry.fund_account', fundAccount);

function* scanFlows(exchange: ExchangeContext, filter: Filter): Generator<UndatedFlow> {
  for (const batch of scanCashBatches(exchange, filter)) {
    // The last part of the number is the movement's index plus one, so `cashMovements` must keep
    // its order or flow numbers already handed out would point elsewhere.
    yield* cashMovements(exchange, batch).map(({ code, amount, detail }, index) => ({
      flow_no: `${batch.batch_no}-${padded(batch.ledger_id, 8)}-${padded(index + 1, 2)}`,
      fund_account: batch.fund_account,
      user_name: batch.user_name,
      trans_code: code,
      trans_name: TRANSACTION_KINDS[code].name,
      occur_balance: amount,
      post_balance: batch.post_balance,
      direction: TRANSACTION_KINDS[code].direction,
      detail,
      created_at: batch.created_at,
      reference_no: batch.reference_no,
      event_type: batch.event_type,
      batch_no: batch.batch_no,
      ledger_id: batch.ledger_id,
    }));
  }
}

function dated(timeOf: BusinessTimeReader, flow: UndatedFlow): FundFlow {
  const { created_at, reference_no, event_type, batch_no, ledger_id, ...movement } = flow;
  // For a market eight hours ahead of UTC, 2001-08-17T16:00:00Z has business date 20010818 and
  // displays as 2001-08-18 00:00:00.
  const { date: business_date, display: occur_time } = timeOf(created_at);
  return { ...movement, business_date, occur_time, created_at, reference_no, event_type, batch_no, ledger_id };
}

/**
 * As a generator it does nothing until the first flow is asked for, so bad dates are refused
 * during iteration and not at the call.
 */
function* matchingFlows(exchange: ExchangeContext, input: FundFlowFilters): Generator<FundFlow> {
  const filter = ofAccount(optionalAccount(exchange, input.fundAccount));
  const range = readDateRange(input);
  // Takes a comma-separated list: '07, 01' becomes two codes, and an empty value leaves no codes,
  // which means no restriction.
  const codes = textOf(input.transCode).split(',').map(trimmed).filter(Boolean);
  const matches = keywordMatcher(input.query);
  const timeOf = businessTimeReader(exchange);
  // Only a list made up entirely of transfer codes may be narrowed by event type in SQL; one other
  // code needs other events too. The length check matters because `every` is true for an empty
  // list.
  if (codes.length && codes.every((code) => TRANSFER_CODES.includes(code))) {
    filter.oneOf('entry.event_type', TRANSFER_EVENT_TYPES);
  }

  // For 20010818 the SQL keeps UTC times from 2001-08-17 up to, but not including, 2001-08-20. The
  // leading plus leaves the value unchanged; in SQLite it keeps an index on this column from being
  // used for the condition.
  for (const flow of scanFlows(exchange, narrowToRange(filter, '+entry.created_at', range))) {
    const searched = [flow.flow_no, flow.fund_account, flow.user_name, flow.trans_name, flow.reference_no, flow.detail];
    if ((codes.length && !codes.includes(flow.trans_code)) || !matches(searched)) continue;
    const datedFlow = dated(timeOf, flow);
    // Decides the edges the SQL left wide: 2001-08-17T15:59:59Z passes the query but is dropped
    // here when the market date is still the 17th.
    if (isInRange(datedFlow.business_date, range)) yield datedFlow;
  }
}

/** Newest batch first; within a batch the amount comes before its fee. */
export function listFundFlows(exchange: ExchangeContext, input: FundFlowFilters & PageInput = {}): FundFlow[] {
  // The offset counts flows that passed the filters, not batches, so a deep page still walks the
  // matches before it.
  return slicePage(matchingFlows(exchange, input), readPage(input, 200, NEWEST_FLOWS.limit));
}

/** The wanted flows belong to one batch, so the search ends with it. */
function newestFlowsWhere(exchange: ExchangeContext, fundAccount: string, wanted: (flow: UndatedFlow) => boolean) {
  const found: FundFlow[] = [];
  const timeOf = businessTimeReader(exchange);
  let read = 0;
  for (const flow of scanFlows(exchange, ofAccount(fundAccount))) {
    // Flows of one batch are adjacent, so the first unwanted flow after a match ends the search.
    if (wanted(flow)) found.push(dated(timeOf, flow));
    else if (found.length) break;
    // Counts flows read, not flows found, and can stop between an amount and its fee when the
    // amount is the 1,000th.
    if (++read === NEWEST_FLOWS.limit) break;
  }
  return found;
}

/** The flows of a trade or a return, as far as they are among the account's newest 1,000. */
export const flowsOfReference = (exchange: ExchangeContext, fundAccount: string, referenceNo: string): FundFlow[] =>
  newestFlowsWhere(exchange, fundAccount, (flow) => flow.reference_no === referenceNo);

/** Deposits and withdrawals as the legacy bank transfer list shows them. Opening balances count as deposits. */
export function listFundTransactions(
  exchange: ExchangeContext,
  { fundAccount, startDate, endDate, limit, offset }: DateRangeInput & PageInput & Input<'fundAccount'> = {},
) {
  // Passing the codes as a list reuses the filter above, including its narrowing by event type.
  const transCode = TRANSFER_CODES.join(',');
  // A flow without a reference falls back to its own number. The time keeps the last eight
  // characters without colons, so 2001-08-18 09:30:05 becomes 093005.
  return listFundFlows(exchange, { fundAccount, startDate, endDate, limit, offset, transCode }).map((flow) => ({
    entrust_no: flow.reference_no || flow.flow_no,
    trans_name: flow.trans_name,
    inbktrans_status: '2',
    occur_balance: flow.occur_balance,
    init_date: flow.business_date,
    entrust_time: flow.occur_time.slice(-8).replaceAll(':', ''),
    flow_no: flow.flow_no,
    created_at: flow.created_at,
  }));
}

/** One flow with the account's entries of its batch, each checked afresh. */
export function fundFlowReceipt(exchange: ExchangeContext, input: Input<'flowNo' | 'fundAccount'>) {
  const { fund_account } = resolvedAccount(exchange, input.fundAccount);
  const flowNo = trimmed(input.flowNo);
  invariant(flowNo, 'FUND_FLOW_NOT_FOUND', '资金流水不存在', 404);
  // The search covers this account alone, so another account's flow number ends in the same
  // refusal as an unknown one.
  const [flow] = newestFlowsWhere(exchange, fund_account, ({ flow_no }) => flow_no === flowNo);
  invariant(flow, 'FUND_FLOW_NOT_FOUND', '资金流水不存在或不属于当前账户', 404);

  const entries = queryAll<AssetLedgerEntryRow>(
    exchange.db,
    'SELECT * FROM asset_ledger_entries WHERE batch_no = ? AND fund_account = ? ORDER BY id',
    flow.batch_no,
    fund_account,
  ).map((row) => ledgerEvidence(exchange, row));
  invariant(entries.length, 'FUND_FLOW_LEDGER_MISSING', '资金流水缺少对应账本记录', 409);

  // Entries in other assets count as zero. The balance before is worked back from the balance
  // after: 10,010,000 less a deposit of 10,000 gives 10,000,000.
  const cashDelta = sumOf(entries, (entry) => (isCashAsset(entry.asset_type) ? entry.delta : 0));
  return {
    flow,
    ledger: {
      batch_no: flow.batch_no,
      event_type: flow.event_type,
      reference_no: flow.reference_no,
      entry_count: entries.length,
      cash_delta: cashDelta,
      balance_before: flow.post_balance - cashDelta,
      balance_after: flow.post_balance,
      hash_valid: isIntact(entries),
      entries,
    },
  };
}

/**
 * The fixed page is spread last so that a limit or offset carried in by the filters cannot shorten
 * the export.
 */
export const fundFlowsCsv = (exchange: ExchangeContext, filters: FundFlowFilters = {}): string =>
  csvTable(CSV_COLUMNS, listFundFlows(exchange, { ...filters, ...NEWEST_FLOWS }));
