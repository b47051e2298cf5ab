/** Settings that the account keeps on this device alone. One that cannot be stored still applies until the app ends. */
import { accountStorage } from './account.ts';

const unstored = new Map<string, string>();

export function readPreference(key: string): string | null {
  return unstored.get(key) ?? accountStorage.getItem(key);
}

export function storePreference(key: string, value: string): void {
  try {
    accountStorage.setItem(key, value);
    unstored.delete(key);
  } catch {
    unstored.set(key, value);
  }
}
