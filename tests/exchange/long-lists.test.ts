/** A list of many rows reaches the host piece by piece. */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launchAs, openView, rowsOf, signIn } from './admin/console.ts';
import { callAs, MEMBER } from './requests.ts';
import { confirmSheet, listAs, openClient, POLL_MS } from './trade/member.ts';

/** Beside the one that the demo member has. */
const ORDERS = 90;
const NEW_ACCOUNTS = 100;

/** A tap that is answered before any timer runs. */
const tap = (app: AppDriver, target: string) => void app.session.call('__event', app.node(target).id, 'click');

/** How often each tree that was sent since the last call held a word. */
function countsSent(app: AppDriver, word: string): number[] {
  const counts = app.host.sent('render').map((tree) => JSON.stringify(tree).split(word).length - 1);
  app.host.forget();
  return counts;
}

test('the first orders can be used before the others are drawn, and a redraw shows no fewer than before', async () => {
  const app = await openClient('#/asset');
  const order = () => listAs(app, MEMBER, 'BUY', 1, '97.00');
  for (let count = 0; count < ORDERS; count++) order();
  await app.advance(POLL_MS);
  const shown = () => app.all('[data-cancel-order]').length;

  tap(app, '[data-asset-tab="ORDERS"]');
  expect(shown()).toBe(40);
  const newest = app.node('[data-cancel-order]').attrs['data-cancel-order'];
  tap(app, '[data-cancel-order]');
  expect(app.text('#action-sheet')).toContain(newest);
  expect(shown()).toBe(40);
  await confirmSheet(app);
  expect(shown()).toBe(ORDERS);

  app.host.keep('render');
  order();
  await app.advance(POLL_MS);
  expect(Math.min(...countsSent(app, '"data-cancel-order"'))).toBeGreaterThanOrEqual(ORDERS);
  expect(shown()).toBe(ORDERS + 1);
});

test('late rows are gated, found by the host, and not drawn once their view has been left', async () => {
  const app = await launchAs('AUDITOR');
  for (let count = 0; count < NEW_ACCOUNTS; count++) {
    const body = { fundAccount: `NEW${count}`, balance: '1.00' };
    const params = [callAs(app, 'OPERATOR', 'POST /api/admin/accounts', { body }).request_no];
    callAs(app, 'REVIEWER', 'POST /api/admin/approvals/:requestNo/approve', { params });
    callAs(app, 'REVIEWER', 'POST /api/admin/approvals/:requestNo/execute', { params });
  }
  await app.click('#refresh-button');
  app.host.keep('render');
  await openView(app, 'accounts');
  expect(rowsOf(app, 'account-table').length).toBeGreaterThan(NEW_ACCOUNTS);
  expect(countsSent(app, '"data-account-status"').every((count) => count === 0)).toBe(true);

  await signIn(app, 'OPERATOR', 'dashboard');
  tap(app, '.nav-item[data-view="accounts"]');
  expect(rowsOf(app, 'account-table')).toHaveLength(40);
  tap(app, '.nav-item[data-view="dashboard"]');
  countsSent(app, '');
  await app.advance(1);
  expect(countsSent(app, '')).toEqual([]);

  tap(app, '.nav-item[data-view="accounts"]');
  const page = app.session.call('__inspect');
  expect(page?.html?.match(/<button[^>]* data-account-status=/g)?.length).toBeGreaterThan(NEW_ACCOUNTS);
});
