/*
 * Counts the host reads that a run of `readNativeMedia` calls causes, which shows what the cache
 * kept.
 */
import { expect, test } from 'vitest';
import { installTestHost } from '#launcher/testing/test-host.ts';
import { readNativeMedia } from './files.ts';

const LARGEST_CACHED = 8 * 1024 * 1024;

test('the media cache holds three of the largest items, drops the oldest first, and skips anything larger', () => {
  const host = installTestHost({ readMedia: ({ source }) => 'x'.repeat(LARGEST_CACHED + (source === 'huge' ? 1 : 0)) });
  // The second `a` is a hit but does not renew its place, so `d` evicts `a` and the last `a` is
  // read again.
  for (const source of ['a', 'b', 'c', 'huge', 'huge', 'a', 'd', 'b', 'c', 'a']) readNativeMedia(source);

  expect(host.sent('readMedia').map(({ source }) => source)).toEqual(['a', 'b', 'c', 'huge', 'huge', 'd', 'a']);
});
