/*
 * Answers the legacy market endpoints: instruments, order book, trades, quotes, the trading clock,
 * and the mobile overview and depth. Handlers read loosely named body fields, ask the service and
 * reshape its rows. Two money conventions live side by side: the older lists mostly pass prices on
 * as numbers in minor units, while the mobile replies turn named amounts into yuan text. The
 * member's account also decides which makers are visible in the order book.
 */
import type { InstrumentRow } from '../../db/schema/instruments.ts';
import { compactDate, shiftDate } from '../../domain/dates.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { tradingDay } from '../../trading/calendar.ts';
import { jsonData, success } from './envelope.ts';
import { h5ImageUrl, inYuan, minorMoney } from './formats.ts';
import { type CompatRoutes, type MemberCall, STOCK_CODE } from './member-call.ts';
import { legacyPageWindow } from './paging.ts';

/**
 * Derived from the service's own return type, so a change of shape there shows up here when the
 * types are checked.
 */
type Overview = ReturnType<ExchangeService['mobileMarketOverview']>;
type Schedule = ReturnType<ExchangeService['tradingSchedule']>;

/** As `getUTCDay` numbers them. */
const WEEKEND = [0, 6];
/**
 * The only codes answered with an image; see the last route.
 */
const BANNER_CODES = ['h5_banner', 'js_banner'];
const INSTRUMENT_IMAGES = { list_image: h5ImageUrl('goods_bg.png'), desc_image: h5ImageUrl('info_bg.png') };

function instrumentNames({ stock_code, otc_name }: InstrumentRow) {
  return { stock_code, otc_code: stock_code, stock_name: otc_name, otc_name };
}

const extensionRow = (instrument: InstrumentRow) => ({ ...instrumentNames(instrument), ...INSTRUMENT_IMAGES });

// High, low and market value are the legacy surface's approximations, which its readers expect.
function instrumentRow(instrument: InstrumentRow) {
  const { last_price, last_close_price, open_price, total_amount, total_balance, enabled } = instrument;
  // With open 1000, last 1055 and last close 980, the high is 1055, the low 1000 and the change
  // 75. The same price appears in two units: match_price is 1055 in minor units and last_price is
  // the text 10.55. The flags status and hide_flag are opposites and have to change together.
  return {
    ...instrumentNames(instrument),
    match_price: last_price,
    close_price: last_close_price,
    open_price,
    high_price: Math.max(open_price, last_price),
    low_price: Math.min(open_price, last_price),
    change_price: last_price - last_close_price,
    market_value: last_price * 1000,
    business_amount: total_amount,
    business_balance: total_balance,
    last_price: minorMoney(last_price),
    ...INSTRUMENT_IMAGES,
    status: enabled ? 1 : 0,
    hide_flag: enabled ? 0 : 1,
    publish_type: 1,
    liveness: total_amount,
  };
}

function orderBook({ service, fundAccount, field }: MemberCall) {
  const orders = service.listBook({
    stockCode: field('stock_code'),
    entrustBs: field('entrust_bs'),
    minPrice: field('min_level_price', 'minLevelPrice') ?? '',
    maxPrice: field('max_level_price', 'maxLevelPrice') ?? '',
  });
  return jsonData(
    orders.map((order) => {
      // Anything other than 'N' counts as anonymous, so an order without the flag hides its maker.
      // Members still see their own account on their own orders, which lets them recognise these
      // in the book.
      const makerIsShown = order.anonymous === 'N' || order.fund_account === fundAccount;
      return makerIsShown ? order : { ...order, fund_account: '' };
    }),
  );
}

/**
 * Has two meanings: without otc_code it lists the member's own trades of today, and with one the
 * market's trades in that instrument.
 */
function recentTrades({ service, fundAccount, field }: MemberCall) {
  const stockCode = field('otc_code');
  if (stockCode === undefined) {
    // The day comes from the service's business clock. The engine's local date could be a
    // different day around midnight.
    const today = service.businessNowParts().date;
    return jsonData(service.listTrades({ fundAccount, startDate: today, endDate: today }));
  }
  // Only the limit of the window is used, so the page is fixed at 1. A request_num of 0 becomes 1.
  // One that is not a number yields an empty window, and the default of 100 applies here.
  const { limit = 100 } = legacyPageWindow(1, field('request_num'), { standard: 100, cap: 10_000 });
  return jsonData(service.marketTrades({ stockCode, limit, entrustBs: field('entrust_bs') }));
}

/** Steps over dates, not over hours: a day on which the clock changes has more or fewer than 24 of them. */
function nextTradingDay(service: ExchangeService, { date, control }: Schedule): string {
  // Starts with the day after the given date, so today is never the answer. The loop has no bound
  // of its own; it ends because a weekday without a calendar entry counts as open.
  for (let next = shiftDate(date, 1); ; next = shiftDate(next, 1)) {
    const calendar = tradingDay(service, next);
    // A calendar entry outranks the weekend rule, so it can close a Wednesday or open a Saturday.
    // Without entries and with weekends disallowed, a Friday leads to Monday. JavaScript reads a
    // date-only ISO text as midnight UTC, hence getUTCDay; getDay could give the previous day west
    // of UTC.
    const isOpen = calendar
      ? calendar.is_open
      : control.allow_weekends || !WEEKEND.includes(new Date(next).getUTCDay());
    if (isOpen) return next;
  }
}

function tradingClock({ service }: MemberCall) {
  const today = service.tradingSchedule();
  // The closing minute counts in full: a session end of 15:00 is answered as 15:00:59, while the
  // start gets :00.
  return jsonData([
    {
      current_system_time: `${today.date} ${today.time}`,
      current_trade_day: compactDate(today.date),
      next_trade_day: compactDate(nextTradingDay(service, today)),
      timezone: today.control.timezone,
      start_trade_time: `${today.date} ${today.effectiveSessionStart}:00`,
      end_trade_time: `${today.date} ${today.effectiveSessionEnd}:59`,
    },
  ]);
}

/**
 * Shared by the three rankings, which keeps their rows alike. Only the fields named here are
 * converted, so an amount added to the row stays in minor units until it is listed.
 */
function mobileMarketRow(row: Overview['rankings']['gainers'][number]) {
  return inYuan(
    row,
    'last_price',
    'last_close_price',
    'change_amount',
    'today_trade_balance',
    'active_order_notional',
    'cumulative_trade_balance',
  );
}

function mobileOverview(overview: Overview) {
  const { gainers, losers, most_active } = overview.rankings;
  // The spread has to come first. Placed last, it would put the unconverted totals, rankings and
  // trades back over the converted ones.
  return {
    ...overview,
    totals: inYuan(overview.totals, 'trade_balance', 'active_order_notional'),
    rankings: {
      gainers: gainers.map(mobileMarketRow),
      losers: losers.map(mobileMarketRow),
      most_active: most_active.map(mobileMarketRow),
    },
    recent_trades: overview.recent_trades.map((trade) => inYuan(trade, 'business_price', 'business_balance')),
  };
}

function mobileDepth(depth: ReturnType<ExchangeService['marketDepthAnalytics']>) {
  const levels = (side: typeof depth.books.sells) => side.map((level) => inYuan(level, 'price', 'notional'));
  // The midpoint can fall on a half unit: a bid of 1000 and an ask of 1005 give 1002.5, which is
  // rounded to 1003 and answered as 10.03.
  return {
    ...depth,
    instrument: inYuan(depth.instrument, 'last_price', 'last_close_price', 'lower_limit', 'upper_limit'),
    best: inYuan(depth.best, 'bid_price', 'ask_price', 'spread', 'midpoint'),
    totals: { buy: inYuan(depth.totals.buy, 'notional'), sell: inYuan(depth.totals.sell, 'notional') },
    books: { sells: levels(depth.books.sells), buys: levels(depth.books.buys) },
  };
}

/**
 * The quote, trend and kline routes return the service's answer without the success envelope, so
 * its shape is settled there.
 */
export const marketRoutes = {
  '/310981.htm': ({ service }) => jsonData(service.listInstruments().map(instrumentRow)),
  '/619910.htm': ({ service }) => jsonData(service.listInstruments().map(extensionRow)),
  '/310979.htm': orderBook,
  '/619007.htm': recentTrades,

  '/619904.htm': ({ service, fundAccount, field }) =>
    jsonData(service.listTrades({ fundAccount, startDate: field('start_date'), endDate: field('end_date') })),

  '/619000.htm': ({ service, field }) => jsonData([service.goodDetail(field('otc_code', 'stock_code'))]),
  '/310849.htm': ({ service, field }) => jsonData([service.commission(field('stock_code', 'stockCode', 'stockcode'))]),
  '/310827.htm': ({ service, field }) => service.quote(field('stock_code')),
  '/310824.htm': ({ service, field }) => service.trend(field('stock_code')),
  '/310825.htm': ({ service, field }) => service.kline(field('stock_code'), field('type') ?? 'day'),
  '/310982.htm': tradingClock,

  '/api/mobile/market-overview': ({ service, fundAccount, field }) => {
    const overview = service.mobileMarketOverview({ fundAccount, limit: field('limit', 'page_size') ?? 5 });
    return success({ overview: mobileOverview(overview) });
  },

  '/api/mobile/market-depth': ({ service, fundAccount, field }) => {
    // The default replaces only an absent value; a 0 or an unreadable text goes on to the service.
    const levels = field('levels', 'level') ?? 8;
    const depth = service.marketDepthAnalytics({ fundAccount, stockCode: field(...STOCK_CODE), levels });
    return success({ depth: mobileDepth(depth) });
  },

  '/3001813016.htm': ({ field }) => {
    // An unlisted code is no error: it gets a fixed HTML text, and data is then plain text instead
    // of JSON.
    const code = BANNER_CODES.find((banner) => banner === field('code'));
    if (!code) return success({ data: '<p>本地测试协议与配置内容。</p>' });
    return jsonData([{ code, value: h5ImageUrl('paimaizhuanchang.png') }]);
  },
} satisfies CompatRoutes;
