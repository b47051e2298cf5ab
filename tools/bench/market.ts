/*
 * Drives the built backend with requests of a member and an administrator, so that benchmarks can
 * grow a store to a wanted size and time work on it. `open` starts a fresh market, and the fill
 * methods then trade until a number of trades or ledger entries is reached. The running count of
 * trades decides which side comes next and when a new listing is due, so it must go along with any
 * copy of the store.
 */
import { join } from 'node:path';
import Database from 'better-sqlite3';
import type { AppPackage } from '#launcher/apps.ts';
import { filesFolderOf } from '#launcher/operations/store.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import type { KeyName } from '#tools/build/settings.ts';
import { time } from './measuring.ts';
import { build, driverOf, packageOf } from './workshop.ts';

export const MEMBER = 'DEMO1001';
const COUNTERPARTY = 'DEMOSELL1';
const INSTRUMENT = 'wuhu1';
const PRICE = '100.00';
const LOT = 250;
const DAY_MS = 24 * 60 * 60 * 1000;

/** The 13 reads that the trading client repeats every ten seconds. */
const CORE_READS: [path: string, fields?: Record<string, string>][] = [
  ['/310981.htm', { current_page: '1', page_size: '100' }],
  ['/310984.htm'],
  ['/619008.htm'],
  ['/api/mobile/portfolio'],
  ['/619005.htm', { current_page_num: '1', request_num: '100' }],
  ['/619007.htm', { request_num: '100' }],
  ['/619820.htm'],
  ['/310963.htm'],
  ['/319220.htm', { pageNo: '1', pageSize: '10' }],
  ['/310982.htm'],
  ['/api/mobile/watchlist'],
  ['/api/mobile/price-alerts', { status: 'ALL', limit: '200' }],
  ['/api/mobile/market-overview', { limit: '5' }],
];

/** The built backend, in which the member buys a lot from one counterparty piece by piece, sells it back, and so on. */
export class Market {
  private constructor(
    readonly app: AppDriver,
    private trades = 0,
    private listing = '',
  ) {}

  static async open(): Promise<Market> {
    const app = driverOf(packageOf({ kind: 'exchange', scripts: ['exchange-backend.js'] }));
    await app.restart();
    return new Market(app);
  }

  /** The same market on a copy of the store, under a front end that has just started at `hash`. */
  async continuedUnder(frontEnd: AppPackage, hash = ''): Promise<Market> {
    // The driver copies the store folder and sets its clock to this market's time. The count and
    // the current listing are kept in this object and not read from the store, so they are handed
    // on below.
    const app = driverOf(frontEnd, this.app);
    await app.restart({ hash });
    return new Market(app, this.trades, this.listing);
  }

  fill(): void {
    // One listing of 250 serves 250 fills of one unit. Trades 0 to 249 buy, 250 to 499 sell, and
    // 500 starts buying again; at 0, 250 and 500 a new listing is made first, because the fill
    // needs its number.
    const buying = Math.floor(this.trades / LOT) % 2 === 0;
    if (this.trades % LOT === 0) this.list(buying ? '2' : '1');
    this.app.clock.jump(50);
    const fields = {
      stock_code: INSTRUMENT,
      entrust_no: this.listing,
      entrust_amount: '1',
      entrust_bs: buying ? '2' : '1',
    };
    // The count goes up before the request is sent, so the first key is `fill-1` and no two fills
    // of a market share one.
    this.asMember('/310971.htm', fields, { 'x-idempotency-key': `fill-${++this.trades}` });
  }

  fillToTrades(trades: number): void {
    while (this.trades < trades) this.fill();
  }

  fillToEntries(entries: number): void {
    const ledger = this.openDatabase();
    const written = ledger.prepare('SELECT max(id) FROM asset_ledger_entries').pluck();
    // On an empty table the maximum is null, which becomes 0, so filling starts. The figure is
    // read again after each fill, and may end above `entries` if a trade writes several.
    while (Number(written.get()) < entries) this.fill();
    ledger.close();
  }

  nextDay(): void {
    this.app.clock.jump(DAY_MS);
  }

  coreReads(): void {
    for (const [path, fields] of CORE_READS) this.asMember(path, fields);
  }

  /** The milliseconds of a ledger audit just after a trade. */
  timeOneAudit(): number {
    // The trade is made before the timer starts, so only the audit request and the parsing of its
    // answer are measured.
    this.fill();
    return time(() => {
      const audit = this.asAdmin('GET', '/api/admin/ledger-audit');
      if (!audit.ok) throw new Error(`The ledger is damaged: ${audit.issues}`);
    });
  }

  /** A connection of its own to the database. */
  openDatabase(): Database.Database {
    return new Database(join(filesFolderOf(this.app.options.storeFolder), 'store/exchange.sqlite'));
  }

  private list(otcProp: string): void {
    const order = { fundAccount: COUNTERPARTY, stockCode: INSTRUMENT, otcProp, amount: LOT, price: PRICE };
    this.listing = this.asAdmin('POST', '/api/admin/entrusts', order).entrust_no;
  }

  private asMember(path: string, fields = {}, headers = {}): void {
    const body = String(new URLSearchParams({ fund_account: MEMBER, ...fields }));
    const answer = this.app.request(path, { method: 'POST', headers, body });
    // A refusal can also come with status 200, so the body is searched for its flag. If refused
    // trades went unnoticed, filling up to a number of entries might never end.
    if (answer.status !== 200 || answer.body.includes('"is_success":"false"'))
      throw new Error(`${path}: ${answer.body}`);
  }

  asAdmin(method: string, path: string, body?: object, key: KeyName = 'IXU_ADMIN_KEY') {
    const answer = this.app.request(path, { method, headers: { 'x-admin-key': build.keys[key] }, body });
    if (answer.status >= 300) throw new Error(`${path}: ${answer.body}`);
    return JSON.parse(answer.body);
  }
}
