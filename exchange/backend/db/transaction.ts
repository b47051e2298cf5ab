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

/** Runs the operation all or nothing. It does not nest: work that may run inside one uses `inSavepoint`. */
export function inTransaction<Result>(db: DatabaseSync, operation: () => Result): Result {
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
