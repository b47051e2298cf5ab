/*
 * Defines `Buffer` and a `process` object as globals; the environment is empty and the memory
 * figures are zeros, while `uptime` and `hrtime.bigint` derive from `Date.now()`.
 */
import { defineGlobals } from '../bridge.ts';
import { Buffer } from './bytes.ts';

/** The server-side globals that packages look for. */
export function installProcess(): void {
  defineGlobals({
    Buffer,
    process: {
      env: {},
      platform: 'android',
      versions: { node: '24.0.0' },
      uptime: () => Date.now() / 1000,
      memoryUsage: () => ({ rss: 0, heapUsed: 0, heapTotal: 0 }),
      hrtime: Object.assign(() => [0, 0], { bigint: () => BigInt(Date.now()) * 1_000_000n }),
    },
  });
}
