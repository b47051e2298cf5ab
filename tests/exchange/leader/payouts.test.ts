/*
 * Follows the dividend scheme from its settings form to the stored version. Changes to the figures
 * ask the backend for a preview, and the save button's label tells whether that preview is
 * awaited, failed or ready to be saved, so the tests read it as the form's state. Counting preview
 * requests shows when typing is held back or called off. The last tests cover a branch that may
 * only read the scheme and a month that has none.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { launchMeddled, toastOf } from '../journeys.ts';
import { launchLeader, openView, signIn, teamRequests } from './console.ts';

const SAVE = '#dividend-settings-form [type="submit"]';

/**
 * Counts answered previews whatever their status, so a rejected one counts too, but one still
 * under way does not.
 */
const previewCount = (app: AppDriver) => teamRequests(app).filter((line) => line.includes('/preview')).length;

async function openSettings(): Promise<AppDriver> {
  const app = await launchLeader('dividends');
  await app.click('调整测算方案');
  return app;
}

test('a scheme is previewed and saved as the next version, under one key', async () => {
  const app = await openSettings();
  // Every field has made the trip from the server's units and back, or this would be a change.
  expect(app.text(SAVE)).toBe('当前方案无需保存');

  await app.click('增长激励');
  expect(app.text('#dividend-preview h4')).toBe('增长激励试算结果');
  expect(app.field('总拨出封顶').value).toBe('12.00');
  // The second figure is the payout proposed by the preview. It is kept to be compared with the
  // recalculated total after saving.
  const proposed = app.texts('.payout-comparison strong')[1];

  // The key is looked up afresh each time, because it appears with the first attempt to save and
  // is gone after success.
  const keyOfForm = () => app.node('#dividend-settings-form').attrs['data-idempotency-key'];
  await app.fill('调整依据', '冲刺');
  await app.click(SAVE);
  expect(toastOf(app)).toBe('调整方案时请填写 4 至 500 个字符的依据');
  const key = keyOfForm();
  expect(key).toMatch(/^team-dividend-TL1000-[\w-]{36}$/);
  // Repeating the refused save must reuse the key, so that a retry counts as the same request.
  // Only a successful save drops it.
  await app.click(SAVE);
  expect(keyOfForm()).toBe(key);

  await app.fill('调整依据', '三月冲刺激励');
  await app.click(SAVE);
  expect(toastOf(app)).toBe('分账方案 V2 已生效并完成重算');
  expect([app.text(SAVE), keyOfForm()]).toEqual(['当前方案无需保存', undefined]);
  expect(app.text('#dividend-version-chip')).toBe('2026-03 · 增长激励 V2');
  expect(app.text('.payout-reconciliation > strong')).toBe(proposed);
});

test('typing is previewed after a pause, and closing the drawer calls it off', async () => {
  const app = await openSettings();
  await app.type('调整依据', '不触发试算');
  // Opening the form has already caused one preview. These two quick entries share a single
  // further one, sent after a pause of 420 ms, and the 9 breaks the rule that rates may not rise
  // from one level to the next.
  await app.type('2级费率', '4');
  await app.type('2级费率', '9');
  expect([previewCount(app), app.text(SAVE)]).toEqual([1, '等待试算完成']);

  await app.advance(420);
  expect([previewCount(app), app.text(SAVE)]).toEqual([2, '请先修正试算参数']);
  expect(app.text('#dividend-preview.error')).toContain('单调不增');

  // This entry starts the pause again, but the drawer closes before it ends. Waiting 1000 ms, well
  // beyond 420, shows that nothing is sent.
  await app.type('2级费率', '4');
  await app.back();
  await app.advance(1000);
  expect(previewCount(app)).toBe(2);
});

test('a rate typed with half a basis point is saved rounded upward', async () => {
  const app = await openSettings();
  // 1.005 percent is 100.5 basis points, to be stored as 101. In floating point 1.005 * 100 falls
  // just below 100.5, so simply rounding that product would give 100.
  await app.fill('[name="rate_3"]', '1.005');
  await app.advance(420);
  await app.fill('调整依据', '调整末级比例');
  await app.click(SAVE);
  const saved = openExchangeDatabase(app).prepare(
    'SELECT level_3_rate_bp FROM team_dividend_schemes WHERE scheme_version = 2',
  );
  expect(saved.pluck().get()).toBe(101);
});

// Only the first preview, the one from opening the form, is held for 2000 ms; later ones pass
// straight through. The old answer therefore arrives last and must change neither the result nor
// the button.
test('a slow preview cannot replace a newer one', async () => {
  const app = await launchMeddled(
    'leader',
    'dividend-scheme/preview',
    '(send, count) => count > 1 ? send() : send().then((answer) => new Promise((done) => setTimeout(() => done(answer), 2000)))',
  );
  await signIn(app);
  await openView(app, 'dividends');
  await app.click('调整测算方案');
  expect(app.text(SAVE)).toBe('等待试算完成');
  await app.click('增长激励');
  await app.advance(2000);
  expect([app.text('#dividend-preview h4'), app.text(SAVE)]).toEqual(['增长激励试算结果', '保存新版本并重新测算']);
});

test('a branch may only read the scheme, and its calculator names nobody above it', async () => {
  const app = await launchLeader('dividends');
  await app.fill('#scope-select', 'TL1100');
  expect(app.text('#dividend-settings-button[disabled]')).toBe('上级方案 · 只读');

  await app.fill('业绩成员', 'M1110');
  await app.fill('单笔有效业绩', '1000');
  await app.click('计算逐级分账');
  const steps = '#dividend-calculator-result.ready .payout-step';
  // The two leaders inside the scope are named. The share of whoever stands above it still appears
  // with its amount, but without a name.
  expect(app.texts(`${steps} .row-main > strong`)).toEqual(['顾清和 · 2级', '林书瑶 · 1级', '范围外上级留存']);
  expect(app.texts(`${steps} .row-trail`)).toEqual(['¥30.00', '¥15.00', '¥15.00']);
});

test('a month without a scheme leaves no earlier payouts on the screen', async () => {
  const app = await launchLeader('dividends');
  openExchangeDatabase(app).exec('DELETE FROM team_dividend_schemes');
  await app.click('#sync-button');

  expect(app.text('#dividend-version-chip')).toBe('当前月份暂无方案');
  expect(app.has('#dividend-settings-button, [data-payout-rule], [data-dividend-member-id]')).toBe(false);
  // Looking for the currency sign catches any amount left over from the scheme that was loaded
  // before.
  expect(app.text('[data-view-panel="dividends"]')).not.toContain('¥');
});
