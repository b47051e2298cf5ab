/*
 * Fills the shared state with the data that the screens draw from, and can read the watchlist and
 * price alerts again on their own. The loaders await their whole batch of parallel requests before
 * the first assignment, so one rejected read leaves the earlier state as it was. The account must
 * already be in the state, because the posting functions throw without it. A route that may be
 * missing is read as null, which the assignments then turn into an empty value or a fallback.
 */
import { keepLatest } from '../../../shared/keep-latest.ts';
import { asNumber } from '../../shared/numbers.ts';
import type { Trade } from '../answers.ts';
import { dataOf, own, parseList, post, postOptional } from '../api.ts';
import { stockByCode } from '../lookups.ts';
import { state } from '../state.ts';

/**
 * Shared by both loaders, so that a refresh asks for the same range of alerts as the first load.
 */
const ALL_ALERTS = { status: 'ALL', limit: 200 };

/** The same answer gives the very same list, so that its cards need not be made again. */
const tradesIn = keepLatest(parseList<Trade>);

/** Reads what every screen stands on. Nothing changes unless every read succeeds. */
export async function loadCore(): Promise<void> {
  // Names and requests are matched by position, so a read that is added or moved must change place
  // in both lists. The optional reads at the end land in `extras`.
  const [stocks, funds, positions, portfolio, orders, trades, profile, unread, activities, clock, ...extras] =
    await Promise.all([
      post('/310981.htm', { current_page: 1, page_size: 100 }),
      post('/310984.htm', own()),
      post('/619008.htm', own()),
      postOptional('/api/mobile/portfolio', own()),
      post('/619005.htm', own({ current_page_num: 1, request_num: 100 })),
      post('/619007.htm', own({ request_num: 100 })),
      post('/619820.htm', own()),
      post('/310963.htm', own()),
      post('/319220.htm', { pageNo: 1, pageSize: 10 }),
      post('/310982.htm'),
      postOptional('/api/mobile/watchlist', own()),
      postOptional('/api/mobile/price-alerts', own(ALL_ALERTS)),
      postOptional('/api/mobile/market-overview', own({ limit: 5 })),
    ]);
  const [watchlist, alerts, overview] = extras;

  state.stocks = dataOf(stocks);
  // When `data` holds no row, the answer itself is kept, so fields at its top level can still be
  // read.
  state.funds = dataOf(funds)[0] ?? funds;
  state.portfolio = portfolio;
  // An empty list from the portfolio still wins; the plain positions are used only when the
  // portfolio or its list is absent.
  state.positions = portfolio?.positions ?? dataOf(positions);
  state.orders = dataOf(orders);
  state.trades = tradesIn(trades.data);
  state.profile = profile;
  state.unread = asNumber(unread.unread_count ?? unread.count);
  state.activities = dataOf(activities);
  state.schedule = dataOf(clock)[0] ?? {};
  state.watchlist = watchlist?.items ?? [];
  state.priceAlerts = alerts?.alerts ?? [];
  state.marketOverview = overview?.overview ?? {};
  state.selectedCode = stockByCode().stock_code;
}

export async function refreshPreferenceData(): Promise<void> {
  // Plain `post` here: a missing route rejects, and neither list changes.
  const [{ items }, { alerts }] = await Promise.all([
    post('/api/mobile/watchlist', own()),
    post('/api/mobile/price-alerts', own(ALL_ALERTS)),
  ]);
  state.watchlist = items;
  state.priceAlerts = alerts;
}
