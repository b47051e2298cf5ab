/*
 * Checks that the answer to a save does not undo what the user has done in the form meanwhile. The
 * tests share one order: hold the write requests, press the button, type or click again, then
 * release the answer and let the app settle. Holding after the click, or typing after the release,
 * would leave no gap to test.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openPlans } from './plan-steps.ts';
import { DEMO, openAt, openBuilder } from './steps.ts';

async function openParties(): Promise<AppDriver> {
  const app = await openAt(DEMO.merchant, '商户主体');
  await app.click('新增主体');
  return app;
}

async function openSnapshots(): Promise<AppDriver> {
  const app = await openPlans(DEMO.health);
  await app.click('创建冻结版本');
  await app.click('验证 Schema');
  return app;
}

/**
 * One form with the way to reach it. `next` names the field that a save empties and that the user
 * types into while the second save is under way.
 */
interface Case {
  open: () => Promise<AppDriver>;
  /** The entries of two commands, one after the other. */
  entries: [Record<string, string>, Record<string, string>];
  button: string;
  next: string;
}

test.each<Case>([
  {
    open: openBuilder,
    entries: [
      { 参数名称: 'VIP', '参数 key': 'vipPv' },
      { 参数名称: 'VIP', '参数 key': 'vipBv' },
    ],
    button: '添加参数',
    next: '参数名称',
  },
  { open: openBuilder, entries: [{ 规则名称: '奖励' }, { 规则名称: '封顶' }], button: '添加规则', next: '规则名称' },
  {
    open: () => openAt(DEMO.channel, '成员与角色'),
    entries: [
      { 成员姓名: '沈青', 成员邮箱: 'shen@example.com' },
      { 成员姓名: '韩梅', 成员邮箱: 'han@example.com' },
    ],
    button: '添加成员',
    next: '成员姓名',
  },
  {
    open: openParties,
    entries: [{ 显示名称: '梧桐咖啡' }, { 显示名称: '韩梅' }],
    button: '保存主体',
    next: '显示名称',
  },
  {
    open: openSnapshots,
    entries: [{ 质量快照复核人: '质检组', 质量快照证据引用: 'R-1' }, { 质量快照证据引用: 'R-2' }],
    button: '冻结快照',
    next: '质量快照证据引用',
  },
])('$button empties its form, but not of what was typed since', async ({ open, entries, button, next }) => {
  const app = await open();
  await app.fillAll(entries[0]);
  await app.click({ css: 'button', text: button });
  // Without a hold the field must end up empty. This shows that the save does clear it, which
  // gives the second half its meaning.
  expect(app.field(next).value).toBe('');

  await app.fillAll(entries[1]);
  // Holds creating and updating requests alike, as the forms may use either, and lets reads
  // through.
  const release = app.network.hold(/^(POST|PUT) /);
  await app.click({ css: 'button', text: button });
  await app.type(next, '下一个');
  release();
  await app.settle();
  expect(app.field(next).value).toBe('下一个');
});

test.each([
  { project: DEMO.health, button: '创建冻结版本' },
  { project: DEMO.binary, button: '创建制度草稿' },
])('$button proposes the next name, but not over one that was typed since', async ({ project, button }) => {
  const app = await openPlans(project);
  const release = app.network.hold(/^POST /);
  await app.click(button);
  // The typed name is in the field before the answer arrives, so the proposal that follows has to
  // give way to it.
  await app.type('制度名称', '第二版');
  release();
  await app.settle();
  expect(app.field('制度名称').value).toBe('第二版');
});

test('a saved order closes its form, but not over the next order that was begun since', async () => {
  const app = await openAt(DEMO.experience, '订单');
  await app.click('创建订单');
  // Kept to tell the two orders apart. At the end the number differs from this one, so the form
  // has moved on to a new order, while the SKU typed for it has stayed.
  const savedNo = app.field('订单号').value;
  const release = app.network.hold(/^POST /);
  await app.click('保存订单');
  await app.type('SKU', 'SKU-002');
  release();
  await app.settle();
  expect([app.field('SKU').value, app.field('订单号').value === savedNo]).toEqual(['SKU-002', false]);
});

test('a saved party leaves its form, even if that was closed before the answer', async () => {
  const app = await openParties();
  await app.fill('显示名称', '梧桐咖啡');
  const release = app.network.hold(/^POST /);
  await app.click('保存主体');
  // The same button closes the open form here and opens it again below. The answer therefore
  // arrives while the form is closed, and the saved name must still be gone when it reappears.
  await app.click('新增主体');
  release();
  await app.settle();
  await app.click('新增主体');
  expect(app.field('显示名称').value).toBe('');
});
