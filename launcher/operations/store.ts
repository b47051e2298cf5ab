import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { fileOperations } from './files.ts';
import { sqlOperations } from './sql.ts';
import { storageOperations } from './storage.ts';

export type Store = ReturnType<typeof openStore>;

export const filesFolderOf = (folder: string) => join(folder, 'files');

/** All that one app keeps between launches: its files, its databases among them, and its key-value store. */
export function openStore(folder: string) {
  const files = filesFolderOf(folder);
  mkdirSync(files, { recursive: true });
  const sql = sqlOperations(files);
  return {
    operations: { ...sql.operations, ...fileOperations(files), ...storageOperations(join(folder, 'storage.json')) },
    hasOpenTransaction: sql.hasOpenTransaction,
    close: sql.closeAll,
  };
}
