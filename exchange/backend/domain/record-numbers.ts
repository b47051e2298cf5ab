import { randomUUID } from '../system/node-services/crypto.ts';
import { nowParts } from './dates.ts';

// One counter serves every kind of record. It restarts with the engine; the time part keeps numbers apart then.
let counter = 0;

/** A new record number: the prefix, the local date and time, and four counter digits. */
export function makeId(prefix: string): string {
  counter = (counter + 1) % 10_000;
  const { date, time } = nowParts();
  return `${prefix}${date}${time}${String(counter).padStart(4, '0')}`;
}

/** The number of a work item, a shift or a handover sheet. */
export function backOfficeNo(prefix: 'WK' | 'SH' | 'HO'): string {
  return `${prefix}-${Date.now().toString(36)}-${randomUUID().slice(0, 8)}`.toUpperCase();
}
