import { host } from '#runtime/bridge.ts';
import { base64ToHex } from '#runtime/services/base64.ts';
import { Buffer, fromBase64, toBase64, toBytes } from '#runtime/services/bytes.ts';

export type TextEncoding = 'hex' | 'base64' | 'base64url' | 'utf8';

interface HashBuilder {
  update(value: string | Uint8Array): HashBuilder;
  digest(): Buffer;
  digest(encoding: TextEncoding): string;
}

const joined = (chunks: (string | Uint8Array)[]) =>
  chunks.every((chunk) => typeof chunk === 'string') ? chunks.join('') : Buffer.concat(chunks.map(toBytes));

/** The digest of bytes that are already in the host's own form, such as a file that it has read. */
export const hexDigestOfBase64 = (algorithm: string, data: string): string =>
  base64ToHex(host('hash', { algorithm, key: null, data }));

/** A plain digest, or an HMAC when there is a key. The host is asked only when the digest is read. */
export function hash(algorithm: string, key?: string | Uint8Array): HashBuilder {
  const chunks: (string | Uint8Array)[] = [];

  function digest(): Buffer;
  function digest(encoding: TextEncoding): string;
  function digest(encoding?: TextEncoding) {
    const answer = host('hash', {
      algorithm,
      key: key === undefined ? null : toBase64(key),
      data: toBase64(joined(chunks)),
    });
    if (encoding === 'hex') return base64ToHex(answer);
    const bytes = fromBase64(answer);
    return encoding ? bytes.toString(encoding) : bytes;
  }

  const builder: HashBuilder = {
    update(value) {
      chunks.push(value);
      return builder;
    },
    digest,
  };
  return builder;
}

export const createHash = (algorithm: string): HashBuilder => hash(algorithm);

export const createHmac = (algorithm: string, key: string | Uint8Array): HashBuilder => hash(algorithm, key);

export const randomUUID = (): string => host('uuid');

export const randomBytes = (size: number): Buffer => fromBase64(host('random', { size }));

/** `size` random bytes as text, for tokens and the suffixes of record numbers. */
export const randomText = (size: number, encoding: TextEncoding): string => randomBytes(size).toString(encoding);

/** Compares every byte whatever it finds, so that the time taken tells nothing about a secret. */
export function timingSafeEqual(left: Uint8Array, right: Uint8Array): boolean {
  if (left.length !== right.length) throw new Error('Length mismatch');
  return left.reduce((difference, byte, index) => difference | (byte ^ (right[index] ?? 0)), 0) === 0;
}
