/*
 * Tests provenRows with two connections to one SQLite database, and failingRows at the end. Most
 * tests start from openNotes, whose check records the id of each row it is given, so they can see
 * which rows were checked again as well as the verdict. The usual course is to prove the table,
 * write to it or roll back, and ask again. A property test then compares the verdict with a plain
 * check of all rows after random statements.
 */
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { installTestHost } from '#launcher/testing/test-host.ts';
import { DatabaseSync } from '../system/node-services/database.ts';
import { failingRows, provenRows } from './proven-rows.ts';
import { queryAll } from './query.ts';

interface Note {
  id: number;
  /**
   * Unknown, because the tests store strings, numbers, NULL and blobs in it.
   */
  text: unknown;
  /** Must equal the text. Only a script tells the letter case of the two. */
  seal: unknown;
}

/**
 * A file rather than a memory database, since two connections have to share it.
 */
const PATH = '/notes.sqlite';
/**
 * Changes the letter case only. The NOCASE column calls 'a' and 'A' equal, so the change is missed
 * unless the comparison is binary.
 */
const EDIT = "UPDATE notes SET text = 'A' WHERE id = 2";
/**
 * Puts other rows under the name without writing to any row. Note 2 then has text 'b' and seal
 * 'a', and fails.
 */
const SWAP = 'ALTER TABLE notes RENAME TO former; ALTER TABLE drafts RENAME TO notes';

/** Two connections to a table of three sealed notes, beside one whose second note is not sealed. */
function openNotes() {
  // The tables are created without IF NOT EXISTS at a fixed path, so each call needs a host that
  // does not hold them yet.
  installTestHost();
  const db = new DatabaseSync(PATH);
  // WAL lets the other connection commit while this one is in the middle of a read.
  db.exec(`
    PRAGMA journal_mode = WAL;
    CREATE TABLE notes (id INTEGER PRIMARY KEY, text COLLATE NOCASE, seal COLLATE NOCASE, draft INTEGER);
    INSERT INTO notes VALUES (1, 'a', 'a', 0), (2, 'a', 'a', 0), (3, 'a', 'a', 0);
    CREATE TABLE drafts (id INTEGER PRIMARY KEY, text INTEGER, seal, draft);
    INSERT INTO drafts SELECT id, iif(id = 2, 'b', text), seal, draft FROM notes;`);
  const checked: number[] = [];
  // Runs during the check of each row; tests replace it to write or throw at that moment.
  const hooks = { meanwhile() {} };
  const check = {
    table: 'notes',
    key: 'id',
    unread: ['draft'],
    // The type has draft because unread may name only columns of the row. The rows that provenRows
    // hands over come from the copies, which lack it.
    passes(note: Note & { draft: number }) {
      checked.push(note.id);
      hooks.meanwhile();
      return note.text === note.seal;
    },
  } as const;

  const isProven = (connection = db) => provenRows(connection, check) !== undefined;
  return { db, other: new DatabaseSync(PATH), check, checked, hooks, isProven };
}

describe('proven rows', () => {
  test('are checked once, and again only when they have changed', () => {
    const { db, checked, isProven } = openNotes();
    // The verdict comes first, then splice empties the list, so each pair shows only the ids that
    // this call checked.
    const checkedBy = () => [isProven(), checked.splice(0)];
    expect(checkedBy()).toEqual([true, [1, 2, 3]]);
    expect(checkedBy()).toEqual([true, []]);
    // Only note 4 is checked: draft is unread, and a deleted row merely loses its copy.
    db.exec("UPDATE notes SET draft = 1; INSERT INTO notes VALUES (4, 'b', 'b', 0); DELETE FROM notes WHERE id = 1");
    expect(checkedBy()).toEqual([true, [4]]);
    db.exec(EDIT);
    // A row that failed leaves no copy, so it is checked each time until it passes.
    expect([checkedBy(), checkedBy()]).toEqual([
      [false, [2]],
      [false, [2]],
    ]);
    db.exec("UPDATE notes SET seal = 'A' WHERE id = 2");
    expect(checkedBy()).toEqual([true, [2]]);
  });

  // Besides plain edits, these are values that a loose comparison might confuse, and changes of
  // what the name or its columns mean. A temporary view hides the table of the same name. The
  // UNION ALL view yields 6 rows for 3 keys, so 3 stay uncopied though none failed, and the answer
  // is undefined. A column called RowId would hide the row numbers that tell the copies apart.
  test.each([
    ['db', EDIT],
    ['other', EDIT],
    ['db', "UPDATE notes SET text = 'a ' WHERE id = 2"],
    ['db', "UPDATE notes SET text = 'a' || char(0) WHERE id = 2"],
    ['db', "UPDATE notes SET text = CAST('a' AS BLOB) WHERE id = 2"],
    ['db', "INSERT INTO notes VALUES (NULL, 'b', 'a', 0)"],
    ['db', SWAP],
    ['other', SWAP],
    ['db', 'CREATE TEMP VIEW notes AS SELECT * FROM drafts'],
    ['db', 'CREATE TEMP VIEW notes AS SELECT * FROM main.notes UNION ALL SELECT * FROM drafts'],
    ['db', 'ALTER TABLE notes RENAME COLUMN seal TO stamp'],
    ['other', `ALTER TABLE notes ADD COLUMN RowId; ${EDIT}`],
  ] as const)('are no longer proven once "%s" runs %s', (connection, sql) => {
    const fixture = openNotes();
    expect(fixture.isProven()).toBe(true);
    fixture[connection].exec(sql);
    expect(fixture.isProven()).toBe(false);
  });

  test('tell a number from its digits, whatever a column makes of them', () => {
    const { db, isProven } = openNotes();
    db.exec("UPDATE notes SET text = '1', seal = '1'; UPDATE drafts SET text = '1', seal = '1'");
    expect(isProven()).toBe(true);
    // The INTEGER column has turned '1' into the number 1, while the seal is still a string.
    // Without the plus signs in checkRows, SQLite would convert before comparing and find the old
    // copy equal.
    db.exec(SWAP);
    expect(isProven()).toBe(false);
  });

  test('are read as they were before another connection changed them meanwhile', () => {
    const { other, hooks, isProven } = openNotes();
    hooks.meanwhile = () => other.exec(EDIT);
    // The savepoint holds one snapshot, so the first call does not see the edit and the second
    // does.
    expect([isProven(), isProven()]).toEqual([true, false]);
  });

  test('are not vouched for by the file', () => {
    const { db, isProven } = openNotes();
    // The forged table has the name and columns of the real copies, with the failing note 2 among
    // them.
    db.exec(`${EDIT}; CREATE TABLE proven_notes AS SELECT id, text, seal FROM notes`);
    expect(isProven()).toBe(false);
  });

  test('are none when the check breaks off', () => {
    const { db, hooks, isProven } = openNotes();
    db.exec(EDIT);
    hooks.meanwhile = () => {
      throw new Error('Interrupted');
    };
    expect(isProven).toThrow('Interrupted');
    hooks.meanwhile = () => undefined;
    // Rows are copied before they are checked. If the error did not undo that, note 2 would now
    // count as proven.
    expect(isProven()).toBe(false);
  });

  // The last case needs no ROLLBACK: the duplicate id 3 fails, and OR ROLLBACK ends the whole
  // transaction.
  test.each([
    ['BEGIN IMMEDIATE', 'ROLLBACK'],
    ['SAVEPOINT work', 'ROLLBACK TO work; RELEASE work'],
    ['BEGIN; SAVEPOINT work', 'ROLLBACK TO work; RELEASE work; COMMIT'],
    ['BEGIN', 'INSERT OR ROLLBACK INTO notes VALUES (3, 1, 1, 1)'],
  ])('that were proven after %s are checked anew after %s', (begin, rollBack) => {
    const { db, isProven } = openNotes();
    db.exec(EDIT);
    // The first round is also the connection's first check.
    for (const _round of [1, 2]) {
      db.exec(`${begin}; UPDATE notes SET text = 'a'`);
      expect(isProven()).toBe(true);
      try {
        db.exec(rollBack);
      } catch (error) {
        expect(String(error)).toContain('UNIQUE');
      }
      // The rollback restores 'A' in note 2 and must take its copy away too. In round one the
      // temporary table itself was made inside the transaction; in round two it existed before.
      expect(isProven()).toBe(false);
    }
  });

  test('are nothing to another connection, and leave nothing in the file', () => {
    const { db, other, checked, isProven } = openNotes();
    isProven();
    // Temporary tables belong to one connection, so the other one checks all three notes itself.
    expect([isProven(other), checked]).toEqual([true, [1, 2, 3, 1, 2, 3]]);
    expect(queryAll(db, "SELECT name FROM sqlite_master WHERE type = 'table'")).toEqual([
      { name: 'notes' },
      { name: 'drafts' },
    ]);
  });

  test('agree with a check of every row, whatever is written and undone', () => {
    const value = fc.constantFrom("'a'", "'A'", "'a '", "'a' || char(0)", "'1'", '1', '1.0', '1.5', 'NULL', "x'61'");
    const id = fc.integer({ min: 1, max: 4 });
    // Few ids make the writes collide often, and the second form repeats one value as text and
    // seal, so that passing rows are common.
    const write = fc.oneof(
      fc
        .tuple(id, value, value)
        .map(([row, ...values]) => `INSERT OR REPLACE INTO notes VALUES (${row}, ${values}, 0)`),
      fc.tuple(id, value).map(([row, text]) => `INSERT OR REPLACE INTO notes VALUES (${row}, ${text}, ${text}, 0)`),
      id.map((row) => `DELETE FROM notes WHERE id = ${row}`),
      fc.tuple(id, id).map(([from, to]) => `UPDATE OR REPLACE notes SET id = ${to} WHERE id = ${from}`),
      fc.constantFrom('BEGIN', 'COMMIT', 'ROLLBACK', 'SAVEPOINT a', 'ROLLBACK TO a', 'RELEASE a', 'VACUUM', SWAP),
      fc.constantFrom('ALTER TABLE notes ADD COLUMN more', 'ALTER TABLE notes DROP COLUMN more'),
    );
    fc.assert(
      fc.property(fc.array(write, { minLength: 10, maxLength: 40 }), (writes) => {
        const { db, check } = openNotes();
        for (const sql of writes) {
          try {
            db.exec(sql);
          } catch {
            // Such as a rollback without a transaction.
          }
          const notes = queryAll<Note & { draft: number }>(db, 'SELECT * FROM notes ORDER BY id');
          const copies = provenRows(db, check);
          // The same check, run on every row without any copies, is the reference.
          expect(copies !== undefined).toBe(notes.every(check.passes));
          if (!copies) continue;
          const proven = queryAll(db, `SELECT * FROM ${copies} ORDER BY id`);
          // When all pass, the copies must also hold the very values of the table, less the unread
          // draft.
          expect(proven).toEqual(notes.map(({ draft: _, ...read }) => read));
        }
      }),
      { numRuns: 50 },
    );
  });
});

test('failing rows are the newest ones, and one of them may hide behind others of its moment', () => {
  installTestHost();
  const db = new DatabaseSync(PATH);
  db.exec(`
    CREATE TABLE events (id INTEGER PRIMARY KEY, created_at TEXT NOT NULL, sound INTEGER NOT NULL);
    INSERT INTO events VALUES (1, '2025', 0), (2, '2026', 1), (3, '2026', 1), (4, '2027', 1);`);
  const check = {
    table: 'events',
    key: 'id',
    passes: ({ sound }: { id: number; created_at: string; sound: number }) => sound === 1,
  } as const;
  const failing = (limit: number) => failingRows(db, check, limit).map(({ id }) => id);
  // With limit 2 the second newest moment is 2026, so only the failing row 1 is older and left
  // out. With limit 9 there is no ninth row, the comparison gives NULL, and IS NOT 1 selects every
  // row.
  expect([failing(2), failing(4), failing(9)]).toEqual([[], [1], [1]]);
  db.exec('UPDATE events SET sound = 0 WHERE id > 1');
  expect(failing(3)).toEqual([4, 2, 3]);
});
