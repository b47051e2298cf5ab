/*
 * Builds the receipt that one party of a trade may see. The account is resolved first, then the
 * trade is read with a filter on that account, and what follows works from that pair of account
 * and business number. The ledger entries are rechecked and summed, the trade is retold from the
 * party's own side, and a goods return and the fund flows are added. A trade that the account has
 * no part in ends in a 404, a trade without ledger entries for the account in a 409.
 */
import { isNonEmpty } from '../../shared/lists.ts';
import { resolvedAccount } from '../accounts/accounts.ts';
import { queryOne } from '../db/query.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { trimmed } from '../domain/input.ts';
import { sumOf } from '../domain/money.ts';
import type { Side } from '../domain/sides.ts';
import { flowsOfReference } from '../funds/fund-flows.ts';
import { entriesOfEvent } from '../ledger/asset-ledger.ts';
import { isIntact, ledgerEvidence } from '../ledger/audit.ts';
import { isCashAsset } from '../ledger/balances.ts';
import { SELECT_TRADES } from '../trading/queries.ts';
import { feeOn, type NamedTrade, SIDE_NAMES, settlementAmount, sideOf, tradeEffects } from '../trading/views.ts';
import { returnOfTrade } from './return-views.ts';

/** To anyone but its two parties, a trade does not exist. */
export function ownTrade({ db }: ExchangeContext, fundAccount: string, businessNo: string): NamedTrade {
  // The account is matched against both parties in the query itself, so a stranger's trade and an
  // unknown number give the same 404. The placeholders take the business number first, then the
  // account.
  const sql = `${SELECT_TRADES} WHERE t.business_no = ? AND ? IN (t.buyer_account, t.seller_account)`;
  const trade = queryOne<NamedTrade>(db, sql, businessNo, fundAccount);
  invariant(trade, 'TRADE_RECEIPT_NOT_FOUND', '成交记录不存在或不属于当前账户', 404);
  return trade;
}

/** The entries that settled a trade for one of its parties, rechecked. */
export function settlementEvidence(exchange: ExchangeContext, fundAccount: string, businessNo: string) {
  const rows = entriesOfEvent(exchange, fundAccount, 'TRADE_SETTLEMENT', businessNo);
  // This must come before the summary below, which takes the batch number from the first row.
  invariant(isNonEmpty(rows), 'TRADE_RECEIPT_LEDGER_MISSING', '成交记录缺少当前账户账本分录', 409);
  const entries = rows.map((row) => ledgerEvidence(exchange, row));
  // Cash and current position are summed apart. An entry of another asset type adds 0 to both sums
  // but still counts in entry_count and in hash_valid.
  return {
    batch_no: rows[0].batch_no,
    event_type: 'TRADE_SETTLEMENT',
    entry_count: entries.length,
    hash_valid: isIntact(entries),
    cash_delta: sumOf(rows, (row) => (isCashAsset(row.asset_type) ? row.delta : 0)),
    position_delta: sumOf(rows, (row) => (row.asset_type === 'POSITION_CURRENT' ? row.delta : 0)),
    entries,
  };
}

function tradeFromSide(trade: NamedTrade, side: Side) {
  const fee = feeOn(trade, side);
  // The side with an order number is the maker. The buy order is looked at first, and SELL is the
  // answer when there is no buy order number.
  const makerSide: Side = trade.buy_entrust_no ? 'BUY' : 'SELL';
  return {
    business_no: trade.business_no,
    stock_code: trade.stock_code,
    stock_name: trade.otc_name,
    side,
    side_name: SIDE_NAMES[side],
    business_price: trade.business_price,
    business_amount: trade.business_amount,
    business_balance: trade.business_balance,
    fee,
    settlement_amount: settlementAmount(side, trade.business_balance, fee),
    ...tradeEffects(trade, side),
    matched_entrust_no: trade.buy_entrust_no || trade.sell_entrust_no || '',
    maker_side: makerSide,
    init_date: trade.init_date,
    business_time: trade.business_time,
  };
}

export function tradeReceiptForAccount(exchange: ExchangeContext, input: Input<'businessNo' | 'fundAccount'>) {
  const fundAccount = resolvedAccount(exchange, input.fundAccount).fund_account;
  const businessNo = trimmed(input.businessNo);
  // This check has to stay ahead of the return lookup, which is given the business number without
  // an account.
  const trade = ownTrade(exchange, fundAccount, businessNo);
  const ledger = settlementEvidence(exchange, fundAccount, businessNo);
  const goodsReturn = returnOfTrade(exchange, businessNo);
  return {
    status: 'COMPLETED',
    matched_at: trade.created_at,
    trade: tradeFromSide(trade, sideOf(trade, fundAccount)),
    after_sales: {
      returned: goodsReturn !== undefined,
      return_no: goodsReturn?.return_no ?? '',
      returned_at: goodsReturn?.created_at ?? '',
    },
    ledger: { ...ledger, fund_flows: flowsOfReference(exchange, fundAccount, businessNo) },
  };
}
