import type { DatabaseSync } from '../system/node-services/database.ts';

/** The first error is the one to report, whatever becomes of the undoing. */
function undoAfterFailure(db: DatabaseSync, undo: () => void): void {
  try {
    undo();
  } catch {
    db.abandonTransaction();
  }
}

function rollBackTo(db: DatabaseSync, savepoint: string): void {
  db.exec(`ROLLBACK TO SAVEPOINT ${savepoint}`);
  db.exec(`RELEASE SAVEPOINT ${savepoint}`);
}

/** The connections on which every transaction is, for now, a part of a larger one. */
const joined = new WeakSet<DatabaseSync>();

/** Runs the operation all or nothing. It does not nest: work that may run inside one uses `inSavepoint`. */
export function inTransaction<Result>(db: DatabaseSync, operation: () => Result): Result {
  if (joined.has(db)) return inSavepoint(db, 'joined', operation);
  db.exec('BEGIN IMMEDIATE');
  try {
    const result = operation();
    db.exec('COMMIT');
    return result;
  } catch (error) {
    undoAfterFailure(db, () => db.exec('ROLLBACK'));
    throw error;
  }
}

/** Makes one transaction of a series of commands, each of which is a transaction when it runs alone. */
export function inJoinedTransaction<Result>(db: DatabaseSync, commands: () => Result): Result {
  return inTransaction(db, () => {
    joined.add(db);
    try {
      return commands();
    } finally {
      joined.delete(db);
    }
  });
}

/** All or nothing, whether or not the caller has a transaction open. */
export function inSavepoint<Result>(db: DatabaseSync, name: string, operation: () => Result): Result {
  db.exec(`SAVEPOINT ${name}`);
  try {
    const result = operation();
    db.exec(`RELEASE SAVEPOINT ${name}`);
    return result;
  } catch (error) {
    undoAfterFailure(db, () => rollBackTo(db, name));
    throw error;
  }
}

/** For previews: the operation sees its own writes, and they are always undone. */
export function inDiscardedSavepoint<Result>(db: DatabaseSync, name: string, operation: () => Result): Result {
  return inSavepoint(db, name, () => {
    const result = operation();
    db.exec(`ROLLBACK TO SAVEPOINT ${name}`);
    return result;
  });
}
