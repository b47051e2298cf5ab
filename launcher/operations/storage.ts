import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { threadId } from 'node:worker_threads';
import type { Operations } from '#runtime/protocol.ts';

/** An app's durable key-value store, in one JSON file. It is read each time: the exchange's front ends share one. */
export function storageOperations(file: string): Pick<Operations, 'storageGet' | 'storageSet' | 'storageRemove'> {
  const read = () =>
    new Map<string, string>(existsSync(file) ? Object.entries(JSON.parse(readFileSync(file, 'utf8'))) : []);

  function change(edit: (values: Map<string, string>) => void): null {
    const values = read();
    edit(values);
    // Written aside and moved, so that an interrupted write leaves the old file whole.
    const draft = `${file}.${threadId}`;
    writeFileSync(draft, JSON.stringify(Object.fromEntries(values)));
    renameSync(draft, file);
    return null;
  }

  return {
    storageGet: ({ key }) => read().get(key) ?? null,
    storageSet: ({ key, value }) => change((values) => values.set(key, value)),
    storageRemove: ({ key }) => change((values) => values.delete(key)),
  };
}
