/*
 * Checks that keptUntilWrite reuses a read's result only while that result still holds. Two
 * connections share one database file, and a counter shows whether the read really ran. Each test
 * lets a result be kept, then changes what the query would return by a write, a schema change or a
 * rollback, and reads again.
 */
import { describe, expect, test } from 'vitest';
import { installTestHost } from '#launcher/testing/test-host.ts';
import { DatabaseSync } from '../system/node-services/database.ts';
import { keptUntilWrite } from './kept-read.ts';
import { queryAll } from './query.ts';

const PATH = '/notes.sqlite';
const EDIT = "UPDATE notes SET text = 'new'";
/**
 * Changes what the name "notes" refers to without editing a row, so watching for row changes alone
 * would miss it.
 */
const SWAP = 'ALTER TABLE notes RENAME TO former; ALTER TABLE drafts RENAME TO notes';

function keptNotes() {
  installTestHost();
  const db = new DatabaseSync(PATH);
  db.exec(`
    PRAGMA journal_mode = WAL;
    CREATE TABLE notes (text TEXT NOT NULL); INSERT INTO notes VALUES ('old');
    CREATE TABLE drafts (text TEXT NOT NULL); INSERT INTO drafts VALUES ('new');`);
  const runs = { count: 0, meanwhile() {} };
  const read = keptUntilWrite((context: { db: DatabaseSync }) => {
    const notes = queryAll<{ text: string }>(context.db, 'SELECT text FROM notes').map(({ text }) => text);
    runs.count++;
    // Runs after the rows are fetched but before the result is handed back, the moment when
    // another connection can make it stale.
    runs.meanwhile();
    return notes;
  });
  // Passes a new context object on each call, so a result can be reused only if it is tied to the
  // connection inside.
  return { db, other: new DatabaseSync(PATH), runs, notes: (connection = db) => read({ db: connection }) };
}

describe('a kept read', () => {
  test('runs once while nothing is written, and no caller can spoil it for the next', () => {
    const { notes, runs } = keptNotes();
    notes().push('first caller');
    notes().push('second caller');
    expect(notes()).toEqual(['old']);
    expect(runs.count).toBe(1);
  });

  test.each([
    ['db', EDIT],
    ['other', EDIT],
    ['db', SWAP],
    ['other', SWAP],
    ['db', 'CREATE TEMP VIEW notes AS SELECT * FROM drafts'],
  ] as const)('sees at once what "%s" does with %s', (connection, sql) => {
    const fixture = keptNotes();
    expect(fixture.notes()).toEqual(['old']);
    fixture[connection].exec(sql);
    expect(fixture.notes()).toEqual(['new']);
  });

  test('sees what another connection wrote while it ran', () => {
    const { notes, other, runs } = keptNotes();
    runs.meanwhile = () => other.exec(EDIT);
    // The first answer was right when it was read but is outdated by the time it could be kept, so
    // the second call has to run the query again.
    expect([notes(), notes()]).toEqual([['old'], ['new']]);
  });

  test.each([
    ['BEGIN IMMEDIATE', 'ROLLBACK'],
    ['SAVEPOINT work', 'ROLLBACK TO work'],
    ['BEGIN; SAVEPOINT work', 'ROLLBACK TO work; RELEASE work; COMMIT'],
  ])('made after %s does not outlive %s', (begin, rollBack) => {
    const { db, notes } = keptNotes();
    // The first round is also the connection's first kept read.
    for (const _round of [1, 2]) {
      db.exec(`${begin}; ${EDIT}`);
      expect(notes()).toEqual(['new']);
      db.exec(rollBack);
      expect(notes()).toEqual(['old']);
    }
  });

  test('does not outlive a rollback that SQLite makes by itself', () => {
    const { db, notes } = keptNotes();
    db.exec(`BEGIN; ${EDIT}`);
    expect(notes()).toEqual(['new']);
    // The conflict clause rolls back the whole transaction without any ROLLBACK statement that
    // could be watched for.
    expect(() => db.exec('INSERT OR ROLLBACK INTO notes VALUES (NULL)')).toThrow('NOT NULL');
    expect(notes()).toEqual(['old']);
  });

  test('is not handed to a connection that is opened later', () => {
    const { db, other, notes } = keptNotes();
    expect(notes(other)).toEqual(['old']);
    other.close();
    db.exec(EDIT);
    // The new connection opens after the other one closed and must not inherit its kept 'old'.
    expect(notes(new DatabaseSync(PATH))).toEqual(['new']);
  });
});
