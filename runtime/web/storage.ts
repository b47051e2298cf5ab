/*
 * Offers two stores behind one interface, one that passes each call over the bridge and one that
 * keeps a map in memory. Both store values as text and answer null for a key that has none.
 */
import type { Bridge } from '../bridge.ts';

export interface KeyValueStorage {
  getItem(key: string): string | null;
  setItem(key: string, value: unknown): void;
  removeItem(key: string): void;
}

/** The host's durable key-value store. */
export function hostStorage(bridge: Bridge): KeyValueStorage {
  return {
    getItem(key) {
      const value = bridge('storageGet', { key });
      // An empty string is a stored value and is returned as such.
      return typeof value === 'string' ? value : null;
    },
    setItem: (key, value) => void bridge('storageSet', { key, value: String(value) }),
    removeItem: (key) => void bridge('storageRemove', { key }),
  };
}

/** A store that ends with the engine. */
export function memoryStorage(): KeyValueStorage {
  const values = new Map<string, string>();
  return {
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, String(value)),
    removeItem: (key) => void values.delete(key),
  };
}
