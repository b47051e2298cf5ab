import { sha256Hex } from '../domain/hashing.ts';
import { randomText } from '../system/node-services/crypto.ts';

/** The only form in which access keys and session tokens are stored and looked up. */
export const hashAccessKey = sha256Hex;

/** Unlike the exchange's canonical hashes, this takes the keys as built: their order is part of what is stored. */
export function hashJson(record: object): string {
  return sha256Hex(JSON.stringify(record));
}

export function newSessionToken(): string {
  return randomText(32, 'base64url');
}

export function randomHex(digits: number): string {
  return randomText(digits / 2, 'hex');
}

export function newRecordNumber(prefix: string): string {
  return `${prefix}-${Date.now()}-${randomHex(10)}`;
}
