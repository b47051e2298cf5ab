import { type Bridge, defineGlobals } from '../bridge.ts';

interface ConsoleOptions {
  bridge: Bridge;
  maxLength: number;
  silentMethods: readonly ('log' | 'warn' | 'info')[];
}

/** Only errors reach the host's log. */
export function installConsole({ bridge, maxLength, silentMethods }: ConsoleOptions): void {
  defineGlobals({
    console: {
      ...Object.fromEntries(silentMethods.map((method) => [method, () => {}])),
      error(...values: unknown[]): void {
        bridge('error', { message: values.map(String).join(' ').slice(0, maxLength) });
      },
    },
  });
}
