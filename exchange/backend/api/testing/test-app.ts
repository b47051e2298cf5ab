/*
 * Builds a complete backend for API tests and wraps it in a small client. createTestApp prepares
 * the host and the clock and then starts the app; startApp alone starts another one on the same
 * store. The client's helpers all go through send, which injects requests into the app without a
 * network port.
 */
import { onTestFinished, vi } from 'vitest';
import { installTestHost } from '#launcher/testing/test-host.ts';
import type { AdminRole } from '../../db/schema/control.ts';
import { FRIDAY_MORNING } from '../../testing/clock.ts';
import type { AdminAnswers, MemberAnswers, MemberData } from '../answers.ts';
import { type App, buildApp } from '../app.ts';
import { type BackendConfig, IN_APP_CONFIG } from '../config.ts';

export const MEMBER = 'DEMO1001';
export const LEADER_KEY = 'test-leader-key';

/**
 * The configuration and asAdmin both derive keys here, so a role's key matches on both sides.
 */
export const keyOf = (role: AdminRole) => `test-key-of-${role}`;

const TEST_CONFIG: BackendConfig = {
  ...IN_APP_CONFIG,
  adminKey: keyOf('SUPER_ADMIN'),
  operatorKey: keyOf('OPERATOR'),
  reviewerKey: keyOf('REVIEWER'),
  auditorKey: keyOf('AUDITOR'),
  teamLeaderKey: LEADER_KEY,
  teamDemoIdentities: false,
};

/** Starts a backend on the running test's store. A second call is a restart. */
export async function startApp(config: Partial<BackendConfig> = {}) {
  // Settings given by the test win over the defaults. The injected fetch always rejects, so code
  // that uses it meets a failed connection.
  const app = await buildApp({ ...TEST_CONFIG, ...config }, { fetchImpl: () => Promise.reject(new Error('offline')) });
  return { app, ...clientOf(app) };
}

/** The whole backend with its demo data, on real SQLite and a fake clock that starts on a Friday morning. */
export async function createTestApp(config: Partial<BackendConfig> = {}) {
  const host = installTestHost();
  // The clock is set before the app is built, so startup already sees the fake time.
  vi.useFakeTimers({ now: new Date(FRIDAY_MORNING) });
  // Runs whether the test passes or fails, so a fake clock does not leak into the next one.
  onTestFinished(() => void vi.useRealTimers());
  return { host, ...(await startApp(config)) };
}

export type TestApp = Awaited<ReturnType<typeof createTestApp>>;

function clientOf(app: App) {
  /** `route` reads "METHOD url". `json` is absent for an answer that is not JSON. */
  async function send(route: string, payload?: object, headers: Record<string, string> = {}) {
    const [method, url = ''] = route.split(' ');
    const answer = await app.inject({ method, url, payload, headers });
    // Only a body that starts with a bracket or brace is parsed; plain text would make JSON.parse
    // throw.
    return { ...answer, json: /^[[{]/.test(answer.body) ? JSON.parse(answer.body) : undefined };
  }

  const asAdmin = (role: AdminRole, route: string, body?: object, headers?: Record<string, string>) =>
    send(route, body, { 'x-admin-key': keyOf(role), ...headers });

  /** A member request that must succeed. */
  async function member<Path extends keyof MemberAnswers>(path: Path, body?: object): Promise<MemberAnswers[Path]> {
    const { json } = await send(`POST ${path}`, body);
    // The flag is the text "false", not a boolean, so a test for truthiness would miss the
    // failure.
    if (json.is_success === 'false') throw new Error(`${path}: ${json.error_no} ${json.error_info}`);
    return json;
  }

  async function memberData<Path extends keyof MemberAnswers>(path: Path, body?: object): Promise<MemberData<Path>> {
    // The data field is itself a JSON text inside the parsed answer, hence the second parse.
    return JSON.parse(Object(await member(path, body)).data);
  }

  const memberRefusal = async (path: keyof MemberAnswers, body?: object): Promise<string> =>
    (await send(`POST ${path}`, body)).json.error_no;

  const auditTrail = async (): Promise<AdminAnswers['GET /api/admin/audit-events']> =>
    (await asAdmin('AUDITOR', 'GET /api/admin/audit-events?limit=500')).json;

  return { send, asAdmin, member, memberData, memberRefusal, auditTrail };
}
