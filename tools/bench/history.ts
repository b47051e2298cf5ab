/*
 * Measures the exchange's front ends on a long trade history: loads, maintenance, searches, starts
 * and engine memory. `historyOf` keeps one filled market for each length, and the rows continue
 * from it under the front end they need. They then send events through `timeEvent`, whose callers
 * check that the app really reached the expected state, so that a failed load or search does not
 * pass for a fast one. Rows run inside `attempted`, which receives their title and passes it on as
 * `what`.
 */
import type { AppName } from '#launcher/apps.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import type { EventData } from '#runtime/protocol.ts';
import { timeToFirstTree } from './front-ends.ts';
import { Market } from './market.ts';
import { attempted, compared, type Finding, mebibytes, medians, milliseconds, time } from './measuring.ts';
import { EXCHANGE_TOURS } from './tours.ts';
import { frontEndOf, STRINGIFY } from './workshop.ts';

const TRADES = 3000;
const MANY_TRADES = 10_000;
const LOAD_ROUNDS = 3;
const PASS_ROUNDS = 9;
const KEYSTROKE_ROUNDS = 7;
const VISITS = 3;
const TICK_MS = 120;
const MINUTE_MS = 60_000;
const TOUR_MEMORY_LIMIT = 192 * 2 ** 20;
const SEARCH_FIELD = '[data-record-search]';

const histories = new Map<number, Market>();

/** Made once for each length; every row works on a copy. */
async function historyOf(trades: number): Promise<Market> {
  const market = histories.get(trades) ?? (await Market.open());
  histories.set(trades, market);
  market.fillToTrades(trades);
  return market;
}

const openConsole = async (trades: number) => (await historyOf(trades)).continuedUnder(frontEndOf('admin'));

/** The milliseconds from an event to the tick after it, without the driver's search for the element. */
async function timeEvent(app: AppDriver, target: string, type: string, data?: EventData): Promise<number> {
  const { id } = app.node(target);
  const start = performance.now();
  app.session.call('__event', id, type, data);
  // Moves the app's clock on by a tick, so work that the event put off is included; the time
  // returned is real time.
  await app.advance(TICK_MS);
  return performance.now() - start;
}

/** The console catches a failed load, out of memory included, and only tells of it in its toast. */
async function timeLoad(app: AppDriver, button: string): Promise<number> {
  const elapsed = await timeEvent(app, button, 'click');
  const toast = 'toast' in app.tree ? app.tree.toast : '';
  // A tree without a toast leaves an empty text, which also counts as a failed load.
  if (toast !== '数据已刷新') throw new Error(`The load did not finish: ${toast}`);
  return elapsed;
}

/**
 * Signing in loads the console's data, so it has to end with the same toast as a reload.
 */
const signIn = (app: AppDriver) => timeLoad(app, '[data-demo-key="SUPER_ADMIN"]');

const openView = (app: AppDriver, view: string | null) => timeEvent(app, `.nav-item[data-view="${view}"]`, 'click');

function reloadAfterTrade(market: Market): Promise<number> {
  // The new trade gives the reload something to fetch, and is made before the timing starts.
  market.fill();
  return timeLoad(market.app, '#refresh-button');
}

/** The longest piece of work in a minute after a trade: the one maintenance pass. */
function timePass(market: Market): number {
  market.fill();
  const { clock } = market.app;
  // Runs the due timers one at a time up to this limit, so that the longest stands out from the
  // small ones around it.
  const limit = clock.now() + MINUTE_MS;
  const pieces: number[] = [];
  for (let isDue = true; isDue; ) {
    pieces.push(
      time(() => {
        // `time` returns the duration, so the answer whether more is due has to leave through this
        // variable. The last call, which finds nothing, is timed too, and so the list is never
        // empty.
        isDue = clock.runNext(limit);
      }),
    );
  }
  return Math.max(...pieces);
}

/**
 * The limit takes the place of the second measurement, so a ratio of at most 1 means that the
 * memory stays within it.
 */
const memoryFinding = (what: string, app: AppDriver) =>
  compared(what, [app.session.memorySize(), TOUR_MEMORY_LIMIT], 1, mebibytes);

export async function* consoleFindings(): AsyncGenerator<Finding> {
  yield attempted("3,000 trades: maintenance pass after one more, against SQLite's quick_check alone", async (what) => {
    const market = await openConsole(TRADES);
    const database = market.openDatabase();
    const check = () => database.pragma('quick_check');
    // The check runs right after the pass, on a database that already has the added trade.
    const times = await medians(PASS_ROUNDS, async () => [timePass(market), time(check)]);
    database.close();
    return compared(what, times, 4);
  });

  yield attempted('console sign-in, 3,000 trades against demo data', async (what) => {
    // Opens another console for each measurement, so a sign-in never profits from an earlier one.
    const timeSignIn = async (trades: number) => signIn((await openConsole(trades)).app);
    return compared(what, await medians(LOAD_ROUNDS, async () => [await timeSignIn(TRADES), await timeSignIn(0)]), 3.5);
  });

  yield attempted('console reload after one more trade, 3,000 trades against demo data', async (what) => {
    const [long, demo] = [await openConsole(TRADES), await openConsole(0)];
    // A reload needs a signed-in console, and signing in must not count towards the reload's time.
    for (const { app } of [long, demo]) await signIn(app);
    const times = await medians(LOAD_ROUNDS, async () => [await reloadAfterTrade(long), await reloadAfterTrade(demo)]);
    return compared(what, times, 5);
  });

  yield attempted(
    "3,000 trades: engine memory after three tours of all the console's views, with reloads, against its limit",
    async (what) => {
      const market = await openConsole(TRADES);
      const { app } = market;
      await signIn(app);
      // Taken from the navigation itself, so a view added there joins the tour without a change
      // here.
      const views = app.all('.nav-item[data-view]').map((button) => button.getAttribute('data-view'));
      for (let tour = 0; tour < VISITS; tour++) {
        for (const view of views) {
          await openView(app, view);
          // One reload in each tour, three in all, each after a new trade.
          if (view === 'trades') await reloadAfterTrade(market);
        }
      }
      return memoryFinding(what, app);
    },
  );
}

export async function* memberFindings(): AsyncGenerator<Finding> {
  yield attempted(
    "3,000 trades: engine memory after three visits to the member's trades and records, against its limit",
    async (what) => {
      const { app } = await (await historyOf(TRADES)).continuedUnder(frontEndOf('trade'));
      // The order is a path through the app: the last button leads home, from where the next visit
      // starts.
      const buttons = ['[data-asset-tab="TRADES"]', '[data-service="RECORDS"]', '[data-refresh]', '[data-nav="home"]'];
      for (let visit = 0; visit < VISITS; visit++) {
        for (const button of buttons) await timeEvent(app, button, 'click');
      }
      return memoryFinding(what, app);
    },
  );
}

async function openRecords(): Promise<AppDriver> {
  const { app } = await (await historyOf(TRADES)).continuedUnder(frontEndOf('trade', STRINGIFY), '#/records');
  return app;
}

const rowCount = (app: AppDriver) => app.all('.timeline-record').length;

async function timeKeystroke(app: AppDriver, value: string, expectedRows: number): Promise<number> {
  const elapsed = await timeEvent(app, SEARCH_FIELD, 'input', { value });
  // Checked after the time is taken. A wrong number of rows means that the search did not do the
  // work being measured.
  if (rowCount(app) !== expectedRows) throw new Error(`"${value}" shows ${rowCount(app)} rows, not ${expectedRows}`);
  return elapsed;
}

export async function* searchFindings(): AsyncGenerator<Finding> {
  yield attempted(
    '3,000 trades: a keystroke in the records search that keeps its rows, against JSON.stringify of the tree',
    async (what) => {
      const app = await openRecords();
      await app.type(SEARCH_FIELD, 'wuhu');
      // Done once before the rounds, so that only `__start` is timed.
      app.session.call('__page', '');
      const rows = rowCount(app);
      let round = 0;
      const times = await medians(KEYSTROKE_ROUNDS, async () => [
        await timeKeystroke(app, round++ % 2 === 0 ? 'wuhu1' : 'wuhu', rows),
        time(() => app.session.call('__start')),
      ]);
      return compared(what, times, 3);
    },
  );

  yield attempted(
    '3,000 trades: a keystroke that narrows the records to one row; the one that widens again',
    async (what) => {
      const app = await openRecords();
      const rows = rowCount(app);
      const tradeNo = app.node('[data-trade-receipt]').attrs['data-trade-receipt'] ?? '';
      const times = await medians(KEYSTROKE_ROUNDS, async () => [
        await timeKeystroke(app, tradeNo, 1),
        await timeKeystroke(app, '', rows),
      ]);
      return { what, measured: times.map(milliseconds).join('; ') };
    },
  );
}

export async function* historyStartFindings(): AsyncGenerator<Finding> {
  for (const name of Object.keys(EXCHANGE_TOURS) as AppName[]) {
    yield attempted(`3,000 trades: ${name}: start to first tree`, async (what) => {
      const { app } = await historyOf(TRADES);
      // Passes the market's app only as the earlier one, whose store the timed starts copy.
      return { what, measured: milliseconds(await timeToFirstTree(name, app)) };
    });
  }
}

export async function* longHistoryFindings(): AsyncGenerator<Finding> {
  yield attempted(
    '10,000 trades: console sign-in; a reload on the dashboard; engine memory, of 256 MiB',
    async (what) => {
      const market = await openConsole(MANY_TRADES);
      // The sign-in has to come first, as the reload button belongs to the signed-in console.
      // Memory is read after both loads.
      const times = [await signIn(market.app), await reloadAfterTrade(market)];
      return { what, measured: [...times.map(milliseconds), mebibytes(market.app.session.memorySize())].join('; ') };
    },
  );
}
