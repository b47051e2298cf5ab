/*
 * Closes the current business day inside one transaction. `closeBusinessDay` checks the date, then
 * `settleDay` withdraws the open orders, rolls the prices over, audits the books, writes the
 * account statements and stores the settlement; last, the event is announced. The order matters,
 * because the audit and the statements have to see the books as the close leaves them. An error at
 * one step undoes the steps before it.
 */
import { cutText } from '#runtime/text.ts';
import { execute, insertRow, queryAll, queryOne } from '../../db/query.ts';
import type { BusinessDaySettlementRow } from '../../db/schema/settlement.ts';
import type { EntrustRow } from '../../db/schema/trading.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { compactDate, normalizeBusinessDate, nowIso } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { textOf } from '../../domain/input.ts';
import { stableJson } from '../../domain/json.ts';
import { makeId } from '../../domain/record-numbers.ts';
import { recordAssetChanges } from '../../ledger/asset-ledger.ts';
import { captureAssets } from '../../ledger/balances.ts';
import { announce } from '../../ledger/outbox.ts';
import { businessNowParts } from '../../trading/market-clock.ts';
import { frozenBy, positionOf, withdrawEntrust } from '../../trading/orders.ts';
import { IS_ACTIVE } from '../../trading/queries.ts';
import { createDailyReconciliation, type ReconciliationView } from './reconciliation.ts';
import { businessDaySettlement, type CloseSummary, type SettlementView, tradeTotalsOf } from './settlements.ts';
import { createSettlementStatements } from './statements.ts';

type CloseInput = Input<'businessDate' | 'requestedBy' | 'reviewedBy' | 'executedBy'>;

/**
 * An absent or empty name becomes 'system', and a long one is cut to 80.
 */
const readSigner = (value: unknown) => cutText(textOf(value || 'system'), 80);

/** Only the current market date can be closed, and only once. */
function closableDate(exchange: ExchangeContext, requested: unknown): string {
  const today = businessNowParts(exchange).date;
  // Either way of writing the date is brought to the stored form first: 2026-03-03 and 20260303
  // compare equal.
  const date = compactDate(normalizeBusinessDate(requested || today));
  invariant(date === today, 'SETTLEMENT_DATE_MISMATCH', '只能对当前业务日执行收市', 409, {
    current_business_date: today,
  });
  const earlier = queryOne<{ settlement_no: string }>(
    exchange.db,
    'SELECT settlement_no FROM business_day_settlements WHERE business_date = ?',
    date,
  );
  // The earlier row goes along as details, so the caller learns the number of the settlement that
  // exists.
  invariant(!earlier, 'BUSINESS_DAY_ALREADY_CLOSED', `业务日 ${date} 已完成收市`, 409, earlier);
  return date;
}

/** Empties the book in one ledger batch. The close's own event stands for all of these orders. */
function expireOpenOrders(exchange: ExchangeContext, settlementNo: string, closedAt: string) {
  const orders = queryAll<EntrustRow>(
    exchange.db,
    `SELECT * FROM entrusts e WHERE ${IS_ACTIVE} ORDER BY e.created_at, e.entrust_no`,
  );
  // Taken before the first withdrawal, as the ledger batch is worked out against this state.
  const before = captureAssets(exchange, {
    accounts: orders.map((order) => order.fund_account),
    positions: orders.map(positionOf),
  });
  for (const order of orders) withdrawEntrust(exchange, order, closedAt);
  // The batch points to the settlement by its number. One open buy and one open sell order give 4
  // changes: available and frozen cash for the buyer, available and frozen goods for the seller.
  const batch = recordAssetChanges(exchange, before, { eventType: 'EOD_ENTRUST_EXPIRY', referenceNo: settlementNo });
  // `orders` still holds the amounts read before the withdrawal, and those are what was released;
  // the stored rows no longer reserve anything.
  return { orderNos: orders.map((order) => order.entrust_no), released: frozenBy(orders), batch };
}

/**
 * The last price becomes both the previous close and the opening price of the next day, and the
 * day's buy and sell counters go back to 0.
 */
function rollOverToNextDay({ db }: ExchangeContext): void {
  execute(db, 'UPDATE instruments SET last_close_price = last_price, open_price = last_price');
  execute(db, 'UPDATE positions SET today_buy_amount = 0, today_sell_amount = 0');
}

/**
 * The reconciliation is inserted before its status is tested. Raising here therefore takes the
 * FAILED row back too, along with the expired orders, and the audit reaches the caller in the
 * error details.
 */
function proveBooks(exchange: ExchangeContext, businessDate: string): ReconciliationView {
  const reconciliation = createDailyReconciliation(exchange, businessDate);
  const passed = reconciliation.status === 'PASSED';
  invariant(passed, 'SETTLEMENT_RECONCILIATION_FAILED', '账务或资产审计未通过，收市已回滚', 409, {
    issues: reconciliation.audit,
  });
  return reconciliation;
}

function settleDay(exchange: ExchangeContext, businessDate: string, input: CloseInput): SettlementView {
  // Made first, because the ledger batch and the statements refer to it before the settlement row
  // exists.
  const settlementNo = makeId('SET');
  const closedAt = nowIso();
  const { orderNos, released, batch } = expireOpenOrders(exchange, settlementNo, closedAt);
  rollOverToNextDay(exchange);
  const reconciliation = proveBooks(exchange, businessDate);
  const statements = createSettlementStatements(exchange, { settlementNo, businessDate, createdAt: closedAt });

  const summary: CloseSummary = {
    cancelled_entrusts: orderNos,
    ledger_batch_no: batch.batchNo,
    ledger_change_count: batch.count,
    reconciliation_id: reconciliation.id,
    statement_count: statements.length,
  };
  insertRow<BusinessDaySettlementRow>(exchange.db, 'business_day_settlements', {
    settlement_no: settlementNo,
    business_date: businessDate,
    status: 'CLOSED',
    reconciliation_id: reconciliation.id,
    cancelled_entrust_count: orderNos.length,
    released_cash: released.cash,
    released_position: released.goods,
    ...tradeTotalsOf(exchange, businessDate),
    ledger_entry_count: reconciliation.ledger_entry_count,
    ledger_head_hash: reconciliation.ledger_head_hash,
    requested_by: readSigner(input.requestedBy),
    reviewed_by: readSigner(input.reviewedBy),
    executed_by: readSigner(input.executedBy),
    summary_json: stableJson(summary),
    created_at: closedAt,
  });
  return businessDaySettlement(exchange, settlementNo);
}

/** Ends today's trading, all or nothing. The calendar, the trading hours and the trading switch play no part. */
export function closeBusinessDay(exchange: ExchangeContext, input: CloseInput = {}): SettlementView {
  return inTransaction(exchange.db, () => {
    const settlement = settleDay(exchange, closableDate(exchange, input.businessDate), input);
    // Announced within the transaction, so a failed close leaves no entry in the outbox.
    announce(exchange, {
      topic: 'business_day.closed',
      aggregateType: 'SETTLEMENT',
      aggregateId: settlement.settlement_no,
      payload: settlement,
    });
    return settlement;
  });
}
