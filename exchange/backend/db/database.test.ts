/*
 * Tests the database layer on real SQL: the migration done by openDatabase, the transaction and
 * savepoint helpers, and the clearing of business data. The opening tests alter a database at
 * PATH, close it and open it again, so the second opening meets what the first left. The other
 * tests mostly make a write, force a failure and count rows to see what survived. They rely on the
 * exchange fixture holding exactly one position.
 */
import { describe, expect, test } from 'vitest';
import type { DatabaseSync } from '../system/node-services/database.ts';
import { BUYER, createTestExchange, SELLER, STOCK } from '../testing/exchange-fixture.ts';
import { inspectAdminAuditChain } from './admin-audit-chain.ts';
import { clearBusinessData } from './clear.ts';
import { openDatabase } from './open.ts';
import { queryAll, queryNumber, queryRow } from './query.ts';
import { APPROVAL_SCHEMA } from './schema/control.ts';
import { inDiscardedSavepoint, inJoinedTransaction, inSavepoint, inTransaction } from './transaction.ts';

const PATH = '/store/exchange.sqlite';

/**
 * Names no hash columns, so it works both after MAKE_OLD has dropped them and on a current table,
 * where the hashes stay empty.
 */
const AUDIT_ROWS = `
  INSERT INTO admin_audit_events (actor, action, outcome, request_method, request_path, created_at)
  VALUES ('a', 'ONE', 'SUCCESS', 'POST', '/', '2025'), ('b', 'TWO', 'DENIED', 'POST', '/', '2025');`;

/** Turns a current database into one that an early version could have left. */
const MAKE_OLD = `
  ALTER TABLE accounts DROP COLUMN trading_status;
  DROP INDEX idx_trades_execution_no;
  ALTER TABLE trades DROP COLUMN execution_no;
  DROP INDEX idx_admin_audit_events_hash;
  ALTER TABLE admin_audit_events DROP COLUMN event_hash;
  ALTER TABLE admin_audit_events DROP COLUMN previous_hash;
  ${AUDIT_ROWS}
  DROP TABLE admin_approval_requests;
  ${APPROVAL_SCHEMA.replace('action TEXT NOT NULL', "action TEXT NOT NULL CHECK (action IN ('OLD'))")}
  ALTER TABLE admin_approval_requests DROP COLUMN execution_started_at;
  INSERT INTO admin_approval_requests (request_no, action, payload_json, payload_hash, status, requested_by, requested_at)
  VALUES ('APR1', 'OLD', '{}', 'hash', 'PENDING', 'a', '2025');
  INSERT INTO admin_work_items (work_no, title, category, priority, status, owner_role, created_by, created_at, updated_at)
  VALUES ('W1', '旧任务', 'SYSTEM', 'P2', 'BLOCKED', 'ALL', '', '2025', '2025');`;

describe('opening', () => {
  test('migrates an old database, and a second opening changes nothing', () => {
    const old = createTestExchange(PATH).db;
    old.exec(MAKE_OLD);
    old.close();

    const db = openDatabase(PATH);
    // DISTINCT yields a single row only if every account received the default status.
    expect(queryAll(db, 'SELECT DISTINCT trading_status FROM accounts')).toEqual([{ trading_status: 'ACTIVE' }]);
    const audit = inspectAdminAuditChain(queryAll(db, 'SELECT * FROM admin_audit_events ORDER BY id'));
    // An intact chain means the migration computed the missing hashes in id order: the first row
    // links to the genesis hash and the second to the hash of the first.
    expect(audit).toMatchObject({ ok: true, eventCount: 2 });
    // The old item had no history, so opening gives it one starting event that takes its status
    // and time from the item itself.
    expect(queryAll(db, 'SELECT * FROM admin_work_item_events')).toMatchObject([
      { action: 'BASELINE', actor: 'system-migration', to_status: 'BLOCKED', created_at: '2025' },
    ]);
    // The old table had a CHECK that admitted only 'OLD'. This update succeeds only if that check
    // is gone, and the next line shows that the request survived the change.
    db.exec("UPDATE admin_approval_requests SET action = 'NEW'");
    expect(queryRow(db, 'SELECT * FROM admin_approval_requests')).toMatchObject({ request_no: 'APR1', action: 'NEW' });
    db.close();

    // total_changes() counts the rows inserted, updated or deleted since this connection opened,
    // so 0 means the repeated opening wrote no rows.
    expect(queryNumber(openDatabase(PATH), 'SELECT total_changes()')).toBe(0);
  });

  test('leaves a partly hashed audit log as it is', () => {
    const { db } = createTestExchange(PATH);
    // Row 1 carries a hash and row 2 has none. If opening filled in or recomputed hashes here, a
    // row that no longer matches its hash would come to look as it was written.
    db.exec(`${AUDIT_ROWS} UPDATE admin_audit_events SET event_hash = 'forged' WHERE id = 1`);
    db.close();
    const hashes = queryAll(openDatabase(PATH), 'SELECT event_hash FROM admin_audit_events ORDER BY id');
    expect(hashes).toEqual([{ event_hash: 'forged' }, { event_hash: '' }]);
  });
});

describe('units of work', () => {
  const DELETE = 'DELETE FROM positions';

  test('a transaction does not nest, and leaves nothing when it fails', () => {
    const { db, countRows } = createTestExchange();
    const nested = () =>
      inTransaction(db, () => {
        // Runs before the nested call fails, so there is a write that the outer transaction has to
        // undo.
        db.exec(DELETE);
        inTransaction(db, () => null);
      });
    expect(nested).toThrow(/within a transaction/);
    expect(countRows('positions')).toBe(1);
  });

  test('joined transactions stay or go together, and afterwards each is its own again', () => {
    const { db, countRows } = createTestExchange();
    const series = () =>
      inJoinedTransaction(db, () => {
        inTransaction(db, () => db.exec(DELETE));
        // Fails after the first inner transaction has finished. The position is still there
        // afterwards, so finishing an inner transaction commits nothing while it is joined to a
        // series.
        inTransaction(db, () => db.exec('SELECT missing'));
      });
    expect(series).toThrow(/no such column/);
    expect(countRows('positions')).toBe(1);
    // Outside the series the same call commits by itself again, so the joined state must end even
    // when the series throws.
    inTransaction(db, () => db.exec(DELETE));
    expect(countRows('positions')).toBe(0);
  });

  test('a failing rollback does not hide the first error', () => {
    const { db } = createTestExchange();
    // The operation ends the transaction itself and then fails. SQLite answers a further ROLLBACK
    // with an error, which must not replace the "no such column" that caused the trouble.
    expect(() => inTransaction(db, () => db.exec('ROLLBACK; SELECT missing'))).toThrow(/no such column/);
    expect(inTransaction(db, () => 'usable')).toBe('usable');
  });

  // The injected fault matches any statement starting with ROLLBACK, which covers both a full
  // rollback and the ROLLBACK TO of a savepoint.
  test.each([
    ['transaction', inTransaction],
    ['savepoint', (db: DatabaseSync, operation: () => void) => inSavepoint(db, 'failing', operation)],
  ])('a %s that could not be rolled back is never read or built upon', (_, unitOfWork) => {
    const { host, db, countRows } = createTestExchange();
    const repair = host.fail('sqlExec', ({ sql }) => sql.startsWith('ROLLBACK'));
    expect(() => unitOfWork(db, () => db.exec(`${DELETE}; SELECT missing`))).toThrow(/no such column/);
    // The fault hits only rollbacks, yet a plain count fails with it: the overdue rollback is
    // tried again before the read. Without that, the count would show the position as deleted.
    expect(() => countRows('positions')).toThrow(/Injected/);
    repair();
    // The order matters. Once the fault is lifted, the count triggers the overdue rollback, and
    // only then is the host asked whether a transaction is still open.
    expect([countRows('positions'), host.hasOpenTransaction()]).toEqual([1, false]);
  });

  test('savepoints undo only their own writes', () => {
    const { db, countRows } = createTestExchange();
    inTransaction(db, () => {
      db.exec('DELETE FROM customer_profiles');
      expect(() => inSavepoint(db, 'failing', () => db.exec(`${DELETE}; SELECT missing`))).toThrow();
      // The callback sees its own delete and returns 0, but the savepoint is undone even on
      // success, so the position is back at the end. The profile delete belongs to the outer
      // transaction and stays.
      const seen = inDiscardedSavepoint(db, 'preview', () => {
        db.exec(DELETE);
        return countRows('positions');
      });
      expect(seen).toBe(0);
    });
    expect([countRows('customer_profiles'), countRows('positions')]).toEqual([0, 1]);
  });
});

test('the clear is all or nothing, and spares the back office', () => {
  const { db, service, countRows } = createTestExchange();
  service.placeEntrust({ fundAccount: SELLER, stockCode: STOCK, amount: 5, price: '100', otcProp: 2 });
  service.transferFunds({ fundAccount: BUYER, direction: 'IN', amount: '1' });
  // The pins row refers to an account, and accounts is the last table to be cleared. The foreign
  // key therefore fails after all the other deletes have run, which makes the surviving entrust
  // proof of a full rollback.
  db.exec(`${AUDIT_ROWS} CREATE TABLE pins (account REFERENCES accounts); INSERT INTO pins VALUES ('${BUYER}')`);
  expect(() => clearBusinessData(db)).toThrow(/FOREIGN KEY/);
  expect(countRows('entrusts')).toBe(1);

  db.exec('DROP TABLE pins');
  clearBusinessData(db);
  // Table names come from the schema and not from BUSINESS_TABLES, so a table that holds rows but
  // was left out of that list would show up here. sqlite_sequence is SQLite's own record of
  // AUTOINCREMENT ids, which DELETE leaves alone.
  const tables = queryAll<{ name: string }>(db, "SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY 1");
  const filled = tables.map(({ name }) => name).filter((name) => countRows(name) > 0);
  expect(filled).toEqual(['admin_audit_events', 'market_control', 'sqlite_sequence']);
});
