/*
 * Counts write requests to show that a second tap landing on whatever replaced the first button
 * sends nothing, while the same tap after a pause does. Each row of TAPS pairs a function that
 * opens a prepared page with the label tapped and the label that follows it.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { DEMO_PROVIDER, fillEvidence, openCard, registeredConsumer, saveExample, TIME_TO_READ } from './steps.ts';

async function consumerWithTask(page: string): Promise<AppDriver> {
  const app = await registeredConsumer();
  await saveExample(app, '东京旅行 · 费用优先');
  await app.open(page);
  return app;
}

async function inviter(): Promise<AppDriver> {
  const app = await openCard('/platform/team');
  // Two invitations are needed, so that revoking one still leaves a button with the same label to
  // tap.
  for (const name of ['chen', 'xu']) {
    await app.fill('工作邮箱', `${name}@ixu.example`);
    await app.click('创建安全邀请');
  }
  return app;
}

async function connectedProvider(): Promise<AppDriver> {
  const app = await openCard('/provider/sandbox', DEMO_PROVIDER);
  await app.click('启动标准沙盒');
  await app.open('/quelm/provider/developer');
  return app;
}

async function briefWriter(): Promise<AppDriver> {
  const app = await openCard('/provider/demand', DEMO_PROVIDER);
  await app.click('生成机会方案');
  return app;
}

/** The ledger is read again after a change, and its buttons are enabled meanwhile. */
async function prover(): Promise<AppDriver> {
  const app = await openCard('/provider/evidence', DEMO_PROVIDER);
  await fillEvidence(app);
  await app.click('提交平台核验');
  // Reads are held from here on, so the reload after the tested change stays unanswered during
  // both later taps.
  app.network.hold('GET');
  return app;
}

const TAPS: [what: string, open: () => Promise<AppDriver>, button: string, successor: string][] = [
  ['the opposite step', () => consumerWithTask('/quelm/me'), '暂停', '恢复'],
  ['the opposite step on the shelf', () => consumerWithTask('/quelm/'), '暂停', '恢复'],
  ['the next step', briefWriter, '送团队评审', '确认机会'],
  ['the same step', connectedProvider, '生成新密钥', '生成新密钥'],
  ['the same step during a reload', prover, '撤回证据', '撤回证据'],
  ['the next record', inviter, '撤销', '撤销'],
];

test.each(TAPS)('a double tap does not take %s too', async (_what, open, button, successor) => {
  const app = await open();
  const commands = () => app.network.requests(/^(POST|PATCH|DELETE)/).length;
  // The preparation has sent writes of its own, so only the difference counts: one after the
  // double tap, two after the later one.
  const before = commands();
  await app.click(button);
  await app.click(successor);
  expect(commands()).toBe(before + 1);

  await app.advance(TIME_TO_READ);
  await app.click(successor);
  expect(commands()).toBe(before + 2);
});
