/*
 * Drives three provider pages the way a user would: mapping a webhook in the adapter studio,
 * sending events from the sandbox, and managing API keys on the developer page. A test opens a
 * page for one user, clicks and fills by visible label, then reads back page text, labelled facts
 * and the requests recorded by the fake network. Every test opens its own app, so nothing carries
 * over between tests, but inside a test the order of clicks matters, since a token, a key or a
 * published version exists once its step has run.
 */
import { describe, expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import type { ProviderWebhookEvent } from '#quelm/lib/webhooks.ts';
import { callService, DEMO_PROVIDER, OPERATOR, openAs, openCard, refusal } from './steps.ts';
import { completeLaunchChecks, factOf, sendThreeEvents, shownOnce } from './team-steps.ts';

// With a null user the list cannot load. The alert and the empty view must appear together, so an
// error may not replace the hint on how to begin.
test.each(['adapter-studio', 'sandbox', 'developer'])('%s shows a failed list beside its empty view', async (page) => {
  const app = await openCard(`/provider/${page}`, null);
  expect(app.text('.sandbox-empty')).toContain('先建立一份能力护照。');
  expect(app.text('[role=alert]')).toBe('请先验证可信身份');
});

describe('the adapter studio', () => {
  test('turns both templates into the same purchase and publishes numbered versions', async () => {
    const app = await openCard('/provider/adapter-studio', DEMO_PROVIDER);
    // Both templates publish for the same application, so the index gives the expected version: 0
    // yields v1 and 1 yields v2. WAITING after the second template click shows that the first
    // template's result was cleared.
    for (const [index, template] of ['扁平Payload样板', '嵌套Webhook样板'].entries()) {
      await app.click(template);
      expect(app.text('.normalized-preview')).toContain('WAITING');
      await app.click('测试字段映射');
      // The two samples differ in shape but must normalise to one event. The amount is in minor
      // units, so 12800 is 128.00 USD, and extra fields are ignored by the matcher.
      expect(JSON.parse(app.text('.normalized-preview pre'))).toMatchObject({
        eventType: 'transaction.settled',
        transaction: { amountMinor: 12800, currency: 'USD' },
      });
      await app.click('发布新版本');
      expect(factOf(app, '已发布版本')).toBe(`v${index + 1}`);
    }
    expect(app.text('.sandbox-notice')).toBe('✓ Adapter v2 已发布。测试样例没有写入数据库。');
    // Version and preview belong to one application, so choosing another must reset both.
    await app.fill('当前卡商申请', 'Nimbus');
    expect([factOf(app, '已发布版本'), app.has('.normalized-preview pre')]).toEqual(['尚未发布', false]);
  });

  test('keeps the result through a failed publish but not a failed test, and sends no broken sample', async () => {
    const app = await openCard('/provider/adapter-studio', DEMO_PROVIDER);
    await app.click('测试字段映射');
    await app.fill('交易金额字段路径', '');
    expect([factOf(app, '映射完整度'), app.isDisabled('发布新版本')]).toEqual(['90% · 需要补充', true]);

    // This path is not empty, so publishing is enabled again and the failure can only show up
    // after the click. The earlier VALID preview must survive it.
    await app.fill('交易金额字段路径', 'data.total');
    await app.click('发布新版本');
    expect(app.text('.form-error')).toContain('data.total');
    expect(app.text('.normalized-preview .passed')).toBe('VALID');

    // The trailing comma makes this invalid JSON. The one recorded request is the test run at the
    // top, which proves that the broken sample was stopped before sending.
    await app.fill('Webhook JSON样例', '{"id": 1,}');
    await app.click('测试字段映射');
    expect(app.text('.form-error')).toBe('Webhook样例不是有效的JSON');
    expect(app.network.requests('adapter-mappings/test')).toHaveLength(1);
    expect(app.has('.normalized-preview pre')).toBe(false);
  });
});

describe('the sandbox', () => {
  // Lists the event bodies in the order they were sent, including those sent by shared steps.
  const sentEvents = (app: AppDriver) =>
    app.network.requests('webhooks/provider').map(({ json }) => json as ProviderWebhookEvent);

  async function connectedSandbox(): Promise<AppDriver> {
    const app = await openCard('/provider/sandbox', DEMO_PROVIDER);
    await app.click('启动标准沙盒');
    return app;
  }

  test('nets an authorisation, a settlement and a refund of one transaction to nothing', async () => {
    const app = await connectedSandbox();
    await sendThreeEvents(app);
    // The three marks stand for one event each. Their sum is zero, and the pattern is anchored
    // only at the end, so a sign before the amount does not matter.
    expect(app.texts('.shadow-ledger .mark')).toEqual(['+', '−', '○']);
    expect(factOf(app, '影子净影响')).toMatch(/\$0\.00$/);
    expect(app.all('.adapter-pipeline .active')).toHaveLength(3);

    await app.click('开始一笔新交易');
    await app.fill('币种', 'EUR');
    await app.fill('测试金额', ' 19.99 ');
    await app.click('模拟交易入账');
    expect(factOf(app, '影子净影响')).toBe('-€19.99');
    const ids = sentEvents(app).map(({ transaction }) => transaction.id);
    expect(ids[0]).toMatch(/^SBX-[0-9A-F]{12}$/);
    // Comparing with the first id gives true for the three linked events and false for the one
    // sent after a new transaction was started.
    expect(ids.map((id) => id === ids[0])).toEqual([true, true, true, false]);
  });

  test('sends no amount below one minor unit, or beyond counting', async () => {
    const app = await connectedSandbox();
    // 0.004 is less than half a cent and rounds to 0 minor units. 1e307 is still a finite number,
    // but multiplied by 100 it overflows to Infinity.
    for (const amount of ['0', '0.004', 'abc', '', '1e307']) {
      await app.fill('测试金额', amount);
      await app.click('模拟授权成功');
      expect(app.text('.form-error')).toBe('请输入有效的测试金额');
    }
    expect(sentEvents(app)).toEqual([]);
  });

  test('keeps a token neither across visits nor for another application', async () => {
    const app = await connectedSandbox();
    await app.fill('当前卡商申请', 'Nimbus');
    // The token for Nimbus is held back until Harbor is selected. Settling after the release lets
    // the late answer arrive, as otherwise the check below would pass without testing anything.
    const release = app.network.hold('sandbox/connections');
    await app.click('启动标准沙盒');
    await app.fill('当前卡商申请', 'Harbor');
    release();
    await app.settle();
    expect(app.isDisabled('模拟授权成功')).toBe(true);

    await app.click('重新签发沙盒令牌');
    expect(app.isDisabled('模拟授权成功')).toBe(false);
    await app.open('/quelm/provider/sandbox');
    expect(app.text('.event-composer')).toContain('请重新签发令牌后发送事件');
  });

  test('a refund of nothing reaches the diagnosis and the control plane', async () => {
    const app = await connectedSandbox();
    // Nothing was settled before this refund, so any amount exceeds what can be returned. The
    // message is kept in a variable to prove that the developer page shows the same text.
    await app.click('模拟退款完成');
    const message = app.text('.form-error');
    expect(message).toContain('退款金额超过');
    await app.open('/quelm/provider/developer');
    expect(app.text('.error-diagnosis')).toContain(message);
    await openAs(app, OPERATOR, '/platform');
    await app.click('需处理');
    expect([app.text('.provider-review-card h3'), factOf(app, '最近事件')]).toEqual(['Harbor', '1 失败']);
  });
});

describe('the developer page', () => {
  test('a key is shown once, and opens the documented entry until it is revoked', async () => {
    const app = await openCard('/provider/developer', DEMO_PROVIDER);
    expect(app.isDisabled('生成新密钥')).toBe(true);
    await completeLaunchChecks(app);
    expect(app.text('.hero-box')).toContain('100%所有上线条件已经满足');
    const key = shownOnce(app);
    await app.click('复制密钥');
    expect(app.host.sent('clipboard')).toEqual([{ text: key }]);

    // Turns each "Name: value" line of the documentation into a header, so the test fails if the
    // documented example stops working.
    const documented = Object.fromEntries(
      app
        .text('#auth pre')
        .split('\n')
        .map((line) => line.split(': ')),
    );
    // Authorization follows the spread, so the real key replaces a documented value of the same
    // name.
    const webhook = {
      body: JSON.parse(app.text('#payload pre')),
      headers: { ...documented, Authorization: `Bearer ${key}` },
    };
    const send = async () => (await callService(app, 'webhooks/provider/raw', webhook)).status;
    // The array awaits its items in order: the first delivery creates the event with 201, and the
    // identical second one is answered with 200 as a duplicate.
    expect([await send(), await send()]).toEqual([201, 200]);

    await app.open('/quelm/provider/developer');
    expect(app.text()).not.toContain(key);
    // Two deliveries leave one row, so the duplicate is not logged again under this label.
    expect(app.texts('.webhook-logs li').filter((row) => row.includes('API密钥通过'))).toHaveLength(1);
    await app.click('撤销');
    // The same body was accepted before, yet it now gets 401, so a known event does not get round
    // the key check.
    expect([factOf(app, '有效密钥'), await send()]).toEqual(['0', 401]);
  });

  test('a failed revocation keeps the key on show, and a failed creation does not', async () => {
    const app = await openCard('/provider/sandbox', DEMO_PROVIDER);
    await app.click('启动标准沙盒');
    await app.click('开发者门户');
    await app.click('生成新密钥');
    // This refusal is not undone and covers both revoking and creating. After a failed revocation
    // the key still works and stays visible, while a failed creation must not leave the older key
    // looking like the new one.
    app.network.intercept('developer/credentials', refusal(403));
    await app.click('撤销');
    expect([app.text('[role=alert]'), app.has('.shown-once')]).toEqual(['密钥撤销失败', true]);
    await app.click('生成新密钥');
    expect([app.text('[role=alert]'), app.has('.shown-once')]).toEqual(['API密钥生成失败', false]);
  });
});
