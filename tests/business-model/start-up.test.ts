/*
 * Starts the whole workbench and follows it from the entry video to the project list, through
 * failing endpoints, changed accounts and the OIDC sign-in. Most tests begin with `openWorkbench`,
 * so that the entry video is out of the way. They steer the server by holding a request, which
 * leaves it pending, or by intercepting it, which replaces its answer. Time passes through
 * `advance`, and what the app asked of the phone is read back from `host.sent`.
 */
import { describe, expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch } from '#launcher/testing/launch.ts';
import { API_ROOT, DEMO, finishEntryVideo, openProjectBuilder, openWorkbench, refusal } from './steps.ts';

const inMode = (mode: string) => ({ settings: { IXU_WORKBENCH_AUTH: mode } });
/**
 * Reads the latest matching request, as the same path may be asked for repeatedly. Without a match
 * the result is an empty object.
 */
const headersOf = (app: AppDriver, pattern: string) => app.network.requests(pattern).at(-1)?.headers ?? {};

test('the entry video leaves 900 ms after both it and the start-up have ended', async () => {
  // `prepare` runs inside `launch` and puts the real release here; the empty function merely gives
  // the variable a value until then.
  let release = () => {};
  const app = await launch('workbench', {
    prepare({ network }) {
      release = network.hold('/tenants');
    },
  });
  expect(app.host.sent('video')).toMatchObject([{ action: 'play' }]);
  // Twenty seconds do not get past the held `/tenants` request: the loading screen still waits,
  // and the entry interface is not there yet.
  await app.advance(20_000);
  expect(app.has('.loading-screen.is-waiting') && !app.has('.entry-interface')).toBe(true);

  release();
  // At 850 ms both screens are present, one leaving and the other already visible. Another 100 ms
  // make 950, past the 900, and only then has the assistant appeared.
  await app.advance(850);
  expect(app.has('.is-leaving') && app.has('.entry-interface.is-visible')).toBe(true);
  expect(app.has('#mlm-assistant-root')).toBe(false);
  await app.advance(100);
  expect(app.has('.loading-screen')).toBe(false);
  expect(app.has('#mlm-assistant-root')).toBe(true);
});

test.each([
  ['platform', {}],
  ['development', { 'x-ixu-user-id': 'user-lin' }],
])('the %s mode names the user in its own headers', async (mode, own) => {
  const app = await openWorkbench(inMode(mode));
  // The request for the runtime configuration carries just these two headers. The user and the
  // content type are added on later requests, such as the one for the members.
  const traced = { 'x-ixu-app': 'business-model', 'x-request-id': expect.stringMatching(/^[\da-f-]{36}$/) };
  expect(headersOf(app, '/runtime-config')).toEqual(traced);
  expect(headersOf(app, `${API_ROOT}/access/members?tenantId=tenant_demo`)).toEqual({
    ...traced,
    ...own,
    'x-ixu-user': 'user-lin',
    'content-type': 'application/json',
  });
  expect(app.texts('.project-card h3')).toEqual(Object.values(DEMO));
});

// A row gives the endpoint, its answer and the notice expected. A text in the answer's `error` is
// shown as it is, as with the members; an answer without one leads to a fixed text. A 401 from
// `/session` and a 200 that says `authenticated: false` count as the same failure.
test.each([
  ['/session', () => refusal('', 401), '请先在账户中心登录；ZB 业务角色须由服务端绑定'],
  ['/session', () => Response.json({ authenticated: false }), '请先在账户中心登录；ZB 业务角色须由服务端绑定'],
  ['/wallet', () => refusal('', 503), 'Wallet service unavailable'],
  ['/runtime-config', () => Response.json({}), '运行配置加载失败'],
  ['/runtime-config', () => Response.json({ data: { authenticationMode: 'platform' } }), '请先登录统一账户'],
  ['/projects', () => Response.json({}, { status: 500 }), '请求失败'],
  ['/access/members', () => refusal('成员目录维护中'), '成员目录维护中'],
])('a failure at %s is shown as a notice over the shell', async (path, respond, notice) => {
  // The answer is replaced in `prepare` because these endpoints are asked during the start-up.
  // `void` drops the function that `intercept` returns.
  const app = await openWorkbench({ prepare: ({ network }) => void network.intercept(API_ROOT + path, respond) });
  expect(app.text('.toast')).toBe(notice);
  await app.click('关闭');
  expect(app.has('.toast')).toBe(false);
  expect(app.has('main.page')).toBe(true);
});

describe('a changed account', () => {
  test('is noticed by the watcher, which rests in the background, and takes the page away once', async () => {
    const app = await openWorkbench();
    await app.advance(5000);
    expect(headersOf(app, '/api/ixu/auth/session')).toEqual({});
    await app.call('__foreground', false);
    app.platform.signIn('user-zhou');
    await app.advance(20_000);
    expect(app.host.sent('accountChanged')).toHaveLength(0);

    await app.call('__foreground', true);
    await app.advance(20_000);
    expect(app.host.sent('accountChanged')).toHaveLength(1);
    // The two requests are one from before the app went to the background and one from after its
    // return. A check in between would have noticed the new account, and further checks would
    // follow if the watcher did not stop after its report.
    expect(app.network.requests('/api/ixu/auth/session')).toHaveLength(2);
  });

  test('is assumed when the check gets no answer in time', async () => {
    const app = await openWorkbench();
    // This hold is never released, so only the watcher's own time limit can end the check. Ten
    // seconds cover both the start of a check and that limit.
    app.network.hold('/api/ixu/auth/session');
    await app.advance(10_000);
    expect(app.host.sent('accountChanged')).toHaveLength(1);
  });

  // The number is how often the host is told that the account changed: in the platform mode the
  // refused save also takes the page away, in the development mode it only shows its error.
  test.each([
    ['platform', 1, 'Account changed'],
    ['development', 0, '账户已变更'],
  ])('is reported by an answer in the %s mode', async (mode, takenAway, error) => {
    const app = await openWorkbench(inMode(mode));
    await openProjectBuilder(app, DEMO.health);
    app.platform.signIn('user-zhou');
    // The test lets no time pass after the sign-in, so the change is found through the answer to
    // this save and not through the watcher.
    await app.click('保存并生成预览');
    expect(app.text('.form-error')).toBe(error);
    expect(app.host.sent('accountChanged')).toHaveLength(takenAway);
  });
});

describe('the OIDC sign-in', () => {
  test('completes with PKCE, keeps the token out of storage and ends with the sign-out', async () => {
    const app = await openWorkbench(inMode('oidc'));
    // Before the sign-in no business data is asked for.
    expect(app.network.requests('/tenants')).toEqual([]);
    await app.click('进入身份平台');
    await finishEntryVideo(app);

    const query = new URL(app.host.sent('navigate')[0]?.url ?? '').searchParams;
    expect([...query.keys()].join(' ')).toBe(
      'response_type client_id redirect_uri scope state code_challenge code_challenge_method',
    );
    // The full list of storage writes is compared, so a token written there would fail the test.
    // The verifier's 86 characters lie within the 43 to 128 that PKCE allows. Both entries are
    // removed again after the exchange.
    expect(app.host.sent('storageSet').map(({ key, value }) => [key, value.length])).toEqual([
      ['ixu.oidc.pkce_verifier', 86],
      ['ixu.oidc.state', 43],
    ]);
    expect(app.host.sent('storageRemove')).toHaveLength(2);
    expect(headersOf(app, '/tenants').authorization).toMatch(/^Bearer .+\..+\..+/);
    expect(app.has('.project-card')).toBe(true);

    // A second start-up in the same run finds the token, and no used code in the address.
    await app.call('__dispose');
    await app.call('__start');
    await finishEntryVideo(app);
    // The count covers both start-ups, so the second one has made no exchange of its own.
    expect(app.network.requests('/oidc/token')).toHaveLength(1);
    await app.click('退出');
    expect(app.text('h1')).toBe('使用企业身份登录');
    expect(app.has('#mlm-assistant-root')).toBe(false);
  });

  // A row gives the callback's query, the error shown and the number of token requests. A forged
  // state is refused before any exchange, hence 0; with the real state the unknown code reaches
  // the server, hence 1. `100%` is malformed percent-encoding and must not hide the error code.
  // `%E4%B9` is a cut-off UTF-8 sequence, which ends in no message and no exchange.
  test.each([
    ['code=stolen&state=forged', 'OIDC 回调状态校验失败，请重新登录', 0],
    ['code=stolen&state={state}', 'OIDC 令牌交换失败：invalid_grant', 1],
    ['error=access_denied', '身份平台拒绝登录：access_denied', 0],
    ['error=access_denied&error_description=100%', '身份平台拒绝登录：access_denied', 0],
    ['code=%E4%B9&state={state}', '', 0],
  ])('refuses the callback %s', async (callback, error, exchanges) => {
    const app = await openWorkbench(inMode('oidc'));
    // Answers in place of the identity platform. The state is made up anew for each sign-in, so
    // `{state}` can be filled in only from the request itself.
    app.network.intercept('/oidc/authorize', ({ url }) => {
      const query = new URL(url).searchParams;
      const answer = callback.replace('{state}', query.get('state') ?? '');
      return Response.redirect(`${query.get('redirect_uri')}&${answer}`);
    });
    await app.click('进入身份平台');
    await finishEntryVideo(app);
    // The button must be enabled again, or a refused sign-in could not be repeated.
    expect([app.text('.form-error'), app.isDisabled('进入身份平台')]).toEqual([error, false]);
    expect(app.network.requests('/oidc/token')).toHaveLength(exchanges);
    expect(app.network.requests('/tenants')).toEqual([]);
  });

  test('gives a silent token exchange up', async () => {
    const app = await openWorkbench(inMode('oidc'));
    app.network.hold('/oidc/token');
    await app.click('进入身份平台');
    await app.advance(120_000);
    await finishEntryVideo(app);
    expect(app.text('.form-error')).toContain('服务端长时间没有响应');
  });

  test.each([
    ['', DEMO.experience],
    ['&lang=en', 'Southeast Asia channel business'],
  ])('a callback that ends in "%s" shows %s', async (language, project) => {
    const app = await openWorkbench(inMode('oidc'));
    // The callback is delivered by hand, as the stand-in's own always names a language.
    app.network.hold('/oidc/authorize');
    await app.click('进入身份平台');
    const provided = await app.platform.fetch(new Request(app.host.sent('navigate')[0]?.url ?? ''));
    // Taking the language out of `?lang=zh-CN&code=…` leaves `?code=…`, so the suffix from the
    // table is the only thing that can name one. The result goes to `__start` as the address of
    // the new start-up.
    const callback = provided.headers.get('location')?.replace('lang=zh-CN&', '');
    await app.call('__dispose');
    await app.call('__start', callback + language);
    await finishEntryVideo(app);
    expect(app.texts('.project-card h3')[0]).toBe(project);
  });

  test.each([
    [20, false],
    [40, true],
  ])('a token with %i s to live is usable: %s', async (seconds, usable) => {
    const app = await openWorkbench(inMode('oidc'));
    // `exp` counts seconds while the clock counts milliseconds. The app's own clock is used
    // because its time is moved by the tests. Only the middle part of the token holds real
    // content.
    const claims = Buffer.from(JSON.stringify({ exp: app.clock.now() / 1000 + seconds })).toString('base64url');
    app.network.intercept('/oidc/token', () => Response.json({ access_token: `a.${claims}.c` }));
    await app.click('进入身份平台');
    // The business server does not know this token, so using it ends in its refusal.
    expect(app.text('.login-screen .form-error')).toBe(usable ? '身份验证失败，请重新登录' : '');
  });
});
