/*
 * Measures how quickly long lists appear, and whether building them blocks the engine for long at
 * a stretch. `busyMarket` makes one market with enough trades, accounts and messages, and each
 * round opens a list in an app continued from it. `open` splits that into turns, from which both
 * findings of a list are computed. The second finding reads arrays that the first one fills, so it
 * must come after it.
 */
import type { AppName } from '#launcher/apps.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { Market, MEMBER } from './market.ts';
import { attempted, compared, type Finding, median, time } from './measuring.ts';
import { frontEndOf, STRINGIFY } from './workshop.ts';

const ROWS = 300;
const ROUNDS = 5;
const TICK_MS = 120;

interface List {
  name: string;
  frontEnd: AppName;
  /**
   * Where the app starts; the console's lists leave it out and are reached after signing in.
   */
  hash?: string;
  opener: string;
  rows: string;
}

const inConsole = (view: string, table: string): List => ({
  name: `the console's ${view}`,
  frontEnd: 'admin',
  opener: `.nav-item[data-view="${view}"]`,
  rows: `#${table} > tr`,
});

const LISTS: List[] = [
  {
    name: "the member's records",
    frontEnd: 'trade',
    hash: '#/asset',
    opener: '[data-service="RECORDS"]',
    rows: '.timeline-record',
  },
  inConsole('trades', 'trade-table'),
  inConsole('accounts', 'account-table'),
  inConsole('messages', 'message-table'),
];

async function busyMarket(): Promise<Market> {
  const market = await Market.open();
  market.fillToTrades(ROWS);
  for (let number = 0; number < ROWS; number++) {
    const account = { fundAccount: `BENCH${number}`, balance: '100.00' };
    // An account takes three calls: the operator's key files the request, and the reviewer's key
    // approves and then executes it under the returned number.
    const { request_no } = market.asAdmin('POST', '/api/admin/accounts', account, 'IXU_OPERATOR_KEY');
    for (const step of ['approve', 'execute'])
      market.asAdmin('POST', `/api/admin/approvals/${request_no}/${step}`, {}, 'IXU_REVIEWER_KEY');
    market.asAdmin('POST', '/api/admin/messages', {
      fundAccount: MEMBER,
      subject: `通知 ${number}`,
      text: '今日开市。',
    });
  }
  return market;
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);

/** Opens a list, and times each turn that the engine takes until it is whole. */
async function open(app: AppDriver, { opener, rows }: List) {
  const { id } = app.node(opener);
  const limit = app.clock.now() + TICK_MS;
  const turns: number[] = [];
  let firstRows = Number.NaN;
  // With turns of 4, 10 and 3 ms and rows appearing after the second, `firstRows` is 14, the
  // longest turn 10 and the whole 17. The search for rows happens outside the timing and ends once
  // they are found.
  const run = (turn: () => unknown) => {
    turns.push(time(turn));
    if (Number.isNaN(firstRows) && app.has(rows)) firstRows = sum(turns);
  };
  run(() => app.session.call('__event', id, 'click'));
  let isWaiting = true;
  const runNext = () => {
    isWaiting = app.clock.runNext(limit);
  };
  // Stops after a call that finds nothing more due within the tick.
  while (isWaiting) run(runNext);
  return { turns, firstRows };
}

export async function* listFindings(): AsyncGenerator<Finding> {
  const market = await busyMarket();
  for (const list of LISTS) {
    const firstRows: number[] = [];
    const stringify: number[] = [];
    const longest: number[] = [];
    const whole: number[] = [];
    yield attempted(
      `${ROWS} rows: ${list.name}: first tree with rows, against JSON.stringify of the whole`,
      async (what) => {
        for (let round = 0; round < ROUNDS; round++) {
          const { app } = await market.continuedUnder(frontEndOf(list.frontEnd, STRINGIFY), list.hash);
          if (list.frontEnd === 'admin') await app.click('[data-demo-key="SUPER_ADMIN"]');
          const opened = await open(app, list);
          // A list that is still incomplete would look fast, so it fails the finding instead.
          if (app.all(list.rows).length < ROWS) throw new Error(`Only ${app.all(list.rows).length} rows`);
          firstRows.push(opened.firstRows);
          longest.push(Math.max(...opened.turns));
          whole.push(sum(opened.turns));
          app.session.call('__page', '');
          stringify.push(time(() => app.session.call('__start')));
        }
        return compared(what, [median(firstRows), median(stringify)], 8);
      },
    );
    // No single turn may take more than 40% of the whole, so a list built in one go fails.
    yield compared(
      `${ROWS} rows: ${list.name}: longest piece of work, against the whole`,
      [median(longest), median(whole)],
      0.4,
    );
  }
}
