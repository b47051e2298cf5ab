/*
 * Builds the receipt a buyer gets for a returned purchase, from the return, the trade it undid and
 * the ledger entries booked under the return's number. Ownership is settled before the trade and
 * ledger are read. Balances before and after the return are worked back from the ledger entries
 * and not from the account as it stands now, so later trading does not alter them.
 */
import { isNonEmpty } from '../../shared/lists.ts';
import { resolvedAccount } from '../accounts/accounts.ts';
import { queryRow } from '../db/query.ts';
import type { AssetType } from '../db/schema/ledger.ts';
import type { TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { trimmed } from '../domain/input.ts';
import { flowsOfReference } from '../funds/fund-flows.ts';
import { entriesOfEvent } from '../ledger/asset-ledger.ts';
import { isIntact, type LedgerEvidence, ledgerEvidence } from '../ledger/audit.ts';
import { findReturn } from './return-views.ts';

/**
 * Fixed terms that are copied onto each receipt. The rules themselves are enforced when the return
 * is made, so a change there needs a matching change here.
 */
const RETURN_CONDITIONS = {
  original_buyer_only: true,
  whole_trade_only: true,
  available_position_required: true,
  refund_formula: '原成交金额 - 退货服务费 = 实际到账',
} as const;

/** Null for a balance that did not move, as the cash of a return whose fee took the whole refund. */
function movementOf(entries: readonly LedgerEvidence[], assetType: AssetType) {
  const entry = entries.find((candidate) => candidate.asset_type === assetType);
  // An entry stores the balance after it and the change, so the balance before is the difference:
  // 0 after a change of -10 gives 10.
  return entry
    ? { before: entry.balance_after - entry.delta, after: entry.balance_after }
    : { before: null, after: null };
}

function returnLedger(exchange: ExchangeContext, fundAccount: string, returnNo: string) {
  const rows = entriesOfEvent(exchange, fundAccount, 'GOODS_RETURN', returnNo);
  // An empty list is refused here, which also lets the type checker accept rows[0] below. The 409
  // sets a return without ledger entries apart from one that was not found.
  invariant(isNonEmpty(rows), 'TRADE_RETURN_LEDGER_MISSING', '退货记录缺少对应账本分录', 409);
  const entries = rows.map((row) => ledgerEvidence(exchange, row));
  const cash = movementOf(entries, 'CASH_AVAILABLE');
  const goods = movementOf(entries, 'POSITION_CURRENT');
  return {
    batch_no: rows[0].batch_no,
    entry_count: entries.length,
    hash_valid: isIntact(entries),
    cash_before: cash.before,
    cash_after: cash.after,
    position_before: goods.before,
    position_after: goods.after,
    entries,
    fund_flows: flowsOfReference(exchange, fundAccount, returnNo),
  };
}

export function tradeReturnReceiptForAccount(exchange: ExchangeContext, input: Input<'returnNo' | 'fundAccount'>) {
  const fundAccount = resolvedAccount(exchange, input.fundAccount).fund_account;
  const view = findReturn(exchange, trimmed(input.returnNo));
  // A missing return leaves undefined on the left, which cannot equal the account's number, so one
  // check covers both an unknown return and someone else's.
  invariant(view?.fund_account === fundAccount, 'TRADE_RETURN_NOT_FOUND', '退货记录不存在或不属于当前账户', 404);
  // The return was found through a join on this same trade number, so the trade is known to exist.
  const trade = queryRow<TradeRow>(exchange.db, 'SELECT * FROM trades WHERE business_no = ?', view.business_no);
  const { return_no, return_amount, return_balance, service_fee, net_refund, returned_by } = view;
  // The trade section shows what the purchase cost then, with its original fee, and the refund
  // section what the return paid. The service fee is a separate charge and does not give the
  // original fee back.
  return {
    status: 'COMPLETED',
    completed_at: view.created_at,
    trade: {
      business_no: trade.business_no,
      stock_code: trade.stock_code,
      stock_name: view.otc_name,
      buy_price: trade.business_price,
      buy_amount: trade.business_amount,
      buy_fund: trade.business_balance,
      original_fee: trade.buyer_fee,
      buy_time: trade.created_at,
    },
    refund: { return_no, return_amount, return_balance, service_fee, net_refund, returned_by },
    conditions: RETURN_CONDITIONS,
    ledger: returnLedger(exchange, fundAccount, return_no),
  };
}
