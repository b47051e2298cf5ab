import type Database from 'better-sqlite3';
import { adminRoutes } from '#exchange/backend/api/admin/admin-routes.ts';
import type { AdminRoute } from '#exchange/backend/api/admin/route-kinds.ts';
import type { ContractRoute } from '#exchange/backend/api/api-contract.ts';
import { compatRoutes } from '#exchange/backend/api/compat/compat-routes.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase, testKeys } from '#launcher/testing/launch.ts';
import { type Answer, failureCodeOf, send } from '../../requests.ts';
import type { Attack, Slots } from './attacks.ts';
import { type Sample, Stored } from './samples.ts';

/** It cannot stream in the app, and answers 500 whatever it is sent. */
const STREAM_ROUTE = 'GET /api/mobile/market-stream';
const KEYLESS_ROUTES = ['GET /health', 'GET /health/ready', 'GET /metrics'];

const AUDITED_ROUTES = Object.entries<AdminRoute>(adminRoutes).flatMap(([route, { audit }]) => (audit ? route : []));

const UNPLANNED_CODE = /^(-1$|SQLITE|INTERNAL_ERROR|ADMIN_OPERATION_FAILED)/;
const INSIDES = /SQLITE_|constraint failed|no such (table|column)|syntax error|exchange-backend\.js/;
const PAYLOAD_FIELDS = ['ok', 'error_code', 'message', 'retryable', 'request_id', 'api_version'];
const ENVELOPE_FIELDS = ['is_success', 'error_no', 'error_info'];

/** What is wrong with an answer, if anything. A refusal is not wrong when it is one of the backend's own. */
function faultOf(answer: Answer): string | undefined {
  if (INSIDES.test(answer.body)) return 'shows its insides';
  const code = failureCodeOf(answer);
  if (answer.status < 400 && !code) return undefined;
  const failure = JSON.parse(answer.body);
  const isWellFormed = [PAYLOAD_FIELDS, ENVELOPE_FIELDS].some((names) => names.every((name) => name in failure));
  if (!code || !isWellFormed) return 'is malformed';
  // The backend's own messages are Chinese or repeat the code; the engine's are English.
  const message = failure.message ?? failure.error_info;
  const isOwn = !UNPLANNED_CODE.test(code) && (message === code || /\p{Script=Han}/u.test(message));
  return isOwn && answer.status < 500 ? undefined : 'is an unplanned failure';
}

/** A running backend, called with every right at once, and what was found wrong with its answers. */
export class Target {
  readonly findings: string[] = [];
  private readonly database: Database.Database;
  private readonly teamToken: string;

  constructor(readonly app: AppDriver) {
    this.database = openExchangeDatabase(app);
    const session = send(app, 'POST /api/team/session', { access_key: testKeys().IXU_TEAM_LEADER_KEY }, {});
    this.teamToken = JSON.parse(session.body).token;
  }

  /** Those of the contract, the numbered endpoints and the probes. */
  routes(): string[] {
    const contract: ContractRoute[] = JSON.parse(this.app.request('/api/meta/contract').body).routes;
    const routes = new Set([
      ...contract.map(({ method, path }) => `${method} ${path}`),
      ...Object.keys(compatRoutes).map((path) => `POST ${path}`),
      ...KEYLESS_ROUTES,
    ]);
    return [...routes].filter((route) => route !== STREAM_ROUTE);
  }

  slotsOf(sample: Sample): Slots {
    const lookUp = (_: string, value: unknown) =>
      value instanceof Stored ? (this.database.prepare(value.sql).pluck().get() ?? 'NONE') : value;
    const given = Object.entries(sample).filter(([, value]) => value !== undefined);
    return Object.fromEntries(given.map(([name, value]) => [name, JSON.stringify(value, lookUp)]));
  }

  send(route: string, { url, body, label }: Attack): Answer | undefined {
    const report = (finding: string) => this.findings.push(`${route} with ${label}: ${finding.slice(0, 240)}`);
    const auditedBefore = this.auditedCount();
    try {
      const answer = this.app.request(url, { method: route.split(' ')[0] ?? '', headers: this.headers(route), body });
      const fault = faultOf(answer);
      if (fault) report(`the answer ${fault}: ${answer.body}`);
      if (this.app.session.hasOpenTransaction()) report('a transaction is open');
      const wasRouted = !/API_ROUTE_NOT_FOUND/.test(answer.body) && !url.split('?')[0]?.endsWith('/');
      if (wasRouted && AUDITED_ROUTES.includes(route) && this.auditedCount() === auditedBefore) report('not audited');
      return answer;
    } catch (error) {
      report(`no answer: ${error}`);
      return undefined;
    } finally {
      this.app.host.forget();
    }
  }

  pendingApprovals(): string[] {
    const sql = "SELECT request_no FROM admin_approval_requests WHERE status = 'PENDING' ORDER BY rowid";
    return this.database.prepare<[], string>(sql).pluck().all();
  }

  private auditedCount(): unknown {
    return this.database.prepare('SELECT MAX(id) FROM admin_audit_events').pluck().get();
  }

  private headers(route: string): Record<string, string> {
    const { IXU_ADMIN_KEY, IXU_REVIEWER_KEY } = testKeys();
    return {
      'content-type': 'application/json',
      'x-admin-key': route.includes('/approvals/') ? IXU_REVIEWER_KEY : IXU_ADMIN_KEY,
      authorization: route === 'DELETE /api/team/session' ? '' : `Bearer ${this.teamToken}`,
    };
  }
}
