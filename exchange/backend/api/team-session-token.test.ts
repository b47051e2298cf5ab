/*
 * Checks which token is read when the bearer header, the dedicated header, both or neither are
 * sent.
 */
import { expect, it } from 'vitest';
import { teamSessionToken } from './team-session-token.ts';

/**
 * Three characters padded to 43, the exact length the dedicated header needs, with the hyphen and
 * underscore its alphabet allows.
 */
const TOKEN = 'a-_'.padEnd(43, 'Z');

it.each<[string, Record<string, string>, string]>([
  ['no carrier', {}, ''],
  ['a bearer token of any length and case', { authorization: 'bearer  short ' }, 'short'],
  ['another scheme', { authorization: `Basic ${TOKEN}` }, ''],
  ['the dedicated header alone', { 'x-ixu-team-token': TOKEN }, TOKEN],
  ['two carriers that agree', { authorization: `Bearer ${TOKEN}`, 'x-ixu-team-token': TOKEN }, TOKEN],
  ['two carriers that differ', { authorization: 'Bearer other', 'x-ixu-team-token': TOKEN }, ''],
  ['a malformed dedicated header', { authorization: `Bearer ${TOKEN}`, 'x-ixu-team-token': TOKEN.slice(1) }, ''],
])('reads %s', (_case, headers, token) => {
  expect(teamSessionToken(headers)).toBe(token);
});
