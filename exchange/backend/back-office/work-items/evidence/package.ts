import { nowIso } from '../../../domain/dates.ts';
import { sha256Hex } from '../../../domain/hashing.ts';
import type { DatabaseSync } from '../../../system/node-services/database.ts';
import type { AdminCaller } from '../../caller.ts';
import { workItemDetail } from '../queue.ts';

/**
 * The whole record of one item. Whoever holds the file checks it by dropping `exportedAt` and `manifestHash` and
 * hashing the rest as compact JSON, keys in the file's order.
 */
export function evidencePackage(db: DatabaseSync, workNumber: unknown, user: AdminCaller) {
  const { notes, events, evidence, ...workItem } = workItemDetail(db, workNumber, user);
  const manifest = {
    schemaVersion: 'kvt-work-item-evidence/v3',
    workItem,
    evidence,
    responsibilityEvents: events,
    handlingNotes: notes,
  };
  return { exportedAt: nowIso(), manifestHash: sha256Hex(JSON.stringify(manifest)), ...manifest };
}
