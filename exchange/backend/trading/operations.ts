/*
 * Gathers the trading functions of many modules into one object and runs none of them. Functions
 * such as getEntrust and tradePreflight take the exchange context as their first argument, while
 * callers of the service pass only the input, so the context has to be bound outside this object.
 */
import { listBook } from './book.ts';
import { configureTradingDay, deleteTradingDay, listTradingCalendar, tradingDay } from './calendar.ts';
import { cancelAllEntrustsForAccount, cancelEntrust } from './cancellation.ts';
import { marketDepthAnalytics } from './depth.ts';
import { delist } from './fills.ts';
import { placeEntrust } from './listing.ts';
import { businessNowParts, configureMarketControl, marketClock, marketControl } from './market-clock.ts';
import { mobileMarketOverview } from './market-overview.ts';
import { getEntrust } from './orders.ts';
import { maxCanBuy, tradePreflight } from './preflight/single-trade.ts';
import { continuousBuyPreflight, continuousSellPreflight } from './preflight/sweep.ts';
import { goodDetail, kline, marketSnapshot, marketTrades, quote, trend } from './quotes.ts';
import { accountTradingSafety } from './safety.ts';
import { continuousDelist } from './sweeps.ts';
import { ensureMarketOpen, tradingSchedule } from './trading-hours.ts';
import { setAccountTradingStatus } from './trading-status.ts';

/**
 * The shorthand keys make each function's own name the name of its operation, so renaming a
 * function here also changes what callers must use.
 */
export const tradingOperations = {
  marketControl,
  configureMarketControl,
  marketClock,
  businessNowParts,
  tradingDay,
  listTradingCalendar,
  configureTradingDay,
  deleteTradingDay,
  tradingSchedule,
  ensureMarketOpen,

  placeEntrust,
  getEntrust,
  listBook,
  delist,
  continuousDelist,
  cancelEntrust,
  cancelAllEntrustsForAccount,
  setAccountTradingStatus,

  tradePreflight,
  continuousBuyPreflight,
  continuousSellPreflight,
  maxCanBuy,
  accountTradingSafety,

  marketDepthAnalytics,
  mobileMarketOverview,
  marketSnapshot,
  marketTrades,
  quote,
  goodDetail,
  trend,
  kline,
};
