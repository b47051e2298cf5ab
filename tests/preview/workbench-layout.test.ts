import { expect } from 'vitest';
import { browserTest } from '#launcher/testing/chromium.ts';
import { stillPage } from '#launcher/testing/screenshot.ts';
import { MARCH, serve } from '../business-model/operations/desk-steps.ts';
import { DEMO, openProjectPage, openWorkbench } from '../business-model/steps.ts';
import { layoutFaults } from './layout-faults.ts';

browserTest('large totals stay whole in the workbench, also two of them on a narrow phone', async () => {
  const app = await openWorkbench();
  const wallets = ['USD', 'EUR'].map((currency) => ({ currency, availableMinor: -123_456_789 }));
  serve(app, '/wallet-balances', wallets);
  serve(app, '/settlement-runs', [{ ...MARCH, id: 'run_1', totalEarningsMinor: -12_345_678 }]);
  await openProjectPage(app, DEMO.health, '结算与对账');
  // Amounts are in minor units, so -12_345_678 reads as -US$123,456.78. The two wallets share one
  // metric, joined by a slash, which makes it the longest text to fit.
  expect(app.texts('.metric strong').slice(1, 3)).toEqual(['-US$123,456.78', '-US$1,234,567.89 / -€1,234,567.89']);

  const page = await stillPage(app);
  for (const width of [320, 360, 375]) {
    await page.setViewportSize({ width, height: 720 });
    expect(await page.evaluate(layoutFaults), `${width} pixels`).toEqual([]);
  }
});
