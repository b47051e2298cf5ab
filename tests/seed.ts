import { readEnvironment } from '#tools/build/settings.ts';

/** A whole number from the environment or `.env`. */
export function numberSetting(name: string, fallback: number): number {
  const value = Number(readEnvironment()[name] || fallback);
  if (!Number.isSafeInteger(value) || value < 1) throw new Error(`${name} must be a whole number above 0.`);
  return value;
}

export const FIRST_SEED = numberSetting('IXU_SEED', 1);
