/*
 * Selects the listings of one instrument that a taker could trade against and renders them as an
 * order book. `takeableListings` holds the selection and the order and returns full orders;
 * `listBook` turns raw input into its query and maps the result to display rows. Prices are
 * compared in minor units and formatted only at the end.
 */
import { instrument } from '../accounts/instruments.ts';
import { Filter } from '../db/filter.ts';
import { queryList } from '../db/query.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { isBlank, trimmed } from '../domain/input.ts';
import { money, toMinorUnits } from '../domain/money.ts';
import { actionSide, oppositeSide, type Side } from '../domain/sides.ts';
import { IS_ACTIVE, SELECT_ENTRUSTS } from './queries.ts';
import type { Entrust } from './views.ts';

type BookInput = Input<'stockCode' | 'entrustBs' | 'minPrice' | 'maxPrice' | 'excludeFundAccount'>;
type BookRow = ReturnType<typeof bookRow>;

interface PriceRange {
  minPrice?: number | undefined;
  maxPrice?: number | undefined;
}

interface BookQuery extends PriceRange {
  /** As the instrument stores it. */
  stockCode: string;
  /**
   * The side of the one who takes, not of the listings: a BUY taker is shown SELL listings.
   */
  takerSide: Side;
  excludeAccount?: string;
}

export function readPriceRange({ minPrice, maxPrice }: Input<'minPrice' | 'maxPrice'>): PriceRange {
  // A blank limit becomes `undefined`, meaning no bound, and not a price of 0.
  return {
    minPrice: isBlank(minPrice) ? undefined : toMinorUnits(minPrice, 'min_level_price'),
    maxPrice: isBlank(maxPrice) ? undefined : toMinorUnits(maxPrice, 'max_level_price'),
  };
}

/** The listings that a taker can take, in the order of a sweep: the best price first, then the oldest. */
export function takeableListings({ db }: ExchangeContext, query: BookQuery): Entrust[] {
  const { stockCode, takerSide, excludeAccount, minPrice, maxPrice } = query;
  // The limits are compared with `undefined`, so that a bound of 0 would still apply. A buyer
  // wants the lowest price first and a seller the highest; `entrust_no` gives listings of the same
  // price and instant a fixed order.
  return queryList(db, {
    select: SELECT_ENTRUSTS,
    filter: new Filter()
      .where('e.stock_code = ? AND e.side = ?', stockCode, oppositeSide(takerSide))
      .where(IS_ACTIVE)
      .when(excludeAccount, 'e.fund_account <> ?', excludeAccount)
      .when(minPrice !== undefined, 'e.price >= ?', minPrice)
      .when(maxPrice !== undefined, 'e.price <= ?', maxPrice),
    orderBy: `e.price ${takerSide === 'BUY' ? 'ASC' : 'DESC'}, e.created_at, e.entrust_no`,
  });
}

/** Names the maker even when the listing is anonymous: the member routes blank it. */
function bookRow(order: Entrust) {
  // Both amounts are what is left to trade, not the quantity first listed.
  return {
    entrust_no: order.entrust_no,
    stock_code: order.stock_code,
    otc_code: order.stock_code,
    otc_name: order.otc_name,
    level_price: money(order.price),
    entrust_price: money(order.price),
    amount: order.remaining_amount,
    entrust_amount: order.remaining_amount,
    fund_account: order.fund_account,
    side: order.side,
    anonymous: order.anonymous,
  };
}

export function listBook(exchange: ExchangeContext, input: BookInput): BookRow[] {
  // The query matches the code exactly, so it has to be the one from the instrument's own row.
  return takeableListings(exchange, {
    stockCode: instrument(exchange, input.stockCode).stock_code,
    takerSide: actionSide(input.entrustBs),
    excludeAccount: trimmed(input.excludeFundAccount),
    ...readPriceRange(input),
  }).map(bookRow);
}
