import { asNumber } from '../../shared/numbers.ts';
import { messageOf } from '../../shared/toast.ts';
import { dataOf, failedWith, own, parseList, post } from '../api.ts';
import { NO_DETAIL, stockByCode } from '../lookups.ts';
import { type StockDetail, state } from '../state.ts';
import { chooseListing, fillEmptyPrices } from '../views/trade/form.ts';
import { updateActiveTradePreflight } from '../views/trade/preflight.ts';

// A book is asked for by what its listings do.
const BUYING = 1;
const SELLING = 2;

const closesOf = (candles?: string) => parseList<unknown[]>(candles).map(([, close]) => asNumber(close));

/** A suspension closes some of the reads. What these gave before still stands. */
async function readStockDetail(code: string, known = NO_DETAIL): Promise<StockDetail> {
  let suspension: string | undefined;
  const noteSuspension = (error: unknown): undefined => {
    if (!failedWith(error, 'INSTRUMENT_SUSPENDED')) throw error;
    suspension = messageOf(error);
  };
  // No view shows the quote, but it is the read that refuses an unknown instrument.
  const [, candles, sellBook, buyBook, trades, market] = await Promise.all([
    post('/310827.htm', { stock_code: code }).catch(noteSuspension),
    post('/310825.htm', { stock_code: code, type: 'day' }).catch(noteSuspension),
    post('/310979.htm', { stock_code: code, entrust_bs: SELLING }).catch(noteSuspension),
    post('/310979.htm', { stock_code: code, entrust_bs: BUYING }).catch(noteSuspension),
    post('/619007.htm', own({ otc_code: code, entrust_bs: SELLING, request_num: 100 })).catch(noteSuspension),
    post('/api/mobile/market-depth', own({ stock_code: code, levels: 8 })).catch(noteSuspension),
  ]);
  return {
    sellBook: sellBook ? dataOf(sellBook) : known.sellBook,
    buyBook: buyBook ? dataOf(buyBook) : known.buyBook,
    trades: trades ? dataOf(trades) : known.trades,
    closes: candles ? closesOf(candles.day_hqKLineData) : known.closes,
    depth: market ? market.depth : known.depth,
    suspension,
  };
}

/** What was read of an instrument can be shown again, unless it is or was suspended. */
const isReusable = (code: string, known?: StockDetail) =>
  known && known.suspension === undefined && stockByCode(code).status === 1;

/**
 * Loads an instrument's books unless they are cached. On the trade view the form is then checked against them. A price
 * that is empty only because the member is typing another stays so.
 */
export async function loadStockDetail(code: string, { force = false, isTyping = false } = {}): Promise<void> {
  if (!code) return;
  const known = state.stockDetails.get(code);
  if (force || !isReusable(code, known)) state.stockDetails.set(code, await readStockDetail(code, known));
  if (code !== state.selectedCode) return;
  chooseListing();
  if (!isTyping) fillEmptyPrices();
  if (state.view === 'trade') await updateActiveTradePreflight(false);
}
