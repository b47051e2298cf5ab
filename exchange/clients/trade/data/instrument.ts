import { asNumber } from '../../shared/numbers.ts';
import { dataOf, own, parseList, post } from '../api.ts';
import { type StockDetail, state } from '../state.ts';
import { fillTradeDefaults } from '../views/trade/form.ts';
import { updateActiveTradePreflight } from '../views/trade/preflight.ts';

// A book is asked for by what its listings do.
const BUYING = 1;
const SELLING = 2;

async function readStockDetail(code: string): Promise<StockDetail> {
  // No view shows the quote, but it is the read that refuses an unknown instrument.
  const [, candles, sellBook, buyBook, trades, { depth }] = await Promise.all([
    post('/310827.htm', { stock_code: code }),
    post('/310825.htm', { stock_code: code, type: 'day' }),
    post('/310979.htm', { stock_code: code, entrust_bs: SELLING }),
    post('/310979.htm', { stock_code: code, entrust_bs: BUYING }),
    post('/619007.htm', own({ otc_code: code, entrust_bs: SELLING, request_num: 100 })),
    post('/api/mobile/market-depth', own({ stock_code: code, levels: 8 })),
  ]);
  return {
    sellBook: dataOf(sellBook),
    buyBook: dataOf(buyBook),
    trades: dataOf(trades),
    closes: parseList<unknown[]>(candles.day_hqKLineData).map(([, close]) => asNumber(close)),
    depth,
  };
}

/** Loads an instrument's books unless they are cached. On the trade view the form is then checked against them. */
export async function loadStockDetail(code: string, force = false): Promise<void> {
  if (!code) return;
  if (force || !state.stockDetails.has(code)) state.stockDetails.set(code, await readStockDetail(code));
  if (code !== state.selectedCode) return;
  fillTradeDefaults();
  if (state.view === 'trade') await updateActiveTradePreflight(false);
}
