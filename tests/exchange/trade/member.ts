import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch } from '#launcher/testing/launch.ts';
import { toastOf } from '../journeys.ts';
import { asMember, callAs } from '../requests.ts';

/** Long enough for the trade form's check to follow a change. */
export const CHECK_MS = 200;
export const POLL_MS = 10_000;

/** Starts the trading client at a route, such as "#/funds". */
export const openClient = (hash = '') => launch('trade', { config: { hash } });

export const isSheetOpen = (app: AppDriver) => app.has('#action-sheet');

export const confirmSheet = (app: AppDriver) => app.click('#sheet-confirm');

export const hashOf = (app: AppDriver) => ('hash' in app.tree ? app.tree.hash : '');

/** The label and value rows of the open sheet. */
export function sheetRows(app: AppDriver): Record<string, string> {
  const rows = app.all('#sheet-body .confirm-row');
  return Object.fromEntries(rows.map((row) => [row.firstElementChild?.textContent, row.lastElementChild?.textContent]));
}

/** How often the client or the test has asked the backend for a path. */
export const requestCount = (app: AppDriver, path: string) =>
  app.host.sent('route').filter((route) => route.path === path).length;

/** Confirms the open sheet and gives the toast that follows. */
export async function toastOnConfirm(app: AppDriver): Promise<string> {
  await confirmSheet(app);
  return toastOf(app);
}

export function listAs(app: AppDriver, fundAccount: string, side: 'BUY' | 'SELL', amount: number, price: string): void {
  const otcProp = side === 'BUY' ? 1 : 2;
  callAs(app, 'SUPER_ADMIN', 'POST /api/admin/entrusts', {
    body: { fundAccount, stockCode: 'wuhu1', otcProp, amount, price },
  });
}

export const cashOf = (app: AppDriver) => Number(asMember(app, '/619014.htm').available_balance);
