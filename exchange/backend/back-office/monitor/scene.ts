/*
 * Defines what a monitor rule gets and gives back, and takes the reading that the rules share.
 * `readScene` adds the audited books, the outbox summary, the backup records and the disk space to
 * the watched objects and thresholds. Rules then work from that snapshot and answer with findings,
 * which the monitor turns into alerts.
 */
import { MEMORY_DATABASE } from '../../db/open.ts';
import type { BackupRecordRow } from '../../db/schema/monitoring.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { failureOf } from '../../domain/errors.ts';
import { type OutboxSummary, outboxSummary } from '../../ledger/outbox.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { fileStore, folderOf } from '../../system/node-services/file-store.ts';
import type { BackupManager } from '../backups/backup-manager.ts';
import type { OutboxDispatcher } from '../outbox/outbox-dispatcher.ts';
import { auditBooks, type BooksAudit } from '../settlement/asset-audit.ts';
import type { AdminWorkItems } from '../work-items/admin-work-items.ts';
import type { AlertDetails, DetectedAlert } from './alerts.ts';

/** What the monitor watches, and its thresholds. */
export interface Watched {
  db: DatabaseSync;
  service: ExchangeContext;
  dbPath: string;
  backupManager: BackupManager;
  adminWorkItems?: AdminWorkItems | undefined;
  outboxDispatcher?: OutboxDispatcher | undefined;
  usingDefaultAdminKeys?: boolean | undefined;
  approvalStaleHours: number;
  backupStaleHours: number;
}

/**
 * `readDisk` sets either `space` or `error`, never both.
 */
export interface DiskReading {
  folder: string;
  space?: { freeBytes: number; totalBytes: number; freeRatio: number };
  /** Why there is no `space`. */
  error?: string;
}

/** One pass's view of the exchange. What several rules need is read once. */
export interface Scene extends Watched {
  books: BooksAudit;
  outbox: OutboxSummary;
  /** Newest first. Absent, like `disk`, for an in-memory database. */
  backups: BackupRecordRow[] | undefined;
  disk: DiskReading | undefined;
}

export interface Finding {
  message: string;
  /** In place of the rule's own. */
  target?: string;
  details?: AlertDetails;
}

/**
 * Code and severity are fixed for each rule; message, target and details may differ with each
 * finding.
 */
export interface MonitorRule extends Pick<DetectedAlert, 'code' | 'severity'> {
  target?: string;
  /** Each finding becomes an alert; all is well when there is none. */
  find(scene: Scene): Finding | Finding[] | false | undefined;
}

/**
 * A failed reading is returned as a value, so the other rules still get their scene.
 */
function readDisk(folder: string): DiskReading {
  try {
    const { bavail, bsize, blocks } = fileStore.diskSpace(folder);
    // The figures may come as other types than number, so each is converted before multiplying.
    const freeBytes = Number(bavail) * Number(bsize);
    const totalBytes = Number(blocks) * Number(bsize);
    // A disk that reports no blocks counts as wholly free: 0 / 0 would give NaN, which no
    // comparison with a limit can match.
    return { folder, space: { freeBytes, totalBytes, freeRatio: totalBytes ? freeBytes / totalBytes : 1 } };
  } catch (error) {
    return { folder, error: failureOf(error).message ?? '' };
  }
}

export function readScene(watched: Watched): Scene {
  const { service, dbPath, backupManager } = watched;
  // An in-memory database has no folder to measure and no file to back up.
  const onDisk = dbPath !== MEMORY_DATABASE;
  // Backups are also left out when the manager has no folder, while the disk is still read. At
  // most 500 backup records are loaded, so rules cannot see beyond those.
  return {
    ...watched,
    books: auditBooks(service),
    outbox: outboxSummary(service),
    backups: onDisk && backupManager.folder ? backupManager.list({ limit: 500 }) : undefined,
    disk: onDisk ? readDisk(folderOf(dbPath)) : undefined,
  };
}
