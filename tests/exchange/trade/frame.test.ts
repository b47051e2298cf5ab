/*
 * Tests the frame around the client's views: starting up, moving between views, polling, and
 * answers that come late. Two helpers wrap the client's requests, one to answer in the backend's
 * place and one to delay a second answer. Time moves only as the tests advance it, so the polls
 * and checks that fall due can be counted exactly. Changes made directly at the backend stand for
 * news that the client can learn only by asking.
 */
import { describe, expect, test } from 'vitest';
import { launchMeddled, toastOf } from '../journeys.ts';
import { asMember, callAs } from '../requests.ts';
import { CHECK_MS, hashOf, isSheetOpen, openClient, POLL_MS, requestCount } from './member.ts';

/** Starts the client with some requests answered in the backend's place, by the end of their path. */
function openWithAnswers(answers: Record<string, [status: number, body: object]>, hash = '') {
  // The wrapper is passed as source text, so the answers are written into it as JSON. A path that
  // matches none leaves status undefined, and the request goes to the backend as usual.
  const meddle = `async (send, _, address) => {
    const [status, body] = Object.entries(${JSON.stringify(answers)}).find(([path]) => address.endsWith(path))?.[1] ?? [];
    return status ? { status, ok: status < 300, headers: new Headers(), json: async () => body } : send();
  }`;
  return launchMeddled('trade', '/', meddle, { config: { hash } });
}

/** Starts the client with the second answer of a path held back for a while. */
function openWithLateAnswer(path: string, delayMs: number, hash = '') {
  // The backend has already answered when the wait begins, so what arrives late is the older
  // state. The first answer is not held, which lets the client start normally.
  const meddle = `async (send, count) => {
    const answer = await send();
    if (count === 2) await new Promise((go) => setTimeout(go, ${delayMs}));
    return answer;
  }`;
  return launchMeddled('trade', path, meddle, { config: { hash } });
}

describe('start-up', () => {
  // In turn: the binding fails, belongs to another user, names no account, or names one while
  // business is unavailable. The angle brackets must appear as text.
  test.each([
    [[500, {}], '平台账户已登录，交易服务及交易账户绑定尚未接通'],
    [[200, { userId: 'other', accountId: 'A1' }], '账户已切换，请重新连接'],
    [[200, { userId: 'local-exchange-user' }], '已登录，但尚未绑定交易账户'],
    [[200, { userId: 'local-exchange-user', accountId: '<A1>', businessAvailable: false }], '交易账户 <A1> 已绑定'],
  ] as [[number, object], string][])('explains the binding %j', async (answer, explanation) => {
    const app = await openWithAnswers({ '/account-binding': answer });
    expect(app.text('.boot-screen h1')).toBe('暂时无法连接交易服务');
    expect(app.text('.boot-screen p')).toContain(explanation);
    // Without a usable binding the client must stop before any request reaches the backend's
    // routes.
    expect(app.host.sent('route')).toEqual([]);

    await app.click('重新尝试');
    expect(app.host.sent('reload')).toHaveLength(1);
  });

  test('sends a visitor to sign in and back to the same view', async () => {
    const app = await openWithAnswers({ '/session': [401, {}] }, '#/asset');
    expect(app.text('.boot-screen h1')).toBe('请先登录 IXU');
    // The return address is encoded whole, hash included, and reads /h5/#/asset once decoded.
    expect(app.node('登录并返回交易').attrs.href).toBe(
      '/apps/account-center/?intent=login&returnTo=%2Fh5%2F%23%2Fasset',
    );
  });

  test('tries a fresh address twice when a required route is missing', async () => {
    const app = await openWithAnswers({ '/310981.htm': [404, {}] }, '#/market');
    // Each round waits for the client to navigate to a new address, then restarts it as the page
    // load would. The third start gives up and shows the error, so a lasting 404 cannot loop for
    // ever.
    for (const _attempt of [1, 2]) {
      expect(app.text('.boot-screen h1')).toBe('正在重新连接交易服务');
      await app.advance(700);
      expect(app.host.sent('navigate').at(-1)?.url).toMatch(/\/h5\/\?recover=\d+#\/market$/);
      await app.restart();
    }
    expect(app.text('.boot-screen p')).toBe('请求失败（404）');
  });

  test('does without the optional routes', async () => {
    // All four are missing at once, and the market and the positions must still list their 12
    // rows.
    const missing = ['/portfolio', '/watchlist', '/price-alerts', '/market-overview'].map((path) => [path, [404, {}]]);
    const app = await openWithAnswers(Object.fromEntries(missing), '#market');
    expect(app.text('.market-cockpit')).toContain('当前休市');
    expect(app.all('.market-row')).toHaveLength(12);

    await app.click('[data-nav="asset"]');
    expect(app.text('.portfolio-performance')).toContain('共 0 项持仓');
    expect(app.all('.position-card')).toHaveLength(12);
  });
});

describe('navigation', () => {
  test('writes the route, reuses a loaded instrument and follows the back key', async () => {
    // An unknown route still leads to a list from which an instrument can be opened.
    const app = await openClient('#/nowhere');
    await app.click('[data-stock="DDD"]');
    expect(hashOf(app)).toBe('#/detail?code=DDD');

    await app.click('[data-back]');
    expect(hashOf(app)).toBe('#/market');
    // Returns to the instrument; the count of one shows that its depth was not requested again.
    // Only the explicit refresh below adds a second request.
    await app.back();
    expect(app.text('h1')).toBe('长城');
    expect(requestCount(app, '/api/mobile/market-depth')).toBe(1);

    await app.click('[data-refresh]');
    expect(toastOf(app)).toBe('数据已刷新');
    expect(requestCount(app, '/api/mobile/market-depth')).toBe(2);
  });

  test('going back to another instrument leaves no price of the later one in the form', async () => {
    const app = await openClient('#/detail?code=DDD');
    await app.click('[data-nav="trade"]');
    // Opens a second instrument over the first, so that its price could linger in the form after
    // going back.
    await app.click('[data-trade-stock="LTX"]');
    await app.back();
    await app.click('[data-nav="trade"]');
    await app.click('[data-trade-mode="SELL"]');
    expect(app.field('[data-sell-price]').value).toBe('89.76');
  });

  test('a tap beside the sheet closes it, a tap inside does not', async () => {
    const app = await openClient('#/detail');
    await app.click('价格提醒');
    // The title lies inside the sheet, so this tap must not count as one on the backdrop.
    await app.click('#sheet-title');
    expect(isSheetOpen(app)).toBe(true);
    await app.click('#sheet-backdrop');
    expect(isSheetOpen(app)).toBe(false);
  });
});

describe('live refresh', () => {
  test('brings news without scrolling or touching an open sheet', async () => {
    const app = await openClient('#/detail?code=wuhu1');
    await app.click('价格提醒');
    // Typed but not saved: a redraw of the open sheet would lose it.
    await app.type('[data-alert-target]', '123');
    const scrolls = app.host.sent('scroll').length;

    // Placed at the backend, past the client, so only the next poll can bring it to the screen.
    asMember(app, '/619003.htm', { otc_code: 'wuhu1', otc_prop: 2, entrust_amount: 7, entrust_price: '101.00' });
    await app.advance(POLL_MS);

    expect(app.text('.depth-card')).toContain('当前账户自有挂单 1 笔，共 7 份');
    expect(app.text('[data-market-status]')).toBe('交易中 · 10:00 · 实时');
    expect(app.field('[data-alert-target]').value).toBe('123');
    expect(app.host.sent('scroll')).toHaveLength(scrolls);
  });

  test("brings a change to the day's trades after polls that brought none", async () => {
    const app = await openClient('#/asset');
    await app.click('[data-asset-tab="TRADES"]');
    // One poll without news comes first, so that the later change has to be noticed against an
    // unchanged answer.
    await app.advance(POLL_MS);
    const before = app.texts('.trade-card');

    // The list arrives as JSON text inside the answer's data field and is parsed separately.
    const [offer] = JSON.parse(asMember(app, '/310979.htm', { stock_code: 'wuhu1', entrust_bs: '2' }).data);
    const order = { stock_code: 'wuhu1', entrust_no: offer.entrust_no, entrust_amount: '1', entrust_bs: '2' };
    asMember(app, '/310971.htm', order);
    await app.advance(POLL_MS);
    // The new trade comes first and the earlier cards stay as they were.
    expect(app.texts('.trade-card')).toEqual([expect.stringContaining('举牌'), ...before]);
  });

  test('pauses in the background and reports a failure quietly', async () => {
    const app = await openClient('#/market');
    const status = () => app.text('[data-live-status]');
    expect(status()).toBe('轮询');

    await app.call('__foreground', false);
    // Three polls would fall due here, but the count stays at the single request of the start.
    await app.advance(3 * POLL_MS);
    expect(status()).toBe('已暂停');
    expect(requestCount(app, '/310981.htm')).toBe(1);
    await app.call('__foreground', true);
    // No time has passed since the return, so the client must refresh at once and not wait for a
    // poll.
    expect(status()).toBe('实时');

    // Only queries that mention price_alerts fail, which is enough to spoil a poll.
    const mend = app.host.fail('sqlQuery', ({ sql }) => sql.includes('price_alerts'));
    await app.advance(POLL_MS);
    // A failed poll changes the status but raises no toast, and the rows already shown stay.
    expect([status(), toastOf(app)]).toEqual(['重连中', '']);
    expect(app.all('.market-row')).toHaveLength(12);

    mend();
    callAs(app, 'SUPER_ADMIN', 'POST /api/admin/market-control', { body: { tradingEnabled: false } });
    await app.advance(POLL_MS);
    expect(status()).toBe('实时');
    expect(app.text('.topbar small')).toMatch(/^当前休市/);
  });
});

describe('late answers', () => {
  test('the polls that come due during a slow refresh become one follow-up', async () => {
    // The first poll's answer is held for 3.5 intervals, from 1 to 4.5. The polls due at 2, 3 and
    // 4 send nothing, so there are two requests at 4.2 and one follow-up by 4.7.
    const app = await openWithLateAnswer('/310981.htm', 3.5 * POLL_MS);
    await app.advance(4.2 * POLL_MS);
    expect(requestCount(app, '/310981.htm')).toBe(2);
    await app.advance(0.5 * POLL_MS);
    expect(requestCount(app, '/310981.htm')).toBe(3);
  });

  test('an overtaken check does not replace the newer one', async () => {
    const app = await openWithLateAnswer('/trade/preflight', 2000, '#/trade?code=wuhu1');
    await app.type('[data-trade-amount]', '2');
    await app.advance(CHECK_MS);
    expect(app.text('#trade-preflight')).toContain('正在重新校验');
    // The check for 2 is still on its way when this one is asked. Its late answer, which arrives
    // within the next 3000 ms, must be dropped.
    await app.type('[data-trade-amount]', '5');
    await app.advance(3000);
    // Five at 100.00 and a fee of 0.3 per cent, 1.50, make 501.50; the overtaken check for 2 would
    // show less.
    expect(app.text('#trade-estimate')).toBe('需付 ¥501.50');
  });

  test('an overtaken check does not unlock the form before the newer one is asked', async () => {
    const app = await openWithLateAnswer('/trade/preflight', 2000, '#/trade?code=wuhu1');
    await app.type('[data-trade-amount]', '2');
    // The check goes out CHECK_MS after the typing and is held 2000 ms more, so it is still
    // unanswered here.
    await app.advance(2000);
    expect(app.isDisabled('确认买入')).toBe(true);
    await app.type('[data-trade-amount]', '5000');
    // Read without advancing the clock, before a check for the new amount can have been answered.
    expect(app.isDisabled('确认买入')).toBe(true);
  });
});

test('a text counts as copied only when the host has taken it', async () => {
  const app = await openClient('#/profile');
  // Fails the host's clipboard until mended, so the same click is seen both failing and
  // succeeding.
  const mend = app.host.fail('clipboard');
  await app.click('[data-copy-account]');
  expect(toastOf(app)).toBe('复制失败，请手动选择内容');

  mend();
  await app.click('[data-copy-account]');
  expect(toastOf(app)).toBe('资金账号已复制');
});
