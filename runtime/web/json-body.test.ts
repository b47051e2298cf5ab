/*
 * Checks that `requestJson` delivers a `jsonBody` as the same text that `JSON.stringify` gives, in
 * printable ASCII.
 */
import { expect, test } from 'vitest';
import { jsonBody, requestJson } from './json-body.ts';

const request = { id: 1, url: '/视频', method: 'POST', headers: { 'x-name': 'é' } };
/**
 * Even a single character yields 5000, above the 4096 from which a text can be set aside.
 */
const long = (text: string) => text.repeat(5000);

test.each<[string, object]>([
  ['no long text', { prompt: '雨夜 🌧️ "\\\n\ud83d', seed: -1, absent: undefined }],
  ['long texts at any depth', { first: long('A'), prompt: '雨', parts: [{ url: long('B/+') }, long('$&'), null] }],
  ['long texts that need escapes', ['"', '\\', '\n', '雨', '\ud83d'].map((odd) => long('A') + odd)],
])('a body with %s reaches the host as its JSON text, in ASCII alone', (_name, value) => {
  const json = requestJson({ ...request, body: jsonBody(value) });
  expect(JSON.parse(json)).toEqual({ ...request, body: JSON.stringify(value) });
  expect(json).toMatch(/^[ -~]+$/);
});
