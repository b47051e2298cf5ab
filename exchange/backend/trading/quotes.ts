/*
 * Answers market data requests for one instrument: its books and trades, a quote, the day's trend
 * and daily candles. The stock code is first resolved to the instrument row, whose own code then
 * goes into the SQL. The trend is built from quote points by UTC day, the candles from trades
 * grouped by their stored trading date. When either finds no rows, a single point made from the
 * instrument's stored prices takes their place, so charts are not left empty.
 */
import { instrument } from '../accounts/instruments.ts';
import { queryAll } from '../db/query.ts';
import type { InstrumentRow, QuotePointRow } from '../db/schema/instruments.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { isoDate } from '../domain/dates.ts';
import { textOf } from '../domain/input.ts';
import { money } from '../domain/money.ts';
import { listBook } from './book.ts';
import { businessNowParts } from './market-clock.ts';
import { SELECT_TRADES } from './queries.ts';
import { type NamedTrade, publicTrade, sideLabels } from './views.ts';

/** Beside the legacy envelope's two fields, three JSON texts whose names begin with the requested type. */
type KlineView = typeof LEGACY_SUCCESS &
  Readonly<Record<`${string}_${'date' | 'businessAmount' | 'hqKLineData'}`, string>>;

/**
 * Matches the columns that the query selects. The row id serves only to order points with the same
 * time.
 */
type QuotePoint = Omit<QuotePointRow, 'id' | 'stock_code'>;

/**
 * One trading day. Prices stay numbers here and become money text only in the final answer.
 */
interface Candle {
  date: string;
  open: number;
  close: number;
  low: number;
  high: number;
  amount: number;
}

/**
 * Both values are strings, and the constant's literal types flow into the candle view's type.
 */
const LEGACY_SUCCESS = { is_success: 'true', error_no: '0' } as const;

/** The last price against the last close; 0 without a close. */
export function changePercent({ last_price: last, last_close_price: close }: InstrumentRow): number {
  // A last price of 10300 against a close of 10000 gives 3; a fall gives a negative number. The
  // zero test avoids dividing by zero.
  return close ? ((last - close) / close) * 100 : 0;
}

/** Unlike the paged lists, this one takes a limit of 0 at its word and raises it to 1. */
function readTradeLimit(value: unknown): number {
  // Null is turned into NaN first because Number(null) is 0, which would end up as a limit of 1
  // instead of the default.
  const limit = Number(value ?? Number.NaN);
  // Text that is no number gives 100, 0 gives 1, 2.7 gives 2 and 50000 gives 10000.
  return Number.isNaN(limit) ? 100 : Math.trunc(Math.min(Math.max(limit, 1), 10_000));
}

/** An instrument's latest trades. Every row is labelled with the side that was asked for. */
export function marketTrades(exchange: ExchangeContext, input: Input<'stockCode' | 'limit' | 'entrustBs'>) {
  // Trades with the same time are ordered by rowid, newest first, so the limit cuts at a stable
  // place.
  const trades = queryAll<NamedTrade>(
    exchange.db,
    `${SELECT_TRADES} WHERE t.stock_code = ? ORDER BY t.created_at DESC, t.rowid DESC LIMIT ?`,
    instrument(exchange, input.stockCode).stock_code,
    readTradeLimit(input.limit),
  );
  // Only '1' selects the sell labels. The snapshot passes no side and so gets the buy labels.
  const labels = sideLabels(textOf(input.entrustBs) === '1' ? 'SELL' : 'BUY');
  return trades.map((trade) => ({ ...publicTrade(trade), otc_name: trade.otc_name, ...labels }));
}

/** Oldest first; all of them, or those whose time begins with the given date. */
function quotePoints({ db }: ExchangeContext, stockCode: string, utcDate = ''): QuotePoint[] {
  // The LIKE pattern confines the rows to the day. A time that begins with the date never sorts
  // below it, so the lower bound drops no match.
  const sql = `
    SELECT price, amount, balance, occurred_at FROM quote_points
    WHERE stock_code = ? AND occurred_at >= ? AND occurred_at LIKE ?
    ORDER BY occurred_at, id`;
  return queryAll(db, sql, stockCode, utcDate, `${utcDate}%`);
}

export function marketSnapshot(exchange: ExchangeContext, stockCode: unknown) {
  const goods = instrument(exchange, stockCode);
  // The sell book is requested with BUY and the buy book with SELL. Making the words agree would
  // swap the two lists.
  return {
    instrument: goods,
    sellBook: listBook(exchange, { stockCode, entrustBs: 'BUY' }),
    buyBook: listBook(exchange, { stockCode, entrustBs: 'SELL' }),
    trades: marketTrades(exchange, { stockCode }),
    quotePoints: quotePoints(exchange, goods.stock_code),
  };
}

export function quote(exchange: ExchangeContext, stockCode: unknown) {
  const goods = instrument(exchange, stockCode);
  // The last price appears twice: as money text, and as the stored number under match_price.
  return {
    ...LEGACY_SUCCESS,
    stock_code: goods.stock_code,
    otc_code: goods.stock_code,
    otc_name: goods.otc_name,
    last_price: money(goods.last_price),
    match_price: goods.last_price,
    last_close_price: money(goods.last_close_price),
    open_price: money(goods.open_price),
    change: changePercent(goods).toFixed(2),
    total_amount: goods.total_amount,
    total_balance: money(goods.total_balance),
  };
}

export function goodDetail(exchange: ExchangeContext, stockCode: unknown) {
  const goods = instrument(exchange, stockCode);
  // Code and name are each given under two keys, and the percentage as text rather than a number.
  return {
    otc_code: goods.stock_code,
    stock_code: goods.stock_code,
    otc_name: goods.otc_name,
    stock_name: goods.otc_name,
    match_price: goods.last_price,
    last_price: money(goods.last_price),
    otc_percent: String(goods.otc_percent),
  };
}

/** The day's fills. The day and its times are UTC, not the market's: the legacy chart expects that. */
export function trend(exchange: ExchangeContext, stockCode: unknown) {
  const goods = instrument(exchange, stockCode);
  const fills = quotePoints(exchange, goods.stock_code, isoDate());
  // Positions 11 to 15 of an ISO time are its hours and minutes. Without fills today, one point at
  // the current market time shows the last price with amount 0.
  const points = fills.length
    ? fills.map(({ occurred_at, price, amount }) => ({ time: occurred_at.slice(11, 16), price, amount }))
    : [{ time: businessNowParts(exchange).time.slice(0, 4), price: goods.last_price, amount: 0 }];
  // Each point has a single price, so four fields share this list. Entries match the times and
  // amounts by position.
  const prices = points.map((point) => money(point.price)).join(',');
  return {
    ...LEGACY_SUCCESS,
    times: points.map((point) => point.time).join(','),
    holPrice: prices,
    engPrice: prices,
    lowestPrice: prices,
    highestPrice: prices,
    minuteBusinessAmount: points.map((point) => point.amount).join(','),
  };
}

function dailyCandles(exchange: ExchangeContext, goods: InstrumentRow): Candle[] {
  // Finds the price at a day's first or last moment. Several trades can share that time, so rowid
  // decides: the lowest for the open, the highest for the close. Both arguments go straight into
  // the SQL and must remain fixed words from this function.
  const priceAt = (moment: string, direction: string) => `(
    SELECT t.business_price FROM trades t
    WHERE t.stock_code = day.stock_code AND t.created_at = day.${moment} AND t.init_date = day.date
    ORDER BY t.rowid ${direction} LIMIT 1)`;
  // Days without trades produce no row, so the dates may have gaps.
  const sql = `
    SELECT date, low, high, amount, ${priceAt('first_at', 'ASC')} AS open, ${priceAt('last_at', 'DESC')} AS close
    FROM (
      SELECT stock_code, init_date AS date, MIN(business_price) AS low, MAX(business_price) AS high,
        SUM(business_amount) AS amount, MIN(created_at) AS first_at, MAX(created_at) AS last_at
      FROM trades WHERE stock_code = ? GROUP BY init_date
    ) day
    ORDER BY date`;
  const candles = queryAll<Candle>(exchange.db, sql, goods.stock_code);
  if (candles.length) return candles;
  const { last_price: last, open_price: open } = goods;
  return [{ date: businessNowParts(exchange).date, open, close: last, low: last, high: last, amount: 0 }];
}

/** The candles are daily whatever the type, which only names the fields. */
export function kline(exchange: ExchangeContext, stockCode: unknown, type: unknown = 'day'): KlineView {
  const candles = dailyCandles(exchange, instrument(exchange, stockCode));
  const prefix = textOf(type);
  // The order is open, close, low, high, not the common open, high, low, close. Readers of the
  // array depend on position.
  const prices = candles.map(({ open, close, low, high }) => [open, close, low, high].map(money));
  return {
    ...LEGACY_SUCCESS,
    [`${prefix}_date`]: JSON.stringify(candles.map((candle) => candle.date)),
    [`${prefix}_businessAmount`]: JSON.stringify(candles.map((candle) => [candle.date, candle.amount])),
    [`${prefix}_hqKLineData`]: JSON.stringify(prices),
  };
}
