/*
 * Tests how mentions are replaced, removed and inserted, chiefly where one name begins another and
 * where spaces would be left over or lacking.
 */
import { expect, test } from 'vitest';
import { insertMention, removeForeignMentions, removeMention, replaceMention } from './mentions.ts';

test('a mention that begins a longer known one is left alone', () => {
  const known = ['@耳机', '@耳机Pro'];
  // The `$&` has to arrive literally, not as a replacement pattern.
  expect(replaceMention('@耳机Pro 和 @耳机很像', '@耳机', '@$&', known)).toBe('@耳机Pro 和 @$&很像');
  expect(removeMention('@耳机 对比 @耳机 与 @耳机Pro', '@耳机', known)).toBe('对比 与 @耳机Pro');
});

test.each([
  ['@耳机 和 @小雅 见面 。', ['@小雅'], ['@耳机'], '和 @小雅 见面。'],
  ['@耳机Pro 和 @耳机', [], ['@耳机', '@耳机Pro'], '和'],
  ['@小雅杯 递给 @小雅', ['@小雅杯'], ['@小雅'], '@小雅杯 递给'],
  ['@同名\n\n第二段', ['@同名'], ['@同名'], '@同名\n\n第二段'],
])('takes the foreign mentions out of %j', (text, own, others, expected) => {
  expect(removeForeignMentions(text, own, others)).toBe(expected);
});

// The caret stands behind any space that was added: 7 in the first row, but 6 where the text
// already had one.
test.each([
  ['今天出发', 2, 2, '今天 @小雅 出发', 7],
  ['今天某人 出发', 2, 4, '今天 @小雅 出发', 6],
  ['今天 ', undefined, undefined, '今天 @小雅', 6],
  ['', undefined, undefined, '@小雅', 3],
])('inserts a mention into %j', (before, start, end, text, caret) => {
  expect(insertMention(before, '@小雅', start, end)).toEqual({ text, caret });
});
