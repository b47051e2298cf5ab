/*
 * Tests the command wrappers and the outbox against a fresh test exchange in each case. The
 * command tests follow one key through repeats, conflicts and scopes, then check what a refusal
 * rolls back and what it leaves behind. The outbox tests alter stored rows by plain SQL, since the
 * service offers no such change, and then read them through the service.
 */
import { describe, expect, test } from 'vitest';
import { invariant } from '../domain/errors.ts';
import { BUYER, createTestExchange, refusalOf } from '../testing/exchange-fixture.ts';
import { memberCommand, runCommand } from './commands.ts';
import { riskEventLevel } from './risk-events.ts';

describe('commands', () => {
  test('a key runs its command once in a scope, and is bound to its request', () => {
    const { exchange } = createTestExchange();
    // Counts real executions, so a replayed answer can be told from a second run.
    let runs = 0;
    const run = (scope: string, key: string, request: object) =>
      runCommand(exchange, { scope, key, request }, () => ({ run: ++runs }));

    expect(run('A', 'key', { a: 1, b: 2 })).toEqual({ run: 1 });
    // Blanks around the key and the order of the request's fields make no difference: the answer
    // is still that of run 1. Dropping `b` does change the request, and the same key is then
    // refused.
    expect(run('A', ' key ', { b: 2, a: 1 })).toEqual({ run: 1 });
    expect(refusalOf(() => run('A', 'key', { a: 1 }))).toMatchObject({ code: 'IDEMPOTENCY_CONFLICT', statusCode: 409 });
    expect(refusalOf(() => run('A', 'k'.repeat(201), {})).code).toBe('INVALID_IDEMPOTENCY_KEY');
    // The count goes on at 2, so neither refusal above reached the operation. Scope B has its own
    // keys, and a blank key counts as none, which is why it runs twice.
    expect([run('B', 'key', {}), run('A', ' ', {}), run('A', ' ', {})]).toEqual([{ run: 2 }, { run: 3 }, { run: 4 }]);
  });

  test('a refused member command leaves its risk event and nothing else', () => {
    const { exchange, service, countRows } = createTestExchange();
    const command = {
      scope: 'PICKUP',
      key: 'key',
      request: { idCard: '110101199001011234' },
      risk: { operation: 'PICKUP_APPLY', fundAccount: BUYER },
    };
    const refusal = refusalOf(() =>
      memberCommand(exchange, command, () => {
        // Written before the refusal, so the zero count of messages below shows a rollback and not
        // merely a write that was never reached.
        service.insertMessage({ fundAccount: BUYER, subject: '标题', text: '内容' });
        invariant(false, 'INSUFFICIENT_FUNDS', '资金不足');
      }),
    );

    expect(riskEventLevel(refusal.code)).toBe('HIGH');
    expect([countRows('user_messages'), countRows('idempotency_records')]).toEqual([0, 0]);
    expect(service.listRiskEvents()).toMatchObject([
      { fund_account: BUYER, error_code: 'INSUFFICIENT_FUNDS', request: { idCard: '110**********1234' } },
    ]);
  });

  test('a refusal stands when its risk event cannot be written', () => {
    const { host, service } = createTestExchange();
    // Only statements that mention the risk table fail, so the cancellation itself still gets as
    // far as its own refusal.
    host.fail('sqlQuery', ({ sql }) => sql.includes('risk_events'));
    expect(refusalOf(() => service.cancelEntrust({ fundAccount: BUYER })).code).toBe('ENTRUST_NOT_FOUND');
  });

  test('a risk event stands in for what a failure does not say, and survives a request that was cut', () => {
    const { service } = createTestExchange();
    // The 4000 characters exceed the 3000 that are stored. The cut text is no longer JSON, so the
    // view falls back to an empty request.
    const event = service.recordRiskEvent({ operation: '', error: null, request: { remark: 'x'.repeat(4000) } });
    expect(event).toMatchObject({ operation: 'UNKNOWN', error_code: 'INTERNAL_ERROR', error_message: '交易请求失败' });
    expect([event.request_json.length, event.request]).toEqual([3000, {}]);
  });
});

describe('outbox', () => {
  // The payload is no object, so it is stored as {"value":42}, the text that the changes below
  // play on.
  const EVENT = { topic: 'trade.executed', aggregateType: 'TRADE', aggregateId: 'B1', payload: 42 };

  // The hash is taken over canonical JSON, so added spaces pass, while another value, broken JSON
  // or another aggregate does not.
  test.each([
    [`payload_json = '{ "value": 42 }'`, true],
    [`payload_json = '{"value":43}'`, false],
    [`payload_json = 'broken'`, false],
    [`aggregate_id = 'B2'`, false],
  ])('after %s the hash is valid: %s', (change, valid) => {
    const { db, service } = createTestExchange();
    const { event_no } = service.enqueueIntegrationEvent(EVENT);
    db.exec(`UPDATE integration_outbox SET ${change}`);
    expect(service.outboxEvent(event_no).hash_valid).toBe(valid);
  });

  test('a dead event can be retried and a delivered one cannot', () => {
    const { db, service } = createTestExchange();
    const { event_no } = service.enqueueIntegrationEvent(EVENT);
    db.exec("UPDATE integration_outbox SET status = 'DEAD', attempt_count = 10, last_error = 'timeout'");
    expect(service.outboxSummary()).toEqual({ pending: 0, processing: 0, failed: 0, delivered: 0, dead: 1, total: 1 });
    expect(['all', 'dead', 'failed'].map((status) => service.listOutbox({ status }).length)).toEqual([1, 1, 0]);
    expect(service.retryOutboxEvent(event_no)).toMatchObject({ status: 'PENDING', attempt_count: 0, last_error: null });

    db.exec("UPDATE integration_outbox SET status = 'DELIVERED'");
    expect(refusalOf(() => service.retryOutboxEvent(event_no)).code).toBe('OUTBOX_ALREADY_DELIVERED');
  });
});
