/*
 * Runs the built backend without a front end and checks its answers, its stored rows and its
 * messages to the host. Most requests go through post, which sends a form and parses the JSON
 * answer. The tests of broken starts and resets combine endAfter, which lets the host fail after a
 * number of statements, with rowCounts, which compares the tables with those of an undisturbed
 * start. A failure must be lifted before the app restarts, as the restart needs the same host.
 */
import { describe, expect, it } from 'vitest';
import type { MemberData } from '#exchange/backend/api/answers.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launchBackend, openExchangeDatabase } from '#launcher/testing/launch.ts';
import { PLATFORM_ORIGIN } from '#runtime/settings.ts';
import { underFourEyes } from './requests.ts';

const ROOT = '/api/apps/exchange/';

function post(app: AppDriver, path: string, form: Record<string, string> = {}) {
  return JSON.parse(app.request(ROOT + path, { method: 'post', body: String(new URLSearchParams(form)) }).body);
}

const availableCash = (app: AppDriver) => post(app, 'compat/619014.htm').available_balance;

function buyOne(app: AppDriver) {
  const order = { stock_code: 'KVTC', entrust_bs: '2' };
  // The answer is JSON whose data field is itself a JSON text, so it is parsed a second time. The
  // order then names the first offer of the list.
  const [offer]: MemberData<'/310979.htm'> = JSON.parse(post(app, 'compat/310979.htm', order).data);
  return post(app, 'compat/310971.htm', { ...order, entrust_no: offer?.entrust_no ?? '', entrust_amount: '1' });
}

/** How many rows each table has, without the back office's, which grow with every command. */
function rowCounts(app: AppDriver): unknown[] {
  const database = openExchangeDatabase(app);
  const names = database.prepare("SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all();
  // A reset leaves its request and approval in the back office's tables, so counting them would
  // make every comparison after a reset fail.
  const tables = names.filter((name) => !/^(admin|sqlite)_|^operational_alerts$/.test(String(name)));
  return tables.map((table) => [table, database.prepare(`SELECT COUNT(*) FROM ${table}`).pluck().get()]);
}

/** Has the host carry out only so many more statements, as if the app then ended. Returns what undoes that. */
function endAfter(app: AppDriver, statements: number): () => void {
  // Both kinds of statement draw on one counter. With 2 statements, the first two calls see 2 and
  // 1 and pass, the third sees 0 and fails, and so does each later one, because the counter goes
  // on below zero.
  let left = statements;
  const hasEnded = () => left-- <= 0;
  const repairs = [app.host.fail('sqlExec', hasEnded), app.host.fail('sqlQuery', hasEnded)];
  return () => {
    for (const repair of repairs) repair();
  };
}

describe('the built backend', () => {
  it('fills an order, and finds it again after a restart that seeds nothing twice', async () => {
    const app = await launchBackend();
    expect(app.host.sent('backendReady')).toEqual([{}]);
    expect(availableCash(app)).toBe('995771.56');
    expect(buyOne(app)).toMatchObject({ is_success: 'true', business_no: expect.stringMatching(/^B\d+$/) });

    const database = openExchangeDatabase(app);
    const tables = ['entrusts', 'trades', 'user_messages', 'asset_ledger_entries', 'team_members'];
    const counts = () => tables.map((table) => database.prepare(`SELECT COUNT(*) FROM ${table}`).pluck().get());
    // Counted after the purchase, so that the restart is held against rows of the seed and of the
    // order alike.
    const before = counts();
    await app.restart();
    expect(counts()).toEqual(before);
    // The purchase took 67.00 from 995771.56, and the restart must neither undo it nor charge it
    // again.
    expect(availableCash(app)).toBe('995704.56');
    expect(app.request('/health').body).toContain('DEFAULT_ADMIN_CREDENTIALS');
  });

  it('closes the day through request, approval and execution', async () => {
    const app = await launchBackend();
    expect(underFourEyes(app, 'POST /api/admin/settlements/close').approval.status).toBe('EXECUTED');
    const [statement] = post(app, 'mobile/statements').statements;
    // Nothing was traded, so the statement closes with the cash of the start.
    expect(statement).toMatchObject({ hash_valid: true, account: { cash_available: '995771.56' } });
    const receipt = post(app, 'mobile/statements/receipt', { statement_no: statement.statement_no });
    expect(receipt.verification.stored_hash).toBe(statement.expected_hash);
  });

  it('resets the demo after a sweep', async () => {
    const app = await launchBackend();
    const sweep = { stock_code: 'KVTC', entrust_bs: '2', entrust_amount: '80', max_level_price: '67.00' };
    // The sweep is filled by two offers, whose trade numbers come back in one text, separated by a
    // comma.
    expect(post(app, 'compat/310973.htm', sweep).business_nos.split(',')).toHaveLength(2);
    expect(underFourEyes(app, 'POST /api/admin/reset').result).toEqual({ ok: true });
    expect(availableCash(app)).toBe('995771.56');
    expect(app.request('/health/ready').status).toBe(200);
  });

  it('is whole at the next start, wherever the first one or a reset was cut off', async () => {
    const whole = rowCounts(await launchBackend());
    for (const statements of [140, 240, 1500, 2320]) {
      // Stands in until prepare runs, because the host to be broken exists only once the launch
      // has begun.
      let repair = () => {};
      const app = await launchBackend({
        prepare(starting) {
          starting.allowsErrors = true;
          repair = endAfter(starting, statements);
        },
      });
      // The spent counter would fail every statement of the restart as well, so it is removed
      // first.
      repair();
      await app.restart();
      expect(rowCounts(app), `a start of ${statements} statements`).toEqual(whole);
      app.session.stop();
    }

    const app = await launchBackend();
    for (const statements of [150, 2000]) {
      await app.advance(1000);
      const repair = endAfter(app, statements);
      // The error has to reach the caller: a reset that was cut off must not pass for one that was
      // done.
      expect(() => underFourEyes(app, 'POST /api/admin/reset')).toThrow('Injected');
      repair();
      await app.restart();
      // No trade was made, so the counts are the same whether the restart finds the old data or
      // seeds it anew. Only a half-finished reset shows.
      expect(rowCounts(app), `a reset of ${statements} statements`).toEqual(whole);
    }
    expect(availableCash(app)).toBe('995771.56');
  });

  it('maps app paths, reports each routed request and keeps to the device', async () => {
    const app = await launchBackend();
    expect(JSON.parse(app.request(`${ROOT}account-binding`).body).accountId).toBe('DEMO1001');
    app.request(`http://127.0.0.1:8080${ROOT}capabilities`);
    app.request(`${ROOT}session/`);
    // The field is sent twice, and the unknown second value decides the outcome. The query and the
    // folder of the address are missing from the reported path.
    app.request(`${ROOT}compat/310827.htm?a=1`, { method: 'POST', body: 'stock_code=DDD&stock_code=NO+SUCH' });
    expect(() => app.request('https://elsewhere.example/health')).toThrow('此功能仅使用本机数据');

    // The first entry comes from the launch itself. The first two requests above are answered
    // without being routed and leave no entry. A business error is reported beside status 200, not
    // in place of it.
    expect(app.host.sent('route')).toEqual([
      { path: '/health', method: 'GET', status: 200, businessError: '' },
      { path: '/api/session/', method: 'GET', status: 404, businessError: '' },
      { path: '/310827.htm', method: 'POST', status: 200, businessError: 'STOCK_NOT_FOUND' },
    ]);
  });

  it('draws the longest share link and keeps the byte-order mark of an export', async () => {
    const app = await launchBackend();
    const link = `${PLATFORM_ORIGIN}/h5/#/records?receipt=TRADE&ref=B1&q=`.padEnd(1500, 'x');
    expect(app.request(`${ROOT}mobile/receipt-share-qr?data=${encodeURIComponent(link)}`).body).toMatch(/^<svg /);
    // A decoder that strips the mark, as TextDecoder does by default, would make this match fail.
    expect(app.request(`${ROOT}mobile/trading-records/export`, { method: 'POST' }).body).toMatch(/^\uFEFF"业务日期"/);
  });

  it('reports a failed start, and then answers only what needs no store', async () => {
    const app = await launchBackend({
      prepare(starting) {
        starting.allowsErrors = true;
        starting.host.fail('sqlOpen');
      },
    });
    expect(app.host.sent('backendReady')).toEqual([]);
    // The message carries the stack, so the pattern asks for a first line and an indented "at"
    // line after it.
    expect(app.host.sent('error')).toEqual([{ message: expect.stringMatching(/^Error: .*\n\s+at /) }]);
    expect(app.request(`${ROOT}session`).status).toBe(200);
    expect(() => app.request('/health')).toThrow('本地业务尚未准备完成');
  });
});
