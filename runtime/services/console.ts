/*
 * Installs a console whose listed methods do nothing and whose `error` joins its arguments into
 * one bounded text for the bridge.
 */
import { type Bridge, defineGlobals } from '../bridge.ts';
import { cutText } from '../text.ts';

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
      // An Error becomes its name and message here, without the stack.
      error(...values: unknown[]): void {
        bridge('error', { message: cutText(values.map(String).join(' '), maxLength) });
      },
    },
  });
}
