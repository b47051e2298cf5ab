import { onTestFinished, vi } from 'vitest';
import { MINUTE_MS } from '../domain/dates.ts';

export const FRIDAY_MORNING = '2026-03-13T10:00:00+08:00';

/** Holds the clock at an instant until the running test ends. */
export function setClock(instant: string): void {
  vi.setSystemTime(instant);
  onTestFinished(() => void vi.useRealTimers());
}

export function passTime(milliseconds: number): void {
  vi.setSystemTime(Date.now() + milliseconds);
}

export const passMinutes = (minutes: number): void => passTime(minutes * MINUTE_MS);
