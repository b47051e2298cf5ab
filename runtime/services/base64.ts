/**
 * Conversions between texts and base64 that never build a byte buffer. Every hash of the exchange passes through
 * them, and in an interpreter the buffer package's general codecs cost ten times as much.
 */
import { wellFormed } from '../text.ts';

const DIGITS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/'];
const NOT_ASCII = /[\u0080-\uffff]/;

/** Two base64 digits and three hexadecimal ones hold the same twelve bits. */
const PAIRS = DIGITS.flatMap((high) => DIGITS.map((low) => high + low));
let hexOfPair: Map<string, string> | undefined;

/** One character for each UTF-8 byte. */
const utf8Of = (text: string) => (NOT_ASCII.test(text) ? unescape(encodeURIComponent(wellFormed(text))) : text);

export function textToBase64(text: string): string {
  const utf8 = utf8Of(text);
  const padding = (3 - (utf8.length % 3)) % 3;
  const bytes = utf8 + '\0'.repeat(padding);
  const pairs: (string | undefined)[] = [];
  for (let index = 0, end = bytes.length; index < end; index += 3) {
    const bits = (bytes.charCodeAt(index) << 16) | (bytes.charCodeAt(index + 1) << 8) | bytes.charCodeAt(index + 2);
    pairs.push(PAIRS[bits >> 12], PAIRS[bits & 0xfff]);
  }
  const digits = pairs.join('');
  return digits.slice(0, digits.length - padding) + '='.repeat(padding);
}

export function base64ToHex(base64: string): string {
  hexOfPair ??= new Map(PAIRS.map((pair, bits) => [pair, bits.toString(16).padStart(3, '0')]));
  const digits = base64.replace(/[^A-Za-z0-9+/]/g, '');
  const padded = `${digits}A`;
  let hex = '';
  for (let index = 0; index < digits.length; index += 2) hex += hexOfPair.get(padded.slice(index, index + 2));
  return hex.slice(0, Math.floor((digits.length * 3) / 4) * 2);
}
