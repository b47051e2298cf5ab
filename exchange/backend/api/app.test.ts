/*
 * Tests the assembled application through its router: the published route list, who is refused
 * where, health and readiness, and the periodic maintenance. The access tests take their routes
 * from the contract document and send a request to each, so a newly added route is covered without
 * editing them. Placeholders in paths are filled with a dummy value, which works because the
 * refusal has to come before any lookup. The later tests damage data or move the fake clock and
 * then watch what the running application reports.
 */
import { describe, expect, it, vi } from 'vitest';
import { queryAll } from '../db/query.ts';
import { ADMIN_ROLES, type AdminRole } from '../db/schema/control.ts';
import { adminRoutes } from './admin/admin-routes.ts';
import { ROLE_PERMISSIONS } from './admin-auth.ts';
import type { ContractRoute } from './api-contract.ts';
import { compatRoutes } from './compat/compat-routes.ts';
import { createTestApp, keyOf, startApp, type TestApp } from './testing/test-app.ts';

/**
 * Turns `/api/admin/work-items/:workNo` into `/api/admin/work-items/X1`.
 */
const filled = (route: string) => route.replace(/:\w+/g, 'X1');

/**
 * Yields strings such as `POST /api/team/session`, the same form as the keys of `adminRoutes` and
 * the argument of `send`.
 */
async function contractRoutes({ send }: TestApp, prefix: string): Promise<string[]> {
  const routes: ContractRoute[] = (await send('GET /api/meta/contract')).json.routes;
  return routes.filter(({ path }) => path.startsWith(prefix)).map(({ method, path }) => `${method} ${path}`);
}

describe('the whole route list', () => {
  it('is published in the contract', async () => {
    const test = await createTestApp();
    const counts = ['/api/', '/api/admin/', '/api/team/', '/api/mobile/'].map(
      async (prefix) => (await contractRoutes(test, prefix)).length,
    );
    // The three groups add up to 179 (127 + 16 + 36); the one route left over is the contract's
    // own, `/api/meta/contract`. Adding or removing a route means changing these numbers.
    expect(await Promise.all(counts)).toEqual([180, 127, 16, 36]);
    expect(Object.keys(compatRoutes).filter((path) => path.endsWith('.htm'))).toHaveLength(79);
    expect(await contractRoutes(test, '/api/team/session')).toEqual([
      'DELETE /api/team/session',
      'POST /api/team/session',
    ]);
  });

  it('refuses the wrong caller on every guarded route', async () => {
    const test = await createTestApp();
    const refusal = async (route: string, body?: object, headers?: Record<string, string>) => {
      const { status, json } = await test.send(filled(route), body, headers);
      return `${status} ${json.error_code}`;
    };
    // Keyed by method and path, so the lookup below works with the contract's strings. A route
    // absent from the map yields undefined, and then just the roles holding `*` are spared the
    // refusal check.
    const permissions = new Map(Object.entries(adminRoutes).map(([route, { permission }]) => [route, permission]));

    for (const route of await contractRoutes(test, '/api/admin/')) {
      // Without a key the answer is `FORBIDDEN`; with a valid key of an unfit role it is
      // `RBAC_FORBIDDEN`, which shows that the key itself was recognised.
      expect(await refusal(route), route).toBe('403 FORBIDDEN');
      const needed = permissions.get(route);
      const unfit = ADMIN_ROLES.filter(
        (role) => !ROLE_PERMISSIONS[role].some((held) => held === '*' || held === needed),
      );
      for (const role of unfit) {
        expect(await refusal(route, {}, { 'x-admin-key': keyOf(role) }), route).toBe('403 RBAC_FORBIDDEN');
      }
    }
    for (const route of await contractRoutes(test, '/api/team/')) {
      // The session routes are where a caller obtains or ends a session, so they cannot be
      // expected to demand one.
      if (!route.endsWith('/session')) expect(await refusal(route), route).toBe('401 TEAM_SESSION_REQUIRED');
    }
    const numbered = Object.keys(compatRoutes).map((path) => `POST ${path}`);
    // The compatibility table also holds `/api/mobile/` paths that the contract lists, and the set
    // drops the routes that appear in both.
    for (const route of new Set([...numbered, ...(await contractRoutes(test, '/api/mobile/'))])) {
      if (route.endsWith('/receipt-share-qr')) continue;
      // The foreign account goes into both the query and the body, so the check holds wherever a
      // route reads it from.
      const foreign = await refusal(`${route}?account=DEMOSELL1`, { account: 'DEMOSELL1' });
      expect(foreign, route).toBe('403 ACCOUNT_ACCESS_DENIED');
    }
  });

  it('leaves the auditor and the reviewer no command but their own', async () => {
    const test = await createTestApp();
    const commandsOf = async (role: AdminRole) => {
      const admitted: string[] = [];
      for (const route of await contractRoutes(test, '/api/admin/')) {
        // The `^` binds to `GET` alone; the other two alternatives match anywhere in the route.
        // Reads, single work items and shift routes are thereby left out of the comparison.
        if (/^GET|work-items\/|shift-/.test(route)) continue;
        const { json } = await test.asAdmin(role, filled(route));
        // Any other outcome counts as admitted, even a failure to find `X1`, since the request
        // then got past the role check. A command with a method other than POST would keep its
        // full name in the list.
        if (json.error_code !== 'RBAC_FORBIDDEN') admitted.push(route.replace('POST /api/admin/', ''));
      }
      return admitted;
    };
    expect(await commandsOf('AUDITOR')).toEqual(['backups/:fileName/validate', 'team-network/preview']);
    expect(await commandsOf('REVIEWER')).toEqual([
      'approvals/:requestNo/approve',
      'approvals/:requestNo/execute',
      'approvals/:requestNo/reject',
      'backups/:fileName/validate',
      'team-alerts/:alertNo/status',
      'team-network/preview',
    ]);
  });
});

it('serves health, readiness, metrics and the redirects without a key', async () => {
  const { send } = await createTestApp({ monitorIntervalMs: 1000, outboxIntervalMs: undefined });
  // The configured 1000 ms and the undefined interval both come out as 5000 ms.
  expect((await send('GET /health')).json).toMatchObject({
    default_account: 'DEMO1001',
    scheduler: {
      monitor_interval_ms: 5000,
      outbox_interval_ms: 5000,
      auto_backup_enabled: false,
      backup_interval_hours: 24,
    },
  });
  expect(await send('GET /health/ready')).toMatchObject({ status: 200, json: { ok: true, critical_count: 0 } });
  expect(await send('GET /')).toMatchObject({ status: 302, headers: { location: '/h5/' }, body: '' });
  // This request has to precede the metrics call. It is refused for want of a key, yet still
  // counted, under the route's pattern and not under `W1`, so ids do not multiply the labels.
  await send('GET /api/admin/work-items/W1');
  expect((await send('GET /metrics')).body).toContain('route="/api/admin/work-items/:workNo"');
});

it.each([
  ['LEDGER_INTEGRITY', "UPDATE accounts SET cash_available = cash_available + 1 WHERE fund_account = 'DEMO1001'"],
  ['AUCTION_INVENTORY_INTEGRITY', 'UPDATE auction_activities SET trade_success_num = share_num'],
  ['LOGISTICS_INTEGRITY', 'DELETE FROM logistics_events'],
])('is not ready while the monitor finds %s', async (code, damage) => {
  const { app, send } = await createTestApp();
  app.db.exec(damage);
  // `toMatchObject` compares array lengths, so each kind of damage must raise exactly one critical
  // alert, the one named.
  expect(await send('GET /health/ready')).toMatchObject({
    status: 503,
    json: { ok: false, critical_alerts: [{ code }] },
  });
});

it('keeps up its maintenance after a failed pass, until it is closed', async () => {
  const { app, host } = await createTestApp();
  const lastEvaluation = () => app.operationsMonitor.summary().lastEvaluation;
  const atStart = lastEvaluation();

  // `fail` makes the queries fail until the function it returns is called. One minute passes in
  // each state, so a pass that threw must not have ended the schedule.
  const repair = host.fail('sqlQuery');
  await vi.advanceTimersByTimeAsync(60_000);
  repair();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(lastEvaluation()).not.toEqual(atStart);

  await app.close();
  // A timer left behind would run against a database that is already closed.
  expect(vi.getTimerCount()).toBe(0);
});

it('gives a month that begins while it runs what a start would give it', async () => {
  const { app } = await createTestApp();
  const rowsOf = (table: string) => queryAll(app.db, `SELECT * FROM ${table}`);
  const monthly = () =>
    ['team_dividend_schemes', 'team_goals', 'team_goal_events', 'team_operating_funnels'].map(rowsOf);
  vi.setSystemTime('2026-04-01T00:00:00Z');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(app.teamNetwork.dividendSchemeRecords('TL1000')).toMatchObject([
    { scheme_no: 'DIV-2026-04-V1', status: 'ACTIVE' },
  ]);

  // The rows made by the running application are compared with those found after a fresh start in
  // the same month: the start must neither add nor alter any.
  const running = monthly();
  await startApp();
  expect(monthly()).toEqual(running);
});
