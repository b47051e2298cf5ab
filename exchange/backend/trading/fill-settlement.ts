/*
 * Settles one fill by moving cash and goods between buyer and seller and then advancing the
 * listing. Which side listed decides where the means come from: the maker pays or delivers from
 * what is frozen, the taker from what is available. Accounts and positions are read afresh in each
 * step, while the listing is the row from before the fill. A check can refuse after earlier steps
 * have written, so the caller must be able to roll back.
 */
import { account, moveCash } from '../accounts/accounts.ts';
import { ensurePosition } from '../accounts/positions.ts';
import { updateRows } from '../db/query.ts';
import type { PositionRow } from '../db/schema/instruments.ts';
import type { EntrustRow, TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { checkedMultiply } from '../domain/money.ts';
import { drawOnReserve, ENTRUST_STATUS, releaseResidualBuyReserve, updateEntrust } from './orders.ts';
import { averagePrice } from './pricing.ts';
import { feeOn } from './views.ts';

/** A trade gets its number only once it has settled. */
export type TradeDraft = Omit<TradeRow, 'business_no'>;

function updatePosition({ db }: ExchangeContext, position: PositionRow, changes: Partial<PositionRow>): void {
  const { fund_account, stock_code } = position;
  updateRows<PositionRow>(db, 'positions', changes, { fund_account, stock_code });
}

function chargeBuyer(exchange: ExchangeContext, trade: TradeDraft, listing: EntrustRow): void {
  const cost = trade.business_balance + trade.buyer_fee;
  const buyer = account(exchange, trade.buyer_account);
  // The buyer is the taker here and has nothing reserved, so the full cost must be available.
  if (listing.side === 'SELL') {
    invariant(buyer.cash_available >= cost, 'INSUFFICIENT_FUNDS', '可用资金不足');
    moveCash(exchange, buyer.fund_account, { available: -cost });
    return;
  }
  // The buyer is the maker: the cost is split between the listing's reserve and the available
  // cash.
  const { fromReserve, fromAvailable, covered } = drawOnReserve(buyer, listing, cost);
  invariant(covered, 'INSUFFICIENT_FUNDS', '举牌方冻结资金不足');
  moveCash(exchange, buyer.fund_account, { available: -fromAvailable, frozen: -fromReserve });
  // The listing's reserve falls by the same amount as the account's frozen cash, which keeps the
  // two in step.
  updateEntrust(exchange, listing.entrust_no, { reserved_cash: listing.reserved_cash - fromReserve });
}

function takeSellersGoods(exchange: ExchangeContext, trade: TradeDraft, listing: EntrustRow): void {
  const quantity = trade.business_amount;
  const position = ensurePosition(exchange, trade.seller_account, trade.stock_code);
  // The holding shrinks on either side of the listing; only the source, frozen or available,
  // differs below.
  const sold = {
    current_amount: position.current_amount - quantity,
    today_sell_amount: position.today_sell_amount + quantity,
  };
  if (listing.side === 'SELL') {
    invariant(position.frozen_amount >= quantity, 'FROZEN_POSITION_MISMATCH', '委拍方冻结持仓不足');
    updatePosition(exchange, position, { ...sold, frozen_amount: position.frozen_amount - quantity });
  } else {
    invariant(position.enable_amount >= quantity, 'INSUFFICIENT_POSITION', '可用持仓不足');
    updatePosition(exchange, position, { ...sold, enable_amount: position.enable_amount - quantity });
  }
}

function paySeller(exchange: ExchangeContext, trade: TradeDraft): void {
  // Proceeds of 60 with a fee of 100 make -40: the seller must have 40 available, and the same
  // `moveCash` then takes it.
  const net = trade.business_balance - trade.seller_fee;
  // On a tiny fill the minimum fee is more than the proceeds.
  const canPayFee = net >= 0 || account(exchange, trade.seller_account).cash_available >= -net;
  invariant(canPayFee, 'INSUFFICIENT_FEE', '卖方可用资金不足以支付手续费');
  moveCash(exchange, trade.seller_account, { available: net });
}

function deliverGoods(exchange: ExchangeContext, trade: TradeDraft): void {
  const quantity = trade.business_amount;
  const position = ensurePosition(exchange, trade.buyer_account, trade.stock_code);
  // The new cost is an average weighted by quantity, without the fee: 100 held at 8,000 plus 100
  // bought for 1,000,000 give 1,800,000 / 200 = 9,000. The sum is made in BigInt, since it may
  // exceed what a number holds exactly.
  const priorCost = checkedMultiply(position.cost_price, position.current_amount, '持仓成本');
  const held = position.current_amount + quantity;
  updatePosition(exchange, position, {
    current_amount: held,
    enable_amount: position.enable_amount + quantity,
    today_buy_amount: position.today_buy_amount + quantity,
    cost_price: averagePrice(BigInt(priorCost) + BigInt(trade.business_balance), held),
  });
}

function advanceListing(exchange: ExchangeContext, trade: TradeDraft, listing: EntrustRow): void {
  const remainder = listing.remaining_amount - trade.business_amount;
  // A fill of 40 on a remainder of 100 leaves 60 and a partly filled listing. The fee added is the
  // one of the listing's own side.
  updateEntrust(exchange, listing.entrust_no, {
    remaining_amount: remainder,
    business_amount: listing.business_amount + trade.business_amount,
    entrust_status: remainder === 0 ? ENTRUST_STATUS.filled : ENTRUST_STATUS.partlyFilled,
    charged_fee: listing.charged_fee + feeOn(trade, listing.side),
    updated_at: trade.created_at,
  });
  // Only the last fill frees what is left of a buy reserve; until then it has to cover the
  // remainder.
  if (remainder === 0 && listing.side === 'BUY') {
    releaseResidualBuyReserve(exchange, listing.entrust_no, listing.fund_account);
  }
}

/** Moves the cash and goods of one fill. The fees leave both accounts and are credited to none. */
export function settleFill(exchange: ExchangeContext, trade: TradeDraft, listing: EntrustRow): void {
  // The buyer is charged before the listing advances, because the residue released on the last
  // fill is what remains after this cost is drawn.
  chargeBuyer(exchange, trade, listing);
  takeSellersGoods(exchange, trade, listing);
  paySeller(exchange, trade);
  deliverGoods(exchange, trade);
  advanceListing(exchange, trade, listing);
}
