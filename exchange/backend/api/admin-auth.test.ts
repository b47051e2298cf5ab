/*
 * Checks how admin users are stored and authenticated: the built-in ones, whose keys come from
 * configuration, and those created later. Building a second `AdminAuth` on the same database
 * stands for a restart, which must bring the stored keys in line with the configuration.
 */
import { expect, it } from 'vitest';
import { passMinutes, setClock } from '../testing/clock.ts';
import { createEmptyExchange, refusalOf } from '../testing/exchange-fixture.ts';
import { AdminAuth } from './admin-auth.ts';

const KEYS = { adminKey: 'key-of-the-admin', operatorKey: 'operator', reviewerKey: 'reviewer', auditorKey: 'auditor' };
/**
 * The key has exactly 12 characters, the shortest that is accepted; the refusal cases below try
 * 11.
 */
const ANNA = { username: 'anna', role: 'reviewer', apiKey: 'twelve-chars' };

function createAuth() {
  const { db } = createEmptyExchange();
  const auth = new AdminAuth(db, KEYS);
  auth.upsertUser(ANNA);
  return { db, auth };
}

it('gives the built-in users their configured keys at every start', () => {
  const { db } = createAuth();
  const auth = new AdminAuth(db, { ...KEYS, reviewerKey: 'replaced' });
  expect(auth.authenticate('replaced').username).toBe('local-reviewer');
  expect(refusalOf(() => auth.authenticate('reviewer')).code).toBe('FORBIDDEN');
  expect(refusalOf(() => new AdminAuth(db, { ...KEYS, auditorKey: 'operator' })).code).toBe('ADMIN_KEYS_MUST_DIFFER');
});

it('lets built-in users swap their keys, but not take the key of a created user', () => {
  // The clock is fixed and then moved on, so a restart that rewrote `created_at` would show up as
  // a later time.
  setClock('2026-03-01T00:00:00Z');
  const { db, auth } = createAuth();
  const anna = auth.user('anna');
  passMinutes(1);
  // Each key is still held by the other user at this point, so writing them one after the other
  // could break the unique constraint on keys.
  new AdminAuth(db, { ...KEYS, operatorKey: 'auditor', auditorKey: 'operator' });
  const users = auth.listUsers();
  expect(['auditor', 'operator', ANNA.apiKey].map((key) => auth.authenticate(key))).toMatchObject([
    { username: 'local-operator', created_at: anna.created_at },
    { username: 'local-auditor', created_at: anna.created_at },
    anna,
  ]);

  expect(() => new AdminAuth(db, { ...KEYS, auditorKey: ANNA.apiKey })).toThrow('UNIQUE');
  // The failed start must leave no partial change behind.
  expect(auth.listUsers()).toEqual(users);
});

it('keeps the key and name of an edited user, and locks out a disabled one', () => {
  const { auth } = createAuth();
  // An empty key means "keep the present one". The "0" leaves the user enabled, whereas "FALSE"
  // below disables.
  auth.upsertUser({ username: 'anna', role: 'AUDITOR', apiKey: '', enabled: '0' });
  expect(auth.authenticate(ANNA.apiKey)).toMatchObject({ display_name: 'anna', role: 'AUDITOR', enabled: true });
  expect(JSON.stringify(auth.listUsers())).not.toContain(ANNA.apiKey);

  expect(auth.upsertUser({ ...ANNA, enabled: 'FALSE' }).enabled).toBe(false);
  expect(refusalOf(() => auth.authenticate(ANNA.apiKey)).code).toBe('FORBIDDEN');
  // A built-in user exists but may not be disabled, hence 409 rather than 404.
  expect(refusalOf(() => auth.disableUser('local-admin')).statusCode).toBe(409);
  expect(refusalOf(() => auth.disableUser('nobody')).statusCode).toBe(404);
});

// `constructor` is a property that plain objects inherit, so a careless role lookup would find it.
// Bob is new and has no earlier key to keep, which makes a missing one too short.
it.each([
  [{ username: 'ab' }, 'INVALID_ADMIN_USERNAME'],
  [{ username: '.anna' }, 'INVALID_ADMIN_USERNAME'],
  [{ role: 'constructor' }, 'INVALID_ADMIN_ROLE'],
  [{ username: 'local-admin' }, 'SYSTEM_ADMIN_IMMUTABLE'],
  [{ username: 'bob', apiKey: undefined }, 'ADMIN_KEY_TOO_SHORT'],
  [{ apiKey: 'eleven-char' }, 'ADMIN_KEY_TOO_SHORT'],
  [{ apiKey: KEYS.adminKey }, 'ADMIN_KEY_UNAVAILABLE'],
])('refuses to save %j', (change, code) => {
  const { auth } = createAuth();
  expect(refusalOf(() => auth.upsertUser({ ...ANNA, ...change })).code).toBe(code);
});
