import { cutText } from '#runtime/text.ts';
import { MEMORY_DATABASE } from '../../db/open.ts';
import { insertRow, queryList, queryOne, updateRows } from '../../db/query.ts';
import type { BackupRecordRow } from '../../db/schema/monitoring.ts';
import type { Input } from '../../domain/context.ts';
import { ageInHours, nowIso } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { textOf } from '../../domain/input.ts';
import { type PageInput, readPage } from '../../domain/paging.ts';
import { hexDigestOfBase64, randomUUID } from '../../system/node-services/crypto.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { fileStore, folderOf } from '../../system/node-services/file-store.ts';
import { readHours } from '../input.ts';
import { type DatabaseInspection, inspectDatabase } from './inspection.ts';

interface BackupValidation extends DatabaseInspection {
  checksumMatches: boolean;
  expectedChecksum: string;
  actualChecksum: string;
}

interface BackupView<Inspection = DatabaseInspection> extends BackupRecordRow {
  inspection: Inspection;
}

type DueBackupResult =
  | { created: true; backup: BackupView }
  | { created: false; reason: 'NOT_DUE'; latest: BackupRecordRow }
  | { created: false; reason: 'BACKUP_UNAVAILABLE' };

const SELECT = 'SELECT * FROM backup_records';
/** Marks the name of a copy that is not yet a backup, and of the files that SQLite puts beside it. */
const TEMPORARY = '.tmp';
const NEWEST_FIRST = 'created_at DESC, backup_no DESC';

// The file goes back to the host as it came: decoding a whole database in the script engine takes seconds.
const checksumOf = (path: string) => hexDigestOfBase64('sha256', fileStore.readFile(path, 'base64'));

/** Removes the files whose names hold a text. A failure to do so neither fails a backup nor hides why one failed. */
function removeFiles(folder: string, text: string): void {
  try {
    const names = fileStore.listFolder(folder).filter((name) => name.includes(text));
    for (const name of names) fileStore.deleteFile(`${folder}/${name}`);
  } catch {
    // The next backup tries again.
  }
}

function readFileName(value: unknown): string {
  const fileName = textOf(value);
  invariant(fileName && !fileName.includes('/'), 'INVALID_BACKUP_FILE', '备份文件名无效');
  return fileName;
}

/** Owns the "backups" folder beside the database file and the record of each copy in it. */
export class BackupManager {
  /** Null for an in-memory database, which has no file to copy. */
  readonly folder: string | null;
  private readonly db: DatabaseSync;
  private readonly dbPath: string;

  constructor(db: DatabaseSync, dbPath: string) {
    this.db = db;
    this.dbPath = dbPath;
    this.folder = dbPath === MEMORY_DATABASE ? null : `${folderOf(dbPath)}/backups`;
  }

  /** Gives the backups folder, or refuses when there is none. */
  ensureAvailable(): string {
    invariant(this.folder, 'BACKUP_UNAVAILABLE', '内存数据库不能创建文件备份', 409);
    return this.folder;
  }

  list(input: PageInput = {}): BackupRecordRow[] {
    return queryList(this.db, { select: SELECT, orderBy: NEWEST_FIRST, page: readPage(input, 100, 500) });
  }

  /** Only a valid backup makes the next one wait. */
  createIfDue({ actor = 'system-scheduler', intervalHours }: Input<'actor' | 'intervalHours'> = {}): DueBackupResult {
    if (!this.folder) return { created: false, reason: 'BACKUP_UNAVAILABLE' };
    const latest = queryOne<BackupRecordRow>(
      this.db,
      `${SELECT} WHERE status = 'VALID' ORDER BY ${NEWEST_FIRST} LIMIT 1`,
    );
    if (latest && ageInHours(latest.created_at) < readHours(intervalHours, 24)) {
      return { created: false, reason: 'NOT_DUE', latest };
    }
    return { created: true, backup: this.create({ actor }) };
  }

  create({ actor }: Input<'actor'> = {}): BackupView {
    const folder = this.ensureAvailable();
    fileStore.makeFolder(folder);
    removeFiles(folder, TEMPORARY);
    const stamp = nowIso().replace(/\D/g, '').slice(0, 14);
    const suffix = randomUUID().slice(0, 8);
    const fileName = `exchange-${stamp}-${suffix}.sqlite`;
    const path = `${folder}/${fileName}`;
    const temporaryPath = path + TEMPORARY;
    try {
      this.copyDatabaseTo(temporaryPath);
      const inspection = inspectDatabase(temporaryPath);
      const now = nowIso();
      const record: BackupRecordRow = {
        backup_no: `BKP${stamp}${suffix.toUpperCase()}`,
        file_name: fileName,
        status: inspection.ok ? 'VALID' : 'INVALID',
        byte_size: fileStore.fileStatus(temporaryPath).size,
        checksum: checksumOf(temporaryPath),
        integrity_result: JSON.stringify(inspection),
        created_by: cutText(textOf(actor || 'local-admin'), 80),
        created_at: now,
        validated_at: now,
      };
      // Nothing slow stands between these two, so a copy that is cut off has neither a backup's name nor a record.
      fileStore.rename(temporaryPath, path);
      insertRow<BackupRecordRow>(this.db, 'backup_records', record);
      return { ...record, inspection };
    } catch (error) {
      removeFiles(folder, fileName);
      throw error;
    } finally {
      removeFiles(folder, TEMPORARY);
    }
  }

  /** Judges a backup afresh, against the checksum taken when it was made. */
  validate(name: unknown): BackupView<BackupValidation> {
    const folder = this.ensureAvailable();
    const fileName = readFileName(name);
    const record = queryOne<BackupRecordRow>(this.db, `${SELECT} WHERE file_name = ?`, fileName);
    invariant(record, 'BACKUP_NOT_FOUND', `备份 ${fileName} 不存在`, 404);
    const path = `${folder}/${fileName}`;
    invariant(fileStore.exists(path), 'BACKUP_FILE_MISSING', `备份文件 ${fileName} 已丢失`, 409);

    const actualChecksum = checksumOf(path);
    const inspection: BackupValidation = {
      ...inspectDatabase(path),
      checksumMatches: actualChecksum === record.checksum,
      expectedChecksum: record.checksum,
      actualChecksum,
    };
    const verdict = {
      status: inspection.ok && inspection.checksumMatches ? 'VALID' : 'INVALID',
      integrity_result: JSON.stringify(inspection),
      validated_at: nowIso(),
    } as const;
    updateRows<BackupRecordRow>(this.db, 'backup_records', verdict, { backup_no: record.backup_no });
    return { ...record, ...verdict, inspection };
  }

  /** An instruction for the operator: a running exchange restores nothing. */
  restoreCommand(name: unknown): string {
    this.ensureAvailable();
    return `停止服务后执行：restore-backup ${readFileName(name)} --confirm-offline`;
  }

  private copyDatabaseTo(path: string): void {
    // Committed changes may still lie in the write-ahead log only.
    this.db.exec('PRAGMA wal_checkpoint(FULL)');
    fileStore.copyFile(this.dbPath, path);
  }
}
