/** Calls to the backend behind a front end's back, as another device would make them. */
import type { AdminAnswers, MemberAnswers } from '#exchange/backend/api/answers.ts';
import type { AdminRole } from '#exchange/backend/db/schema/control.ts';
import { type RouteArguments, resolveRoute } from '#exchange/clients/shared/requests.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { testKeys } from '#launcher/testing/launch.ts';

export const MEMBER = 'DEMO1001';

const KEY_SETTINGS = {
  SUPER_ADMIN: 'IXU_ADMIN_KEY',
  OPERATOR: 'IXU_OPERATOR_KEY',
  REVIEWER: 'IXU_REVIEWER_KEY',
  AUDITOR: 'IXU_AUDITOR_KEY',
} as const;

export const ROLES = Object.keys(KEY_SETTINGS) as AdminRole[];

export const keyOf = (role: AdminRole): string => testKeys()[KEY_SETTINGS[role]];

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

function sendAccepted(app: AppDriver, route: string, body: unknown, headers: Record<string, string> = {}) {
  const answer = send(app, route, body, headers);
  if (answer.status >= 300 || failureCodeOf(answer))
    throw new Error(`${route} answered ${answer.status}: ${answer.body}`);
  return JSON.parse(answer.body);
}

/** Calls as an administrator. The route types the answer, and a refusal throws. */
export function callAs<Route extends keyof AdminAnswers>(
  app: AppDriver,
  role: AdminRole,
  route: Route,
  { body, ...routeArguments }: RouteArguments & { body?: object } = {},
): AdminAnswers[Route] {
  const { method, address } = resolveRoute(route, routeArguments);
  return sendAccepted(app, `${method} ${address}`, body, { 'x-admin-key': keyOf(role) });
}

/** Calls as the demo member. The path types the answer, and a refusal throws. */
export function asMember<Path extends keyof MemberAnswers>(
  app: AppDriver,
  path: Path,
  fields = {},
): MemberAnswers[Path] {
  return sendAccepted(app, `POST ${path}`, { fund_account: MEMBER, ...fields });
}

/** Has the operator request a high-risk command, and the reviewer approve and execute it. */
export function underFourEyes(app: AppDriver, route: 'POST /api/admin/reset' | 'POST /api/admin/settlements/close') {
  const params = [callAs(app, 'OPERATOR', route).request_no];
  callAs(app, 'REVIEWER', 'POST /api/admin/approvals/:requestNo/approve', { params });
  return callAs(app, 'REVIEWER', 'POST /api/admin/approvals/:requestNo/execute', { params });
}
