/*
 * Resolves the stored home theme preference to dark or light and puts the result on the document
 * root. The toggle starts from what the root shows, not from the stored value, so the root's
 * attributes are the state that other code reads.
 */
import { homeThemeStorageKey } from '../domain/storage-keys.ts';
import { account } from '../services/account.ts';
import { readPreference, storePreference } from '../services/preferences.ts';

export type Theme = 'dark' | 'light';
type ThemePreference = Theme | 'system';

export function getHomeThemePreference(): ThemePreference {
  const stored = readPreference(homeThemeStorageKey);
  // A missing or unknown value, such as null or 'blue', gives 'dark'.
  return stored === 'light' || stored === 'system' ? stored : 'dark';
}

function resolveHomeTheme(preference: ThemePreference): Theme {
  if (preference !== 'system') return preference;
  return matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
}

export function applyHomeTheme(preference: ThemePreference): void {
  const root = document.documentElement;
  const theme = resolveHomeTheme(preference);
  root.dataset.ixuTheme = theme;
  root.dataset.ixuThemePreference = preference;
  root.style.colorScheme = theme;
}

export function shownTheme(): Theme {
  return document.documentElement.dataset.ixuTheme === 'light' ? 'light' : 'dark';
}

export function toggleHomeTheme(): void {
  if (!account.accountCacheActive()) return;
  // With 'system' stored and dark on show, this gives 'light', and that fixed choice then replaces
  // 'system' in storage.
  const next = shownTheme() === 'light' ? 'dark' : 'light';
  storePreference(homeThemeStorageKey, next);
  applyHomeTheme(next);
}
