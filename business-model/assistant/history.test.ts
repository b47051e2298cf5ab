/*
 * Checks how many of the latest messages survive the limits on count and on total characters.
 */
import { expect, test } from 'vitest';
import { historyOf } from './history.ts';

// Ten messages of 3000 characters make 30,000, so two more are dropped to reach 24,000.
test.each([
  [12, 1, 10],
  [12, 3000, 8],
  [2, 30_000, 1],
])('of %i messages of %i characters the last %i are sent', (count, length, sent) => {
  const message = (index: number) => ({ role: 'user' as const, content: String(index % 10).repeat(length) });
  const messages = Array.from({ length: count }, (_, index) => message(index));
  expect(historyOf(messages.map((each) => ({ ...each, sources: [] })))).toEqual(messages.slice(-sent));
});
