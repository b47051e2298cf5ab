/*
 * Checks that views which are not on screen stay correct without being kept drawn: they take part
 * in loads, follow the current role and can be searched by the host. The tests change data with
 * `callAs`, let the page load while another view is open, and then show the hidden view or look
 * into it. Rendered trees, the page's HTML and the heap size serve as evidence, since the visible
 * text alone would not tell when a view was drawn.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launchMeddled, toastOf } from '../journeys.ts';
import { callAs } from '../requests.ts';
import { launchAs, openView, rowsOf, signIn } from './console.ts';

/**
 * Returns the number of the new transfer, a text that cannot be on the page before the next load.
 */
function deposit(app: AppDriver): string {
  const body = { fundAccount: 'DEMOBUY2', direction: 'DEPOSIT', amount: '10' };
  return callAs(app, 'OPERATOR', 'POST /api/admin/fund-transfers', { body }).transfer_no;
}

test.each([
  ['the sidebar', '.nav-item[data-view="accounts"]'],
  ['a search from another view', '[data-risk-account="DEMOBUY2"]'],
])('a view opened by %s is current and gated in its first tree', async (_way, control) => {
  // The accounts view is drawn for the operator first. A drawing kept from then would lack the new
  // transfer and still offer the status buttons.
  const app = await launchAs('OPERATOR', 'accounts');
  await openView(app, 'risk');
  const transferNo = deposit(app);
  await signIn(app, 'AUDITOR');

  app.host.keep('render');
  await app.click(control);
  const trees = app.host.sent('render').map((tree) => JSON.stringify(tree));
  // Takes the earliest tree that holds the panel, so a wrong drawing that is corrected a moment
  // later still fails.
  const first = trees.find((tree) => tree.includes('"data-panel":"accounts"'));
  expect(first).toContain(transferNo);
  expect(first).not.toContain('data-account-status');
});

test('a load fills the controls of a view that was never shown, and a later showing is as of that load', async () => {
  const app = await launchAs('OPERATOR');
  const loadedAt = app.text('#workbench-updated');
  await openView(app, 'settlement');
  expect(app.has('.selected-row')).toBe(false);

  await app.advance(30_000);
  // Five seconds without a load: the view opens at 10:00:35 but must show 10:00:30, the time of
  // its data.
  await app.advance(5_000);
  await openView(app, 'dashboard');
  expect([loadedAt, app.text('#workbench-updated')]).toEqual(['更新于 10:00:00', '更新于 10:00:30']);

  // The first load chose the report's dates, and they stay when the day changes.
  app.clock.jump(24 * 60 * 60_000);
  await app.click('#refresh-button');
  await openView(app, 'reports');
  expect(app.text('#report-range-label')).toContain('至 2026-03-11');
});

test('the host finds a hidden view’s content, current and gated', async () => {
  const app = await launchAs('AUDITOR');
  const transferNo = deposit(app);
  await app.click('#refresh-button');
  const page = await app.call('__inspect');
  expect(page?.text).toContain(transferNo);
  const buttons = page?.html?.match(/<button[^>]* data-account-status=[^>]*>/g);
  // All four buttons exist in the HTML, each marked as hidden, because the auditor may not use
  // them.
  expect(buttons).toEqual(Array(4).fill(expect.stringContaining(' hidden')));

  await signIn(app, 'OPERATOR', 'handovers');
  const body = { fundAccount: 'DEMOBUY2', stockCode: 'wuhu1', otcProp: '1', amount: 1, price: '100.00' };
  // The same button is sought on its own, below its table, below the shell, and as the second part
  // of a selector list whose first part matches nothing.
  for (const prefix of ['', '#entrust-table ', '#admin-shell ', '#toast > b, ']) {
    // Every round places a new order, so the dialog can show its number only if the hidden table
    // was drawn from the latest load.
    const { entrust_no } = callAs(app, 'OPERATOR', 'POST /api/admin/entrusts', { body });
    await app.click('#refresh-button');
    // The newest order comes first, and only the hidden view's new rows hold it.
    await app.call('__select', `${prefix}[data-cancel-order]`);
    expect(app.text('dialog')).toContain(entrust_no);
    await app.back();
  }
});

test('a long list takes memory only while it is shown, and comes back under its filter', async () => {
  const app = await launchAs('OPERATOR');
  for (let count = 0; count < 150; count++) deposit(app);
  // Measured after the deposits and before the refresh, so that growth counts what the page loads
  // and draws.
  const emptyHeap = app.session.heapSize();
  const growth = () => app.session.heapSize() - emptyHeap;
  await app.click('#refresh-button');
  const loaded = growth();

  await openView(app, 'accounts');
  await app.type('#fund-flow-search', 'demobuy2');
  const listed = app.text('[data-panel="accounts"]');
  const shown = growth();
  expect(rowsOf(app, 'fund-transfer-table')).toHaveLength(150);

  await openView(app, 'dashboard');
  // A search below an element that is in no view, or in another, has no need of the list.
  for (const selector of ['#toast > b', '#position-table b']) {
    await expect(app.call('__select', selector)).rejects.toThrow('Missing selector');
  }
  // The larger of the two hidden measurements, before the first showing and after leaving, must be
  // under half of what the shown list took.
  expect(Math.max(loaded, growth())).toBeLessThan(shown / 2);
  await openView(app, 'accounts');
  expect([app.field('#fund-flow-search').value, app.text('[data-panel="accounts"]')]).toEqual(['demobuy2', listed]);
});

test('a list that cannot be drawn is reported when its view is shown, and the rest is drawn and gated', async () => {
  // The getter throws when the number is read, so the row survives loading and breaks in drawing.
  // That is why the sign-in still reports success and the error waits for the view.
  const brokenRow = '{ get transfer_no() { throw new Error("记录已损坏"); } }';
  const answer = `async () => ({ ok: true, status: 200, json: async () => [${brokenRow}] })`;
  const app = await launchMeddled('admin', '/fund-transfers', answer);
  await signIn(app, 'AUDITOR');
  expect(toastOf(app)).toBe('数据已刷新');

  await openView(app, 'accounts');
  expect(app.text('#toast.error')).toBe('记录已损坏');
  expect(rowsOf(app, 'account-table')).toHaveLength(4);
  expect(rowsOf(app, 'fund-flow-table')).not.toEqual([]);
  expect(app.has('[data-account-status]')).toBe(false);
});
