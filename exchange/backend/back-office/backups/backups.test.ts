/*
 * Exercises the backup manager and the database inspection against the test office's file store
 * and clock. Most cases start from `takeBackup`, which opens an office at a file path, makes one
 * backup as "olga" and works out where the copy lies; they then damage files, inject faults or
 * move the clock and look at what the manager reports. The folder and the `backup_records` table
 * are checked together where a failure could leave them at odds. The last case calls
 * `inspectDatabase` directly.
 */
import { createHash } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import { fileStore } from '../../system/node-services/file-store.ts';
import { passMinutes } from '../../testing/clock.ts';
import { codeOf, createTestOffice } from '../testing/office-fixture.ts';
import { BackupManager } from './backup-manager.ts';
import { inspectDatabase } from './inspection.ts';

const DB_PATH = '/store/exchange.sqlite';

function takeBackup() {
  const backups = new BackupManager(createTestOffice(DB_PATH).db, DB_PATH);
  const backup = backups.create({ actor: 'olga' });
  return { backups, backup, path: `/store/backups/${backup.file_name}` };
}

describe('a backup', () => {
  it('is a checked copy that holds what was still in the write-ahead log', () => {
    const { backups, backup, path } = takeBackup();
    const bytes = fileStore.readFile(path);
    expect(backup).toMatchObject({
      backup_no: expect.stringMatching(/^BKP20260302020000[0-9A-F]{8}$/),
      file_name: expect.stringMatching(/^exchange-20260302020000-[0-9a-f]{8}\.sqlite$/),
      status: 'VALID',
      byte_size: bytes.length,
      checksum: createHash('sha256').update(bytes).digest('hex'),
      inspection: { ok: true, integrity: 'ok', counts: { accounts: 2, positions: 1, trades: 0 } },
    });
    expect(backups.validate(backup.file_name).status).toBe('VALID');
  });

  it('is found out when damaged, and valid again when put back', () => {
    const { backups, backup, path } = takeBackup();
    const original = fileStore.readFile(path);
    // Overwrites the copy in place and validates it under its recorded name, so the manager meets
    // new bytes with an old record.
    const validateAs = (content: string | Uint8Array) => {
      fileStore.writeFile(path, content);
      return backups.validate(backup.file_name);
    };

    // Both characters take three bytes in UTF-8, so the swap keeps the file's length and page
    // layout. SQLite still finds the copy sound, and the checksum alone gives the change away.
    const renamedMember = Buffer.from(original);
    renamedMember.write('卖', renamedMember.indexOf('买家'));
    expect(validateAs(renamedMember).inspection).toMatchObject({ ok: true, checksumMatches: false });
    // Validation changes the status but keeps the checksum taken at creation. Without that,
    // putting the original bytes back could not make the backup valid again.
    expect(backups.list()).toMatchObject([{ status: 'INVALID', checksum: backup.checksum }]);
    expect(validateAs('no database '.repeat(100)).inspection.integrity).toMatch(/not a database/);
    expect(validateAs(original).status).toBe('VALID');

    fileStore.deleteFile(path);
    expect(codeOf(() => backups.validate(backup.file_name))).toBe('BACKUP_FILE_MISSING');
  });

  it.each(['copy', 'stat', 'read', 'rename', 'insert'])('leaves no copy behind when it fails at "%s"', (step) => {
    const { db, host, countRows } = createTestOffice(DB_PATH);
    const backups = new BackupManager(db, DB_PATH);
    const { file_name: earlier } = backups.create();
    // At most one fault matches per run: the first fires on a file operation named like the step,
    // the second on the SQL that records the backup, when the copy already exists.
    const repairs = [
      host.fail('fs', ({ op }) => op === step),
      host.fail('sqlQuery', ({ sql }) => step === 'insert' && sql.startsWith('INSERT INTO backup_records')),
    ];
    expect(() => backups.create()).toThrow('Injected');
    // The faults are lifted before the folder and the table are read, so the checks themselves
    // cannot run into them.
    for (const repair of repairs) repair();
    expect([fileStore.listFolder('/store/backups'), countRows('backup_records')]).toEqual([[earlier], 1]);
  });

  it('removes the unfinished copies of earlier tries, but no complete one', () => {
    const { backups, backup } = takeBackup();
    const unlisted = 'exchange-20260101000000-0a0a0a0a.sqlite';
    // The bare name stands for a complete copy without a record and must survive; the two `.tmp`
    // names are leftovers that the next `create` clears.
    for (const end of ['', '.tmp', '.tmp-wal']) fileStore.writeFile(`/store/backups/${unlisted}${end}`, 'x');
    const listed = [backup, backups.create()].map(({ file_name }) => file_name);
    expect(fileStore.listFolder('/store/backups').sort()).toEqual([unlisted, ...listed].sort());
  });

  it('is due once the last valid one is as old as the interval, which is at least an hour', () => {
    const { backups } = takeBackup();
    passMinutes(59);
    // Half an hour is raised to one hour, so at 59 minutes nothing is due. One minute later the
    // default interval is still not reached, but an interval of one hour is, at exactly 60
    // minutes.
    expect(backups.createIfDue({ intervalHours: 0.5 })).toMatchObject({ created: false, reason: 'NOT_DUE' });
    passMinutes(1);
    expect(backups.createIfDue().created).toBe(false);
    expect(backups.createIfDue({ intervalHours: 1 })).toMatchObject({ backup: { created_by: 'system-scheduler' } });
  });

  it.each([
    ['../exchange.sqlite', 'INVALID_BACKUP_FILE'],
    ['', 'INVALID_BACKUP_FILE'],
    ['other.sqlite', 'BACKUP_NOT_FOUND'],
  ])('cannot be validated under the name "%s"', (name, code) => {
    const { backups } = takeBackup();
    expect(codeOf(() => backups.validate(name))).toBe(code);
  });

  it('cannot be made of an in-memory database', () => {
    const backups = new BackupManager(createTestOffice().db, ':memory:');
    expect(codeOf(() => backups.create())).toBe('BACKUP_UNAVAILABLE');
    expect(backups.createIfDue()).toEqual({ created: false, reason: 'BACKUP_UNAVAILABLE' });
  });

  it('is not satisfied by a sound database of something else', () => {
    createTestOffice(DB_PATH);
    // SQLite opens a zero-length file as an empty database and finds it sound, so `ok` is false
    // here purely because of the missing tables.
    fileStore.writeFile('/store/empty.sqlite', '');
    const missingTables = ['accounts', 'positions', 'entrusts', 'trades', 'asset_ledger_entries'];
    expect(inspectDatabase('/store/empty.sqlite')).toEqual({ ok: false, integrity: 'ok', missingTables, counts: {} });
  });
});
