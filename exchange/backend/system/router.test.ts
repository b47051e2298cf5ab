/*
 * Exercises the router through inject alone, with no server. One group shares a router and checks
 * which route answers; the other tests build their own to check how requests and replies are
 * normalised and in what order hooks and handlers run.
 */
import { describe, expect, it } from 'vitest';
import { Router } from './router.ts';

describe('matching', () => {
  const router = new Router();
  // Registered ahead of the parameter route, which would match this path too.
  router.get('/items/special', () => 'special');
  router.get('/items/:itemNo', ({ params }) => params);
  router.get('/1.htm', () => undefined);
  router.route({ method: ['GET', 'PUT'], url: '/files/*', handler: ({ method }) => method });

  // The method's case does not matter, a parameter stops at a slash while a star crosses it, and a
  // dot matches just a dot. A GET route does not answer HEAD.
  it.each([
    ['GET', '/items/special', 200, 'special'],
    ['GET', '/items/a%20b', 200, '{"itemNo":"a b"}'],
    ['GET', '/1.htm', 200, 'null'],
    ['put', '/files/a/b', 200, 'PUT'],
    ['GET', '/items/a/b', 404, '{"error":"NOT_FOUND","message":"入口不存在"}'],
    ['GET', '/1xhtm', 404, expect.any(String)],
    ['HEAD', '/1.htm', 404, expect.any(String)],
  ])('%s %s answers %i', async (method, url, status, body) => {
    expect(await router.inject({ method, url })).toMatchObject({ status, body });
  });

  it('fails the injection itself on a malformed escape', async () => {
    // Parameters are decoded before the error handler is in reach, so the promise rejects instead
    // of giving an answer.
    await expect(router.inject({ url: '/items/%E0' })).rejects.toThrow(URIError);
  });
});

it('normalises the request and the reply headers', async () => {
  const router = new Router();
  router.get('/echo', ({ query, headers, body }, reply) => {
    reply.header('X-Count', 2).send({ query, headers, body });
    return 'ignored';
  });
  // The later of two equal query names wins, and a plus sign reads as a space.
  const answer = await router.inject({ url: '/echo?a=1&a=x+y', headers: { 'X-Key': 'K' } });
  expect(answer.headers).toEqual({ 'x-count': '2' });
  expect(JSON.parse(answer.body)).toEqual({ query: { a: 'x y' }, headers: { 'x-key': 'K' }, body: {} });
});

it('runs the stages in order, stops at the one that sends, and always runs the response hooks', async () => {
  const router = new Router();
  const stages: string[] = [];
  const stage = (name: string) => () => void stages.push(name);
  router.addHook('onRequest', ({ query }, reply) => query.stop && reply.redirect('/h5/'));
  router.addHook('preHandler', ({ query }, _reply, done) => {
    stages.push('global');
    // Without the query flag, done receives undefined, which counts as success.
    done(query.fail && Object.assign(new Error('no'), { code: 'CONFLICT', statusCode: 409 }));
  });
  router.addHook('onResponse', stage('response'));
  router.get('/', { preHandler: stage('own') }, stage('handler'));

  await router.inject({ url: '/' });
  expect(stages.splice(0)).toEqual(['global', 'own', 'handler', 'response']);
  expect(await router.inject({ url: '/?stop=1' })).toEqual({ status: 302, headers: { location: '/h5/' }, body: '' });
  // A redirect on request skips the remaining stages except the response hook.
  expect(stages.splice(0)).toEqual(['response']);
  expect(await router.inject({ url: '/?fail=1' })).toMatchObject({
    status: 409,
    body: '{"error":"CONFLICT","message":"no"}',
  });
  expect(stages).toEqual(['global', 'response']);
});
