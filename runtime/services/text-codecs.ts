/*
 * Publishes UTF-8 encoder and decoder classes as the global text codecs, both built on `toBytes`.
 */
import { defineGlobals } from '../bridge.ts';
import { type ByteSource, toBytes } from './bytes.ts';

class Utf8Encoder {
  encode(text = ''): Uint8Array {
    // The constructor copies, so the caller gets a plain array with memory of its own.
    return new Uint8Array(toBytes(String(text)));
  }
}

class Utf8Decoder {
  decode(bytes: ByteSource = ''): string {
    return toBytes(bytes).toString('utf8');
  }
}

export function installTextCodecs(): void {
  defineGlobals({ TextEncoder: Utf8Encoder, TextDecoder: Utf8Decoder });
}
