/*
 * Checks the guard that keeps the second half of a double tap from pressing whatever has come to
 * stand under the finger. The table opens screens in which a first command changes what the next
 * tap would hit, and the shared test counts the writing requests. The last two tests mark the
 * limits of the guard, so that it does not hold up taps that are meant.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openPlans } from './plan-steps.ts';
import { clickInTurn, DEMO, openAt, openBuilder } from './steps.ts';

/**
 * Several entries are needed: when one is removed, the next moves up with its own remove button.
 */
async function openParameters(): Promise<AppDriver> {
  const app = await openBuilder();
  for (const key of ['vipPv', 'vipBv', 'vipRv']) {
    await app.fillAll({ 参数名称: key, '参数 key': key });
    await app.click('添加参数');
  }
  return app;
}

async function openCreatedOrder(): Promise<AppDriver> {
  const app = await openAt(DEMO.experience, '订单');
  await app.click('创建订单');
  await app.click('保存订单');
  return app;
}

async function openFrozenVersion(): Promise<AppDriver> {
  const app = await openPlans(DEMO.health);
  await app.click('创建冻结版本');
  return app;
}

async function openSubmittedPlan(): Promise<AppDriver> {
  const app = await openAt(DEMO.channel, '制度版本');
  await clickInTurn(app, '创建版本', '运行沙箱试算', '提交审批');
  return app;
}

test.each([
  { what: 'the next step of a record', open: openCreatedOrder, first: '确认支付', second: '确认交付' },
  { what: 'the next step of a version', open: openFrozenVersion, first: '验证 Schema', second: '运行预算预检' },
  { what: 'a button that has moved up', open: openSubmittedPlan, first: '财务通过', second: '合规通过' },
  { what: 'the next record', open: openParameters, first: '移除', second: '移除' },
  { what: 'the same button again', open: () => openPlans(DEMO.health), first: '创建冻结版本', second: '创建冻结版本' },
  {
    what: 'the same button of a page that was drawn anew',
    // The command redraws this page, so the guard cannot rely on the button still being the same
    // element.
    open: () => openAt(DEMO.health, '结算与对账'),
    first: '运行独立对账',
    second: '运行独立对账',
  },
])('the second half of a double tap does not press $what, but a later tap does', async ({ open, first, second }) => {
  const app = await open();
  // Counts only requests that write; the reads by which a screen reloads itself would blur the
  // result.
  const sent = () => app.network.requests(/^(POST|PUT) /).length;
  // Taken after the opening, whose own commands must not count.
  const before = sent();
  await app.click(first);
  // This tap comes right after the command and must send nothing, so the count stays one above the
  // start. The later tap brings it to two.
  await clickInTurn(app, second);
  expect(sent()).toBe(before + 1);
  await app.click(second);
  expect(sent()).toBe(before + 2);
});

test('what an answer has put elsewhere, and what was typed into, can be tapped at once', async () => {
  const app = await openPlans(DEMO.health);
  await app.click('创建冻结版本');
  await app.click('验证 Schema');
  // Typing shows that the user has gone on, so the tap after it is meant, even on the button
  // pressed before.
  await app.type('最高直接比例预算', '40');
  await app.click('创建冻结版本');
  await app.type('制度名称', '第三版');
  await app.click('创建冻结版本');
  // Three taps on the creating button have given three entries, so none was held up.
  expect(app.all('.version-entry')).toHaveLength(3);
});

test('a clock that is set back after a command holds no tap up', async () => {
  const app = await openCreatedOrder();
  await app.click('确认支付');
  // One hour back. A guard that only asked whether little time had passed would see -3,600,000 ms
  // and swallow taps until the clock caught up.
  app.clock.jump(-3_600_000);
  await app.click('确认交付');
  expect(app.text('.form-notice')).toContain('已完成“确认交付”');
});
