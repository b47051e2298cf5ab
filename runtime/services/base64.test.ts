/*
 * Checks the base64 conversions against Node's own buffer on generated input.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { base64ToHex, textToBase64 } from './base64.ts';

/**
 * Each code unit is drawn on its own, so halves of surrogate pairs turn up without their partners.
 */
const anyCodeUnits = fc.string({ unit: fc.integer({ min: 0, max: 0xffff }).map((unit) => String.fromCharCode(unit)) });

test("any text, with lone surrogates too, is encoded as Node's buffer encodes it", () => {
  const texts = fc.oneof(fc.string(), fc.string({ unit: 'binary' }), anyCodeUnits);
  fc.assert(fc.property(texts, (text) => void expect(textToBase64(text)).toBe(Buffer.from(text).toString('base64'))));
});

test('any bytes come out as their hexadecimal digits', () => {
  // Lengths from 0 to 40 cover the empty input and all three remainders modulo 3, with and without
  // padding.
  const buffers = fc.uint8Array({ maxLength: 40 }).map((bytes) => Buffer.from(bytes));
  fc.assert(
    fc.property(buffers, (bytes) => void expect(base64ToHex(bytes.toString('base64'))).toBe(bytes.toString('hex'))),
  );
});
