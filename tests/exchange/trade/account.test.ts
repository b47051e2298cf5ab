/*
 * Drives the member's client through its profile, messages, settings and safety views, each test
 * on a client of its own. The tests click and type as a member would, then compare the toast and
 * the redrawn text. Where the screen alone proves too little, they count requests, ask the backend
 * directly or change its database. Steps within a test build on each other, as when an address is
 * added, edited and then deleted.
 */
import { describe, expect, test } from 'vitest';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { toastOf } from '../journeys.ts';
import { asMember, callAs, MEMBER } from '../requests.ts';
import { confirmSheet, listAs, openClient, requestCount, toastOnConfirm } from './member.ts';

test('every entry of the profile menu opens its view', async () => {
  const app = await openClient('#/profile');
  const titles: string[] = [];
  // The names are collected before the first click, because each click leaves the profile view;
  // the loop returns to it before the next entry.
  for (const entry of app.all('.profile-menu [data-quick]').map((row) => row.getAttribute('data-quick'))) {
    await app.click(`.profile-menu [data-quick="${entry}"]`);
    titles.push(app.text('.page-titlebar h1'));
    expect(app.has('#toast')).toBe(false);
    await app.click('[data-nav="profile"]');
  }
  // Entries whose view has no title give an empty text and are dropped here; for them only the
  // missing error toast counts.
  expect(titles.filter(Boolean).join(' ')).toBe(
    '我的团队 消息中心 我的预约 提货与物流 资金中心 对账中心 交易记录 交易安全中心 账户资料',
  );
});

test('a message is marked read once, an announcement never, and the rest together', async () => {
  const app = await openClient('#/messages');
  const unread = () => app.text('.message-summary .headline');
  // The first message is opened twice and the announcement once, yet only one request to mark as
  // read may go out.
  for (const message of ['账户服务已启用', '账户服务已启用', '拍卖交易系统本地联调公告']) {
    await app.click(message);
    expect(app.text('#sheet-title')).toBe(message);
    await confirmSheet(app);
  }
  expect([unread(), requestCount(app, '/310962.htm')]).toEqual(['4', 1]);

  await app.click('全部已读');
  expect(await toastOnConfirm(app)).toBe('消息已全部标记为已读');
  expect([unread(), app.has('.message-card.unread')]).toEqual(['0', false]);
});

describe('the settings', () => {
  test('save the contact profile and keep its region', async () => {
    const app = await openClient('#/settings');
    await app.click('[data-edit-profile]');
    // Seven digits are refused and the sheet stays open, so the next lines correct the same form.
    await app.fill('手机号', '2380000');
    expect(await toastOnConfirm(app)).toBe('请输入有效的 11 位测试手机号');
    await app.fill('手机号', '13700000000');
    // Quotes and a tag must come out as plain text, and the outer spaces must be trimmed.
    await app.fill('姓名', ' "林" <i> ');
    expect(await toastOnConfirm(app)).toBe('账户资料已更新');
    expect(app.text('.identity div')).toBe('"林" <i>13700000000 · DEMO1001');
    // The form did not touch the region, so the backend must still hold the old code after the
    // save.
    expect(asMember(app, '/619820.htm').street_code).toBe('310115004');

    // Opening the form again shows that the quotes survive in a field's value as well.
    await app.click('[data-edit-profile]');
    expect(app.field('姓名').value).toBe('"林" <i>');
  });

  test('add an address through the region cascade, edit it and delete it', async () => {
    const app = await openClient('#/settings');
    await app.click('新增地址');
    // Picking the province alone must fill the three levels below it, hence four parts in the
    // path.
    await app.fill('省 / 直辖市', '浙江省');
    expect(app.text('#address-region-path')).toMatch(/^浙江省 \/ 杭州市 \/ .+ \/ .+/);
    // Refused for want of a detailed address; the open sheet is then completed.
    expect(await toastOnConfirm(app)).toBe('收件人和详细地址不能为空');
    await app.fill('详细地址', '湖边 1 号');
    await app.check('#address-default');
    expect(await toastOnConfirm(app)).toBe('收货地址已新增');
    // The new default address moves to the front, which is why the edit and the deletion below hit
    // this one.
    expect(app.texts('.address-card')[0]).toMatch(/默认.*浙江省杭州市.*湖边 1 号/);

    await app.click('[data-edit-address]');
    expect(app.field('省 / 直辖市').value).toBe('330000');
    await app.fill('详细地址', '湖边 2 号');
    expect(await toastOnConfirm(app)).toBe('收货地址已更新');
    expect(app.texts('.address-card')[0]).toMatch(/默认.*湖边 2 号/);

    await app.click('删除');
    expect(await toastOnConfirm(app)).toBe('收货地址已删除');
    expect(app.all('.address-card')).toHaveLength(2);
  });

  test('change the font size', async () => {
    const app = await openClient('#/settings');
    await app.click('[data-font-size-option="large"]');
    expect(toastOf(app)).toBe('字体已切换为大字');
    expect(app.tree).toMatchObject({ fontSize: 'large' });
    expect(app.text('[aria-pressed="true"]')).toBe('大字130%');
  });
});

describe('the safety centre', () => {
  test('sees a listing frozen, and releases it with cancel-all', async () => {
    const app = await openClient('#/safety');
    listAs(app, MEMBER, 'SELL', 10, '103.00');
    await app.click('[data-refresh]');
    // The listing accounts for 10 of the 14 frozen units; the other 4 remain after the cancel-all.
    expect(app.text('.freeze-coverage')).toContain('10 份总冻结 14 份覆盖充足 · 其他 4');
    expect(app.text('.safety-order')).toContain('¥103.00 × 10 份待成交');

    await app.click('全部撤销');
    // The box has to be ticked before the sheet is confirmed.
    await app.check('#cancel-all-check');
    await confirmSheet(app);
    expect(app.text('.freeze-coverage')).toContain('0 份总冻结 4 份');
    expect(app.has('[data-cancel-all-orders]')).toBe(false);
  });

  test('shows restrictions, refusals and cash that no order accounts for', async () => {
    const app = await openClient('#/safety');
    callAs(app, 'SUPER_ADMIN', 'POST /api/admin/accounts/:fundAccount/trading-status', {
      params: [MEMBER],
      body: { status: 'BUY_ONLY', reason: '资料复核中' },
    });
    // The refused sale is needed later: it is the event that the last check finds.
    expect(() => listAs(app, MEMBER, 'SELL', 1, '103.00')).toThrow();
    // Written straight to the database, so that frozen cash exceeds by one what the orders
    // explain.
    openExchangeDatabase(app).exec('UPDATE accounts SET cash_frozen = cash_frozen + 1');
    await app.click('[data-refresh]');

    expect(app.text('.safety-hero.warning')).toContain('冻结覆盖需要关注DEMO1001 · 仅允许买入');
    expect(app.texts('.permission strong')).toEqual(['允许', '受限', '允许']);
    expect(app.text('.freeze-coverage')).toContain('金额不一致');
    expect(app.text('.risk-event')).toMatch(/^!委托提交.+2026-03-1102:00$/);
  });
});
