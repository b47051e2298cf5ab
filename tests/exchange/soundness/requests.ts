import type { AdminAnswers } from '#exchange/backend/api/answers.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { testKeys } from '#launcher/testing/launch.ts';

export const MEMBER = 'DEMO1001';

export type Answer = ReturnType<AppDriver['request']>;

/** `route` reads "METHOD url". */
export function send(app: AppDriver, route: string, body: unknown, headers: Record<string, string>): Answer {
  const [method = '', url = ''] = route.split(' ');
  const json = JSON.stringify(body);
  return app.request(url, { method, headers: { 'content-type': 'application/json', ...headers }, body: json });
}

/** The code of a failure, in the legacy envelope or the contract's payload. Nothing for a success. */
export function failureCodeOf({ status, body }: Answer): string | undefined {
  if (status >= 400) return JSON.parse(body).error_code;
  return body.startsWith('{"is_success":"false"') ? JSON.parse(body).error_no : undefined;
}

export function readAsAdmin<Route extends keyof AdminAnswers>(app: AppDriver, route: Route): AdminAnswers[Route] {
  const answer = send(app, route, {}, { 'x-admin-key': testKeys().IXU_ADMIN_KEY });
  if (answer.status !== 200) throw new Error(`${route} answered ${answer.body}`);
  return JSON.parse(answer.body);
}

/** What the backend's own audits object to. The first includes those of ledger, auctions, logistics and returns. */
export function auditFindings(app: AppDriver): unknown[] {
  const { invalid, legacy, ledger_incomplete } = readAsAdmin(app, 'GET /api/admin/execution-batches').summary;
  const batches = { invalid, legacy, ledger_incomplete };
  return [
    ...readAsAdmin(app, 'GET /api/admin/audit').issues,
    ...readAsAdmin(app, 'GET /api/admin/audit-integrity').issues,
    ...Object.entries(batches).filter(([, count]) => count > 0),
  ];
}
