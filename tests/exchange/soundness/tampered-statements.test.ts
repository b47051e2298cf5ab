/** A stored statement may have been altered to anything, and the screens that expose it must still be drawn. */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { launchAs } from '../admin/console.ts';
import { lastDownload, toastOf } from '../journeys.ts';
import { MEMBER, underFourEyes } from '../requests.ts';
import { confirmSheet, openClient } from '../trade/member.ts';

/**
 * Its own toString is not a function, so turning it into text throws a TypeError.
 */
const UNPRINTABLE = { toString: 1 };
/**
 * JSON has no undefined: stringify drops such a key from an object and writes null in an array.
 */
const VALUES = [undefined, null, 1.5, 'Infinity', UNPRINTABLE, [UNPRINTABLE]];
/**
 * Traces of a damaged value that was formatted instead of being caught.
 */
const GARBLED = /\[object|undefined|NaN|N\.aN|\.\.|∞/;

/** The JSON with `value` in place of all that lies `depth` levels down, or ends above that. */
function replaced(json: unknown, depth: number, value: unknown): unknown {
  // With depth 2, {a: {b: 1}, c: 2} becomes {a: {b: value}, c: value}. Null needs its own test
  // because its type is also object.
  if (depth === 0 || typeof json !== 'object' || json === null) return value;
  if (Array.isArray(json)) return json.map((item) => replaced(item, depth - 1, value));
  return Object.fromEntries(Object.entries(json).map(([key, item]) => [key, replaced(item, depth - 1, value)]));
}

/** Closes the day. Gives a function that stores, in turn, the member's statement altered at each of its levels. */
function closeDay(app: AppDriver) {
  // Has to come first, since the statement read below must exist by then.
  underFourEyes(app, 'POST /api/admin/settlements/close');
  const database = openExchangeDatabase(app);
  const read = database.prepare('SELECT payload_json FROM settlement_statements WHERE fund_account = ?');
  const write = database.prepare('UPDATE settlement_statements SET payload_json = ? WHERE fund_account = ?');
  const payload: unknown = JSON.parse(String(read.pluck().get(MEMBER)));
  // Each alteration is written only when the loop asks for the next one, so the loop's body always
  // sees the store in that state. All start from the payload parsed above, so damage does not pile
  // up.
  return function* alterations(value: unknown) {
    for (const depth of [0, 1, 2, 3]) {
      // At depth 0 an undefined value makes stringify return undefined, and an empty text is
      // stored instead.
      const altered = JSON.stringify(replaced(payload, depth, value)) ?? '';
      write.run(altered, MEMBER);
      yield altered;
    }
  };
}

test('the console shows, searches and exports it', async () => {
  const app = await launchAs('AUDITOR', 'settlement');
  const alterations = closeDay(app);
  await app.click('#refresh-button');
  await app.fill('#settlement-batch', '20260311');
  await app.type('#settlement-statement-search', MEMBER);

  for (const value of VALUES) {
    for (const altered of alterations(value)) {
      await app.click('#settlement-refresh-button');
      // The altered JSON is passed as the message, so a failure shows which damage caused it.
      expect(toastOf(app), altered).toBe('正式结算批次已重新核验');
      expect(app.texts('#settlement-statement-table [data-label="完整性"]'), altered).toEqual(['内容异常']);
      expect(app.text('#settlement-statement-detail'), altered).toContain('内容已被篡改');

      app.host.forget();
      await app.click('#settlement-export-button');
      expect(lastDownload(app).text + app.text('[data-panel="settlement"]'), altered).not.toMatch(GARBLED);
    }
  }
  // The last alteration is still stored, and a refresh of the whole console must get past it too.
  await app.click('#refresh-button');
  expect(toastOf(app)).toBe('数据已刷新');
});

test('the member sees it in the list and in its sheet', async () => {
  const app = await openClient('#/statements');
  const alterations = closeDay(app);

  for (const value of VALUES) {
    for (const altered of alterations(value)) {
      await app.click('[data-refresh]');
      // A damaged count may appear as some number, but a word such as NaN in its place fails the
      // pattern.
      expect(app.text('.statement-card'), altered).toMatch(/校验异常.*买入 [\d.]+ 笔 · 卖出 [\d.]+ 笔/);
      await app.click('[data-statement-receipt]');
      expect(app.text('#sheet-body'), altered).toContain('客户日结单校验异常');
      expect(app.text('#sheet-body'), altered).not.toMatch(GARBLED);
      await confirmSheet(app);
    }
  }
  // Checked with the last alteration still in the store: counts that cannot be read show as 0.
  expect(app.text('.statement-card')).toContain('买入 0 笔 · 卖出 0 笔');
});
