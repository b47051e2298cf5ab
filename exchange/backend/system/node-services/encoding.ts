/*
 * Turns text into bytes and bytes into text with the runtime's buffer.
 */
import { Buffer } from '#runtime/services/bytes.ts';

/**
 * Taken from what Buffer.alloc returns, so it follows the runtime's buffer type.
 */
export type Bytes = ReturnType<typeof Buffer.alloc>;

export type TextEncoding = 'hex' | 'base64' | 'base64url' | 'utf8';

/** Text counts as its UTF-8 bytes. */
export const toBytes = (value: string | Uint8Array): Bytes =>
  typeof value === 'string' ? Buffer.from(value, 'utf8') : Buffer.from(value);

export const decodeBytes = (bytes: Bytes, encoding: TextEncoding): string => bytes.toString(encoding);
