/*
 * Exercises the database, file store and crypto services, and then the event bus. The first three
 * tests install the test host before they touch a service, while the bus test needs nothing but a
 * bus object. The database test closes its first handle and opens the same path again read-only,
 * so the row it reads back must have reached the store.
 */
import { createHmac as nodeHmac } from 'node:crypto';
import { expect, test } from 'vitest';
import { installTestHost } from '#launcher/testing/test-host.ts';
import { ExchangeEventBus } from './event-bus.ts';
import { createHmac, randomText, timingSafeEqual } from './node-services/crypto.ts';
import { DatabaseSync } from './node-services/database.ts';
import { fileStore } from './node-services/file-store.ts';

test('a statement binds absent as null, and a read-only handle refuses writes', () => {
  installTestHost();
  fileStore.makeFolder('/store');
  const db = new DatabaseSync('/store/notes.sqlite');
  db.exec('CREATE TABLE notes (id INTEGER PRIMARY KEY, text TEXT)');
  expect(db.prepare('SELECT * FROM notes').get()).toBeUndefined();
  expect(db.prepare('INSERT INTO notes (text) VALUES (?)').run(undefined)).toEqual({ changes: 1, lastInsertRowid: 1 });
  db.close();

  const readOnly = new DatabaseSync('/store/notes.sqlite', { readOnly: true });
  expect(readOnly.prepare('SELECT * FROM notes').all()).toEqual([{ id: 1, text: null }]);
  expect(() => readOnly.exec('DELETE FROM notes')).toThrow(/readonly/);
});

test('the file store keeps bytes through a copy and a rename', () => {
  installTestHost();
  fileStore.makeFolder('/store/backups');
  fileStore.writeFile('/store/a', '账本');
  fileStore.copyFile('/store/a', '/store/backups/part');
  fileStore.rename('/store/backups/part', '/store/backups/b');
  expect(fileStore.listFolder('/store/backups')).toEqual(['b']);
  expect(fileStore.readFile('/store/backups/b', 'utf8')).toBe('账本');
  // The size counts bytes, not characters: the two characters take three bytes each in UTF-8,
  // which makes 6.
  expect(fileStore.fileStatus('/store/backups/b').size).toBe(6);
  expect(fileStore.fileStatus('/store/backups').isDirectory()).toBe(true);
});

test('an HMAC over pieces equals the standard one, and comparison notices any byte', () => {
  installTestHost();
  const signature = createHmac('sha256', '密钥')
    .update('成交')
    .update(new Uint8Array([33]));
  const expected = nodeHmac('sha256', '密钥').update('成交!').digest();
  expect(signature.digest('hex')).toBe(expected.toString('hex'));
  // The digest is read a second time here, so reading it as hex must not have used it up.
  expect(timingSafeEqual(signature.digest(), expected)).toBe(true);
  expect(timingSafeEqual(new Uint8Array([1, 2]), new Uint8Array([0, 2]))).toBe(false);
  expect(() => timingSafeEqual(expected, expected.subarray(1))).toThrow('Length mismatch');
  // 32 random bytes are 256 bits, and at 6 bits a character that takes 43 characters without
  // padding.
  expect(randomText(32, 'base64url')).toMatch(/^[\w-]{43}$/);
});

test('the bus calls each listener once, in order, until it leaves', () => {
  const heard: string[] = [];
  const first = () => heard.push('first');
  // The same function is registered twice, yet 'first' is heard once for 'a' and not at all for
  // 'b'.
  const bus = new ExchangeEventBus().on('event', first).on('event', first);
  bus.on('event', ({ type }) => heard.push(type));
  bus.publish('a', {});
  bus.off('event', first).publish('b', {});
  expect(heard).toEqual(['first', 'a', 'b']);
});
