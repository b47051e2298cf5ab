/*
 * Drives the risk view of the admin console over three known refusals and checks its report, its
 * filters and its CSV export. The first two tests share the seeded launch; the third starts
 * without it, since only the file name matters there. The default range ends on 2026-03-11, and
 * most expected dates are counted back from that day.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { lastDownload, toastOf } from '../journeys.ts';
import { callAs } from '../requests.ts';
import { launchAs, rowsOf, signIn } from './console.ts';

/**
 * Each row follows the placeholders of the insert: day, operation, code. One day and one code
 * occur twice, so grouping by either gives counts of 1 and 2.
 */
const REFUSALS = [
  ['2026-02-20', 'ENTRUST_CREATE', 'PRICE_OUT_OF_RANGE'],
  ['2026-03-02', 'GOODS_RETURN', 'ACCOUNT_TRADING_RESTRICTED'],
  ['2026-03-02', 'ENTRUST_CREATE', 'PRICE_OUT_OF_RANGE'],
];

async function launchWithRefusals(): Promise<AppDriver> {
  const app = await launchAs('REVIEWER', 'risk');
  // The rows name no account, which is why the trend shows 0 户. 04:00 UTC is charted under the
  // same date.
  const insert = openExchangeDatabase(app).prepare(`
    INSERT INTO risk_events (created_at, operation, error_code, error_message)
    VALUES (? || 'T04:00:00.000Z', ?, ?, '已拒绝')`);
  for (const refusal of REFUSALS) insert.run(...refusal);
  return app;
}

test('the report charts the days and codes of its refusals, and its tables filter', async () => {
  const app = await launchWithRefusals();
  expect(app.text('#risk-range-label')).toBe('2026-02-10 至 2026-03-11 · 30 天');
  expect(app.all('.risk-trend-row')).toHaveLength(14);

  await app.click('生成风控报告');
  expect(toastOf(app)).toBe('风控报告已生成：3 条拒绝事件');
  // Texts of neighbouring elements run together: 02-20, 1 条, 0 户.
  expect(app.texts('.risk-trend-row')).toEqual(['02-201 条0 户', '03-022 条0 户']);
  expect(app.texts('.risk-code-row strong')).toEqual(['PRICE_OUT_OF_RANGE', 'ACCOUNT_TRADING_RESTRICTED']);

  // An emptied start is counted back from the end, both days included: 19 days of February and 11
  // of March make 30.
  await app.fill('#risk-start-date', '');
  await app.fill('#risk-event-search', 'restricted');
  expect(app.field('#risk-start-date').value).toBe('2026-02-10');
  expect(app.text('#risk-dashboard-event-count')).toBe('1 / 3 条事件');
  expect(rowsOf(app, 'risk-dashboard-event-table')[0]).toContain('成交退货');

  await app.click('账户详情');
  expect(toastOf(app)).toBe('当前角色没有该工作台的访问权限');
  await signIn(app, 'AUDITOR');
  const account = app.node('账户详情').attrs['data-risk-account'];
  await app.click('账户详情');
  expect(app.field('#account-search').value).toBe(account);
});

test('the export is named after the range that it holds, and a bad range keeps the report', async () => {
  const app = await launchWithRefusals();
  await app.fill('#risk-start-date', '');
  await app.fill('#risk-end-date', '2026-02-28');
  await app.click('导出风险事件 CSV');
  const { name, text } = lastDownload(app);
  expect(name).toBe('风险事件-2026-01-30-2026-02-28.csv');
  // A header and the one refusal of 20 February.
  expect(text.trim().split('\n')).toHaveLength(2);

  // The start now lies after the end of 28 February, so the report is refused and the old label
  // stays.
  await app.fill('#risk-start-date', '2026-03-01');
  await app.click('生成风控报告');
  expect(app.has('#toast.error')).toBe(true);
  expect(app.text('#risk-range-label')).toBe('2026-02-10 至 2026-03-11 · 30 天');
});

test("an export without dates is named after the market's day, not the phone's", async () => {
  const app = await launchAs('REVIEWER', 'risk');
  // Honolulu runs ten hours behind UTC, so its day is still 10 March.
  const body = { timezone: 'Pacific/Honolulu' };
  callAs(app, 'OPERATOR', 'POST /api/admin/market-control', { body });
  await app.click('刷新数据');
  await app.fill('#risk-start-date', '');
  await app.fill('#risk-end-date', '');
  await app.click('导出风险事件 CSV');
  expect(lastDownload(app).name).toBe('风险事件-2026-02-09-2026-03-10.csv');
});
