/*
 * Checks the business report and its date range: generating, refusing, exporting and charting, and
 * how a load treats dates that cannot be used. The common rule is that a refused range is reported
 * while the last good report stays on screen. Ranges count both their first and last day.
 */
import { expect, test } from 'vitest';
import { lastDownload, toastOf } from '../journeys.ts';
import { callAs } from '../requests.ts';
import { launchAs, openView, rowsOf, submitForm } from './console.ts';

test('the report follows its dates, keeps the last one when they are refused, and is exported under them', async () => {
  const app = await launchAs('AUDITOR', 'reports');
  const generate = async (start: string, end: string) => {
    await app.fill('开始日期', start);
    await app.fill('结束日期', end);
    await app.click('生成报表');
    return toastOf(app);
  };
  expect(app.text('#report-range-label')).toBe('2026-02-10 至 2026-03-11 · 30 天');
  expect(app.text('#report-audit-status')).toBe('报表口径已核对');

  // An empty start is filled in so that 30 days end on the given date: 1 to 30 January.
  expect(await generate('', '2025-01-30')).toBe('经营报表已生成：30 个自然日');
  expect(app.field('开始日期').value).toBe('2025-01-01');
  const charted = app.texts('.report-trend-row > span');
  // The chart is limited to the last 14 of the 30 days, 17 to 30 January.
  expect([charted.length, charted[0], charted.at(-1)]).toEqual([14, '01-17', '01-30']);
  expect(app.text('#report-product-ranking')).toBe('当前日期范围暂无成交拍品');

  await app.click('导出日报 CSV');
  expect(lastDownload(app)).toEqual({
    name: '经营日报-2025-01-01-2025-01-30.csv',
    text: expect.stringContaining('2025-01-30'),
  });

  expect(await generate('2025-02-01', '2025-01-30')).toBe('报表开始日期不能晚于结束日期');
  // The 30 rows of the earlier report are still there after the refusal.
  expect(rowsOf(app, 'report-day-table')).toHaveLength(30);
});

test('a refused range is told beside its dates, and a load goes on with the report that is shown', async () => {
  const app = await launchAs('OPERATOR', 'reports');
  const range = app.text('#report-range-label');
  // One day after the end date, and not generated, so the next load is what meets the bad range.
  await app.fill('#report-start-date', '2026-03-12');
  await openView(app, 'risk');
  await app.fill('#risk-start-date', '2024-01-01');

  await openView(app, 'accounts');
  await app.click('模拟划转');
  // Submitting sets off a load while both ranges are unusable. The new transfer must arrive all
  // the same.
  expect(await submitForm(app, { fundAccount: 'DEMOBUY2', amount: '10' })).toContain('已入账');
  expect(rowsOf(app, 'fund-transfer-table')).toHaveLength(1);
  await openView(app, 'risk');
  expect(app.text('#risk-range-refusal')).toBe('风控统计单次最多查询 366 天');
  await openView(app, 'reports');
  expect(app.text('#report-range-refusal')).toBe('报表开始日期不能晚于结束日期');
  expect(app.text('#report-range-label')).toBe(range);

  await app.fill('#report-start-date', '2026-03-01');
  // A usable date clears the refusal at once, before any new load.
  expect(app.text('#report-range-refusal')).toBe('');
  await app.click('刷新数据');
  expect(app.text('#report-range-label')).toBe('2026-03-01 至 2026-03-11 · 11 天');
});

test('a day on which more is withdrawn than deposited is charted as an outflow', async () => {
  const app = await launchAs('OPERATOR', 'reports');
  // Moves on to 12 March, so that the withdrawal falls on a day of its own.
  app.clock.jump(24 * 3_600_000);
  const body = { fundAccount: 'DEMO1001', direction: 'WITHDRAW', amount: '1200.50' };
  callAs(app, 'OPERATOR', 'POST /api/admin/fund-transfers', { body });
  await app.fill('结束日期', '2026-03-12');
  await app.click('生成报表');
  // The row's texts run together without separators. The amount carries a true minus sign, not a
  // hyphen.
  expect(app.texts('.report-trend-row:has(.outflow)')).toEqual(['03-12¥0.00−¥1,200.50']);
});
