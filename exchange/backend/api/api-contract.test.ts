/*
 * Checks what `installApiContract` adds to a router: one JSON shape for failures, a request id,
 * and no effect outside `/api/`. The tests send injected requests through `answerTo`, which builds
 * a new router per call, so nothing carries over between cases.
 */
import { expect, it } from 'vitest';
import { DomainError } from '../domain/errors.ts';
import { Router } from '../system/router.ts';
import { installApiContract } from './api-contract.ts';

async function answerTo(url: string, failure?: unknown, headers: Record<string, string> = {}) {
  const router = new Router();
  installApiContract(router);
  // The wildcard matches both `/api/fail` and `/fail`, so the same failure can be seen inside and
  // outside the contract. Other URLs reach no route.
  router.get('*/fail', () => Promise.reject(failure));
  return router.inject({ url, headers });
}

// The `TAKEN` details also pin down serialization: the date arrives as ISO text and the undefined
// `gone` disappears.
it.each([
  [new DomainError('TAKEN', '已占用', 409, { at: new Date(0), gone: undefined }), 409, 'TAKEN', '已占用', false],
  [new DomainError('BUSY', '繁忙', 429), 429, 'BUSY', '繁忙', true],
  [new Error(''), 500, 'INTERNAL_ERROR', '服务器内部错误', true],
  [Object.assign(new Error(''), { validation: [] }), 400, 'VALIDATION_FAILED', '请求字段不符合接口契约', false],
])('shapes the unhandled failure %s', async (failure, status, code, message, retryable) => {
  const answer = await answerTo('/api/fail', failure);
  expect(answer.status).toBe(status);
  expect(JSON.parse(answer.body)).toEqual({
    ok: false,
    error: code,
    error_code: code,
    message,
    details: code === 'TAKEN' ? { at: '1970-01-01T00:00:00.000Z' } : null,
    retryable,
    request_id: answer.headers['x-request-id'],
    api_version: answer.headers['x-api-version'],
  });
});

it('keeps a well-formed request id and replaces any other', async () => {
  const idFor = async (id: string) =>
    (await answerTo('/api/none', null, { 'X-Request-ID': id })).headers['x-request-id'];
  expect(await idFor(' trace:01 ')).toBe('trace:01');
  // Seven characters are refused, while the eight of `trace:01` pass once trimmed. A length of 36
  // is that of a UUID written with hyphens.
  expect(await idFor('1234567')).toHaveLength(36);
  expect(await idFor('with a space')).toHaveLength(36);
});

it('applies under /api/ only', async () => {
  expect((await answerTo('/api/none')).body).toContain('API_ROUTE_NOT_FOUND');
  expect(await answerTo('/none')).toEqual({
    status: 404,
    headers: { 'content-type': 'text/plain; charset=utf-8' },
    body: 'Not Found',
  });
  expect(await answerTo('/fail', new Error('down'))).toEqual({
    status: 500,
    headers: {},
    body: '{"error":"ERROR","message":"down"}',
  });
});
