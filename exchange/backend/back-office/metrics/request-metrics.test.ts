/*
 * Checks the request metrics through both of their outputs, the snapshot and the Prometheus text.
 * `measure` sends three requests on one route through `begin` and `end`, moving the test clock in
 * between, so the durations are exact. The route holds a quote and a backslash to put the label
 * escaping to work.
 */
import { expect, it } from 'vitest';
import { passTime } from '../../testing/clock.ts';
import { listAlerts } from '../monitor/alerts.ts';
import { createTestOffice } from '../testing/office-fixture.ts';
import { RequestMetrics } from './request-metrics.ts';

function measure() {
  const office = createTestOffice();
  const metrics = new RequestMetrics();
  // The durations add up to 10 + 1 + 2000 = 2011 ms, and 2011 / 3 rounds to 670.333.
  for (const [statusCode, duration] of [
    [200, 10],
    [404, 1],
    [200, 2000],
  ] as const) {
    const startedAt = metrics.begin();
    passTime(duration);
    metrics.end({ method: 'get', route: '/a"b\\', statusCode, startedAt });
  }
  return { ...office, metrics };
}

it('counts requests by status and times them by route', () => {
  const route = { method: 'GET', route: '/a"b\\' };
  expect(measure().metrics.snapshot()).toMatchObject({
    inFlight: 0,
    totalRequests: 3,
    requests: [
      { ...route, statusCode: 200, count: 2 },
      { ...route, statusCode: 404, count: 1 },
    ],
    durations: [{ ...route, count: 3, sumMs: 2011, maxMs: 2000, averageMs: 670.333 }],
  });
});

it("writes Prometheus text with escaped labels and the exchange's present state", () => {
  const { db, service, metrics } = measure();
  // The cash is changed without a ledger entry, which turns the ledger's integrity gauge to 0.
  // BUY_ONLY counts as restricted but not as suspended.
  db.exec("UPDATE accounts SET trading_status = 'BUY_ONLY', cash_available = 1 WHERE fund_account = 'BUYER'");
  service.requestAdminApproval({ action: 'DEMO_RESET' });
  // Left without an `end`, so that one request is in flight.
  metrics.begin();
  const text = metrics.prometheus(service, { listAlerts: (input) => listAlerts(db, input) });

  expect(text.split('\n')).toEqual(
    expect.arrayContaining([
      String.raw`exchange_http_requests_total{method="GET",route="/a\"b\\",status="200"} 2`,
      String.raw`exchange_http_request_duration_ms_sum{method="GET",route="/a\"b\\"} 2011.000`,
      'exchange_http_requests_in_flight 1',
      'exchange_accounts 2',
      'exchange_accounts_trading_restricted 1',
      'exchange_accounts_suspended 0',
      'exchange_ledger_integrity_ok 0',
      'exchange_approval_requests_pending 1',
    ]),
  );
  // Twenty gauges from the exchange, plus requests in flight and uptime.
  expect(text.match(/ gauge\n/g)).toHaveLength(22);
  expect(text).toMatch(/\nexchange_process_uptime_seconds 2\n$/);
});
