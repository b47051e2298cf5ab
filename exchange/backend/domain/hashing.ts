import { createHash } from '../system/node-services/crypto.ts';
import { stableJson } from './json.ts';

/** What the first link of a hash chain points back to. */
export const GENESIS_HASH = '0'.repeat(64);

export const sha256Hex = (text: string): string => createHash('sha256').update(text).digest('hex');

/** The SHA-256 of a value's canonical JSON. */
export const stableHash = (value: unknown): string => sha256Hex(stableJson(value));
