import { textToBase64 } from '#runtime/services/base64.ts';
import { hexDigestOfBase64 } from '../system/node-services/crypto.ts';
import { stableJson } from './json.ts';

/** What the first link of a hash chain points back to. */
export const GENESIS_HASH = '0'.repeat(64);

export const sha256Hex = (text: string): string => hexDigestOfBase64('sha256', textToBase64(text));

/** The SHA-256 of a value's canonical JSON. */
export const stableHash = (value: unknown): string => sha256Hex(stableJson(value));

/** Stands in a unique column of key digests for a holder who has given their key up. No key hashes to it. */
export const releasedDigest = (holder: string): string => `released:${holder}`;
