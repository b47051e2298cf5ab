/*
 * Checks that number fields leave half-typed text alone and still hold proper numbers. Each text
 * is typed key by key first, then filled in whole, and the number the field settles on is compared
 * with the one listed for it. The last test follows such values into resets and into a request.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openPlans } from './plan-steps.ts';
import { DEMO, lastBody, openBuilder } from './steps.ts';

/** Empties a field and types into it as a host does: each key is added to the text that the tree shows. */
async function typeKeys(app: AppDriver, label: string, keys: string): Promise<string | undefined> {
  await app.type(label, '');
  // The field is read again before each key, so a field that tidied "2." or "2.0" into "2" would
  // spoil the rest of 2.05.
  for (const key of keys) await app.type(label, app.field(label).value + key);
  return app.field(label).value;
}

const TEXTS = ['2.05', '0.50', '-1', '20.5', '1e2', ''];

/** What each kind of field makes of the texts. */
test.each([
  { field: '个人与级差最高比例', open: openBuilder, stored: [2.05, 0.5, -1, 20.5, 100, 0] },
  { field: '默认值', open: openBuilder, stored: [2.05, 0.5, -1, 20.5, 100, 0] },
  { field: '个人与级差最高比例', open: () => openPlans(DEMO.experience), stored: [2.05, 0.5, -1, 20.5, 100, 0] },
  { field: '沙箱合格市场PV', open: () => openPlans(DEMO.experience), stored: [2, 1, 0, 21, 100, 0] },
  { field: '沙箱合格负责人起始级', open: () => openPlans(DEMO.experience), stored: [2, 1, 1, 21, 100, 1] },
  { field: '等级 2个人比例', open: () => openPlans(DEMO.experience), stored: [2.05, 0.5, -1, 20.5, 100, 0] },
])('$field keeps what is typed, key by key, and holds $stored', async ({ field, open, stored }) => {
  const app = await open();
  for (const [index, text] of TEXTS.entries()) {
    expect(await typeKeys(app, field, text)).toBe(text);
    await app.fill(field, text);
    // Whole-number fields round, 20.5 to 21, and raise -1 to their minimum of 0 or 1. An empty
    // field also counts as 0 here.
    expect(Number(app.field(field).value)).toBe(stored[index]);
  }
});

test('a change that is not typed shows in the field, and numbers are what is sent', async () => {
  const app = await openPlans(DEMO.experience);
  await typeKeys(app, '客户保护期', '030.0');
  await app.click('撤销变更');
  expect(app.field('客户保护期').value).toBe('180');
  await typeKeys(app, '沙箱合格市场PV', '20.5');
  await app.click('重新生成基线');
  expect(app.field('沙箱合格市场PV').value).toBe('1000');

  await typeKeys(app, '沙箱合格市场PV', '20.5');
  await typeKeys(app, '等级 2个人比例', '2.05');
  await app.click('创建冻结版本');
  // The rounded 21 and the 205 basis points for 2.05 % are sent as numbers, not as the typed text.
  expect(lastBody(app, /^POST .*model-policy\/versions$/)).toMatchObject({
    executionProfile: { qualifiedMarketMinPv: 21, ranks: [{}, { personalRateBps: 205 }, {}, {}, {}] },
  });
});
