/*
 * Checks `compareNames` against the engine's own zh-CN collator, on names mixing characters,
 * letters, a digit and a space.
 */
import { expect, test, vi } from 'vitest';
import { CHARACTER_ORDER } from '#tools/build/character-order.ts';
import { compareNames } from './name-order.ts';

test('names are ordered as a collator orders them', () => {
  // Must precede the first comparison, which builds the rank table once and keeps it.
  vi.stubGlobal('CHARACTER_ORDER', CHARACTER_ORDER);
  const names = ['赵一', '周', '王小明', '王小', '王晓明', '安然', 'Lily', 'bob', '3号', '沈明远', '欧阳 锋', '欧阳锋'];
  expect(names.toSorted(compareNames)).toEqual(names.toSorted(new Intl.Collator('zh-CN').compare));
});
