/*
 * Drives the administrator API through a test app, sending requests under different roles and
 * checking the answers, the audit trail and the state of the service. Several tests make chosen
 * SQL statements fail, to show that an answer stays true to what the command did even when its
 * bookkeeping could not be stored. Others follow high-risk requests from filing to execution, and
 * check exports, input filtering and the plain lists.
 */
import { describe, expect, it } from 'vitest';
import { createTestApp, MEMBER, type TestApp } from '../testing/test-app.ts';
import { sanitizedAuditDetail } from './audit-detail.ts';

const DEPOSIT = { fundAccount: MEMBER, direction: 'DEPOSIT', amount: '10.00' };

describe('the audit', () => {
  it('records each outcome of a command, and no read', async () => {
    const { send, asAdmin, auditTrail } = await createTestApp();
    await send('GET /api/admin/state');
    // Sent without a role, so it is denied before any command runs. The three deposits that follow
    // fail on the role's permission, fail on the amount, and succeed.
    await send('POST /api/admin/fund-transfers', DEPOSIT);
    await asAdmin('AUDITOR', 'POST /api/admin/fund-transfers', DEPOSIT);
    await asAdmin('OPERATOR', 'POST /api/admin/fund-transfers', { ...DEPOSIT, amount: 'ten' });
    await asAdmin('OPERATOR', 'POST /api/admin/fund-transfers', { ...DEPOSIT, idempotencyKey: 'hidden' });

    // The trail comes newest first; reversing it gives the order of sending. The target is the
    // member even for denied attempts, because it is read from the request and not from a result.
    const trail = (await auditTrail()).reverse();
    expect(trail.map(({ actor, outcome, error_code, target }) => [actor, outcome, error_code, target])).toEqual([
      ['unauthenticated', 'DENIED', 'FORBIDDEN', MEMBER],
      ['local-auditor', 'DENIED', 'RBAC_FORBIDDEN', MEMBER],
      ['local-operator', 'REJECTED', 'INVALID_MONEY', MEMBER],
      ['local-operator', 'SUCCESS', null, MEMBER],
    ]);
    // `idempotencyKey` contains "key", so the audit detail redacts its value.
    expect(JSON.stringify(trail)).not.toContain('hidden');
  });

  it('answers a command truly when its event cannot be written, and writes the event later', async () => {
    const { host, asAdmin, auditTrail } = await createTestApp();
    const deposit = (amount: string) => asAdmin('OPERATOR', 'POST /api/admin/fund-transfers', { ...DEPOSIT, amount });
    // Fails each statement that mentions the audit table until `repair` is called, while the
    // deposit's own statements still run.
    const repair = host.fail('sqlQuery', ({ sql }) => sql.includes('admin_audit_events'));
    expect((await deposit('10.00')).status).toBe(200);
    expect((await deposit('ten')).json.error_code).toBe('INVALID_MONEY');
    repair();
    // Newest first again, so the success was written before the rejection. The second request
    // retried the first event, failed, and queued it again ahead of its own.
    expect((await auditTrail()).map(({ outcome }) => outcome)).toEqual(['REJECTED', 'SUCCESS']);
  });

  it('shortens the top of a body and hides secrets at every depth', () => {
    // Puts the value below five names. The body is level 0 and the object under `e` is level 5,
    // where shortening stops, so the inner 600-character text stays whole while `note` is cut to
    // 500.
    const nest = (value: object) => ({ a: { b: { c: { d: { e: value } } } } });
    const long = 'x'.repeat(600);
    const body = { note: long, items: Array(40).fill(1), id_card: '1', ...nest({ long, recipientMobile: '1' }) };
    expect(sanitizedAuditDetail(body)).toEqual({
      note: long.slice(0, 500),
      items: Array(30).fill(1),
      id_card: '[REDACTED]',
      ...nest({ long, recipientMobile: '[REDACTED]' }),
    });
  });

  it('shows an operator their own events only', async () => {
    const { asAdmin, auditTrail } = await createTestApp();
    await asAdmin('SUPER_ADMIN', 'POST /api/admin/alerts/evaluate');
    // Read before the operator does anything, so this event belongs to the super administrator.
    const [foreign] = await auditTrail();
    await asAdmin('OPERATOR', 'POST /api/admin/alerts/evaluate');

    for (const view of ['audit-events', 'audit-center', 'audit-events.csv']) {
      // Asks for another administrator's events by name. For the operator the scope overrides the
      // filter; for the auditor the filter holds.
      const route = `GET /api/admin/${view}?actor=local-admin`;
      const { body } = await asAdmin('OPERATOR', route);
      expect([body.includes('local-operator'), body.includes('local-admin')], view).toEqual([true, false]);
      expect((await asAdmin('AUDITOR', route)).body).toContain('local-admin');
    }
    const verify = `GET /api/admin/audit-events/${foreign?.id}/verify`;
    // The operator gets 404 and not 403, as if the event did not exist.
    expect([(await asAdmin('OPERATOR', verify)).status, (await asAdmin('AUDITOR', verify)).status]).toEqual([404, 200]);
  });
});

describe('four eyes', () => {
  it('files one request for a key, even when the first try fails at its last write', async () => {
    const { host, asAdmin } = await createTestApp();
    const file = () => asAdmin('OPERATOR', 'POST /api/admin/reset', {}, { 'x-idempotency-key': 'once' });
    // Breaks the write of the idempotency record. The request filed before it has to roll back as
    // well, or the second try would leave two approvals in the list.
    const repair = host.fail('sqlQuery', ({ sql }) => sql.includes('INTO idempotency_records'));
    expect((await file()).json.ok).toBe(false);
    repair();
    await file();
    expect((await asAdmin('OPERATOR', 'GET /api/admin/approvals')).json).toHaveLength(1);
  });

  // Files as operator, approves and executes as reviewer, then tries to execute again, which has
  // to be refused whether the first execution succeeded or failed. Returns the answer to the first
  // execution.
  async function approveAndExecute({ asAdmin }: TestApp, route: string, body: object) {
    const filed = await asAdmin('OPERATOR', route, body);
    expect(filed).toMatchObject({ status: 202, json: { status: 'PENDING' } });
    const approval = `POST /api/admin/approvals/${filed.json.request_no}`;
    await asAdmin('REVIEWER', `${approval}/approve`);
    const executed = await asAdmin('REVIEWER', `${approval}/execute`);
    expect((await asAdmin('REVIEWER', `${approval}/execute`)).json.error_code).toBe('APPROVAL_NOT_EXECUTABLE');
    return executed;
  }

  it('changes accounts and positions only through an executed approval', async () => {
    const test = await createTestApp();
    const account = await approveAndExecute(test, 'POST /api/admin/accounts', { fundAccount: 'NEW1', balance: '5.00' });
    // The balance is sent as a decimal string and kept in hundredths: `5.00` becomes 500.
    expect(account.json).toMatchObject({ approval: { status: 'EXECUTED' }, result: { cash_available: 500 } });
    const holding = { fundAccount: 'NEW1', stockCode: 'DDD', amount: 7 };
    expect((await approveAndExecute(test, 'POST /api/admin/positions', holding)).json.result.current_amount).toBe(7);
  });

  it.each([
    ['5.00', 200, { approval: { status: 'EXECUTING' }, result: { cash_available: 500 } }, 'SUCCESS', null],
    ['five', 400, { error_code: 'INVALID_MONEY' }, 'REJECTED', 'INVALID_MONEY'],
  ])(
    'answers a balance of %s truly when the outcome cannot be stored',
    async (balance, status, json, outcome, code) => {
      const test = await createTestApp();
      // Hits the update that stores the outcome, so the command itself has already succeeded or
      // failed by then.
      test.host.fail('sqlQuery', ({ sql }) => /UPDATE admin_approval_requests .*executed_at/.test(sql));
      const executed = await approveAndExecute(test, 'POST /api/admin/accounts', { fundAccount: 'NEW1', balance });
      expect(executed).toMatchObject({ status, json });
      // The newest event is the refused second execution from the helper, so the first execution
      // is the one after it.
      const [, firstExecution] = await test.auditTrail();
      expect(firstExecution).toMatchObject({ action: 'APPROVAL_EXECUTE', outcome, error_code: code });
      // The request is left `EXECUTING`, which is why the helper's second execution was refused.
      expect(test.app.service.listAdminApprovals()).toMatchObject([{ status: 'EXECUTING' }]);
    },
  );

  it('files nothing for a body that is no record', async () => {
    const { app, asAdmin } = await createTestApp();
    expect((await asAdmin('OPERATOR', 'POST /api/admin/accounts', [])).json.error_code).toBe(
      'APPROVAL_PAYLOAD_INVALID',
    );
    expect(app.service.listAdminApprovals()).toEqual([]);
  });

  // The padded account and the lower-case stock code check that the lookups for open orders trim
  // and ignore case as the commands do.
  it.each([
    ['accounts', { fundAccount: ' DEMOBUY2 ', balance: '1.00' }, 'ACTIVE_BUY_ENTRUST_EXISTS'],
    ['positions', { fundAccount: 'DEMOSELL1', stockCode: 'ddd', amount: 1 }, 'ACTIVE_SELL_ENTRUST_EXISTS'],
    ['positions', { fundAccount: MEMBER, stockCode: 'WUHU1', amount: 1 }, 'ACTIVE_PICKUP_EXISTS'],
    ['settlements/close', { businessDate: '20260312' }, 'SETTLEMENT_DATE_MISMATCH'],
  ])('leaves %s %j failed with %s', async (path, body, code) => {
    const test = await createTestApp();
    const executed = await approveAndExecute(test, `POST /api/admin/${path}`, body);
    expect(executed).toMatchObject({ status: 409, json: { error_code: code } });
    expect(test.app.service.listAdminApprovals()).toMatchObject([{ status: 'FAILED', error_code: code }]);
    // A refused command must leave the books in balance.
    expect(test.app.service.audit().ok).toBe(true);
  });
});

it('sends exports as files, and a failed one as an error', async () => {
  const { asAdmin, auditTrail } = await createTestApp();
  const report = await asAdmin('AUDITOR', 'GET /api/admin/operating-report.csv');
  // The byte order mark at the start lets spreadsheet programs recognise the file as UTF-8.
  expect(report.body).toMatch(/^\uFEFF业务日期,/);
  expect(report.headers).toMatchObject({
    'content-type': 'text/csv; charset=utf-8',
    'content-disposition': 'attachment; filename="operating-report-2026-03-13.csv"',
  });

  // The range is too long for a report. The answer must not carry the attachment header, or a
  // browser would save the error as a file.
  const failed = await asAdmin('AUDITOR', 'GET /api/admin/operating-report.csv?startDate=2020-01-01');
  expect([failed.json.error_code, failed.headers['content-disposition']]).toEqual([
    'REPORT_RANGE_TOO_LARGE',
    undefined,
  ]);
  // Exports are audited although they are GET requests.
  expect((await auditTrail()).map(({ outcome }) => outcome)).toEqual(['REJECTED', 'SUCCESS']);
});

it('passes a command only what its route allows', async () => {
  const { app, asAdmin } = await createTestApp();
  const transferNo = async (body: object, headers?: Record<string, string>) =>
    (await asAdmin('OPERATOR', 'POST /api/admin/fund-transfers', { ...DEPOSIT, ...body }, headers)).json.transfer_no;
  // The same header key twice yields one transfer. A key in the body, as in the next check, does
  // not count, and two transfers are made.
  expect(await transferNo({}, { 'x-idempotency-key': 'k' })).toBe(await transferNo({}, { 'x-idempotency-key': 'k' }));
  expect(await transferNo({ idempotencyKey: 'b' })).not.toBe(await transferNo({ idempotencyKey: 'b' }));

  // The account in the path wins over the one in the body.
  const profile = await asAdmin('OPERATOR', `POST /api/admin/customers/${MEMBER}`, { fundAccount: 'DEMOSELL1' });
  expect(profile.json.fund_account).toBe(MEMBER);

  // With trading switched off, the `skipMarketControl` flag in the order must not get it through.
  app.service.configureMarketControl({ tradingEnabled: false });
  const order = {
    fundAccount: MEMBER,
    stockCode: 'DDD',
    amount: 1,
    price: '88.00',
    otcProp: 1,
    skipMarketControl: true,
  };
  expect((await asAdmin('OPERATOR', 'POST /api/admin/entrusts', order)).json.ok).toBe(false);
});

it('answers every list and the team centre', async () => {
  const { app, asAdmin } = await createTestApp();
  // Only paths without a parameter, as there is no id to put into the others.
  const reads = app.apiContractRegistry.filter(
    ({ method, path }) => method === 'GET' && /^\/api\/admin\/[^:]+$/.test(path),
  );
  for (const { path } of reads) {
    expect((await asAdmin('SUPER_ADMIN', `GET ${path}?role=OPERATOR&fundAccount=${MEMBER}`)).status, path).toBe(200);
  }
  const centre = () => asAdmin('AUDITOR', 'GET /api/admin/team-center?scope=TL1100');
  expect(await centre()).toMatchObject({
    headers: { 'x-team-center-cache': 'MISS' },
    json: { selected_scope_id: 'TL1100' },
  });
  // Repeating the same read finds the answer that the first one left in the cache.
  expect((await centre()).headers['x-team-center-cache']).toBe('HIT');
});
