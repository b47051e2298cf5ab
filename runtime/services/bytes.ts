/*
 * Extends the buffer package with `base64url` and offers the byte conversions used elsewhere. The
 * extension runs once, when the module loads, so importers of `Buffer` from here get it already in
 * place.
 */
import { Buffer } from 'buffer/index.js';
import { textToBase64 } from './base64.ts';

type Converter<Result> = (this: unknown, ...args: unknown[]) => Result;

/** The package knows every codec of Node's buffer but base64url. Its base64 decoder already takes that alphabet. */
function addBase64Url(): void {
  // Both originals are kept before they are replaced; the new functions would otherwise call
  // themselves.
  const encode = Buffer.prototype.toString as Converter<string>;
  const decode = Buffer.from as Converter<Buffer>;
  Object.assign(Buffer.prototype, {
    toString(this: Buffer, encoding?: string, ...range: unknown[]): string {
      if (encoding !== 'base64url') return encode.call(this, encoding, ...range);
      // The bytes fb ff give `+/8=` in base64 and `-_8` here.
      return encode
        .call(this, 'base64', ...range)
        .replace(/\+/g, '-')
        .replace(/\//g, '_')
        .replace(/=+$/, '');
    },
  });
  Object.assign(Buffer, {
    // For an array buffer the second and third arguments are offset and length, so they pass
    // through unchanged.
    from: (value: unknown, encoding?: unknown, length?: unknown) =>
      decode.call(Buffer, value, encoding === 'base64url' ? 'base64' : encoding, length),
  });
}

addBase64Url();

export { Buffer };

export type ByteSource = string | ArrayBuffer | ArrayBufferView;

/** Text as UTF-8; bytes are shared, not copied. */
export function toBytes(source: ByteSource): Buffer {
  if (typeof source === 'string') return Buffer.from(source, 'utf8');
  if (!ArrayBuffer.isView(source)) return Buffer.from(source);
  // Offset and length matter: a view of three bytes in a larger buffer must yield those three
  // alone.
  return Buffer.from(source.buffer as ArrayBuffer, source.byteOffset, source.byteLength);
}

export function toBase64(source: ByteSource): string {
  return typeof source === 'string' ? textToBase64(source) : toBytes(source).toString('base64');
}

export function fromBase64(text: string): Buffer {
  return Buffer.from(text, 'base64');
}

export function copyToArrayBuffer(bytes: Uint8Array): ArrayBuffer {
  // Copying first gives a buffer of exactly these bytes, even when the input is a view into a
  // larger one.
  return new Uint8Array(bytes).buffer;
}
