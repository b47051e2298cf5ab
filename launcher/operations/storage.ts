import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import type { Operations } from '#runtime/protocol.ts';

/** An app's durable key-value store, in one JSON file. */
export function storageOperations(file: string): Pick<Operations, 'storageGet' | 'storageSet' | 'storageRemove'> {
  const values = new Map<string, string>(
    existsSync(file) ? Object.entries(JSON.parse(readFileSync(file, 'utf8'))) : [],
  );

  function save(): null {
    // Written aside and moved, so that an interrupted write leaves the old file whole.
    writeFileSync(`${file}.next`, JSON.stringify(Object.fromEntries(values)));
    renameSync(`${file}.next`, file);
    return null;
  }

  return {
    storageGet: ({ key }) => values.get(key) ?? null,
    storageSet({ key, value }) {
      values.set(key, value);
      return save();
    },
    storageRemove: ({ key }) => (values.delete(key) ? save() : null),
  };
}
