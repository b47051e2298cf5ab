import { onTestFinished } from 'vitest';
import type { Operations } from '#runtime/protocol.ts';
import { computations } from '../operations/computations.ts';
import { dispatcher } from '../operations/dispatch.ts';
import { openStore } from '../operations/store.ts';
import { Recorder } from './recorder.ts';
import { temporaryFolder } from './temporary-folder.ts';

/**
 * Gives script code that a test imports directly the launcher's real SQLite, files, storage and hashing as its
 * `NativeHost`, on a store that lasts for the running test. `extra` adds or replaces operations.
 */
export function installTestHost(extra: Partial<Operations> = {}) {
  const store = openStore(temporaryFolder());
  const recorder = new Recorder();
  const reports = { error: () => null, route: () => null, backendReady: () => null };
  const call = recorder.around(dispatcher({ ...computations, ...store.operations, ...reports, ...extra }));
  Object.assign(globalThis, { NativeHost: { call } });
  onTestFinished(store.close);

  return Object.assign(recorder, { hasOpenTransaction: store.hasOpenTransaction });
}
