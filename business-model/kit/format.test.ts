/*
 * Exercises both ways into the plain-text fallback of `formatMinor`: `Intl` throws on a six-letter
 * code, and a stubbed `NumberFormat` answers with an object.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { formatMinor } from './format.ts';

test('a currency that the host refuses, by raising or by its answer, falls back to plain text', () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(formatMinor(123_450, 'POINTS')).toBe('POINTS 1234.50');

  class NumberFormat {
    format = () => ({ __error: 'Invalid currency code' });
  }
  vi.stubGlobal('Intl', { NumberFormat });
  expect(formatMinor(5, 'USD')).toBe('USD 0.05');
});
