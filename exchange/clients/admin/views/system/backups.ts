/*
 * Lists the database backups and lets an operator validate one again. The row button carries the
 * file name, which becomes the path parameter of the validation request. The status in the answer
 * decides both the outcome and its wording.
 */
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { pill, rowButton, shortHash, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import { runCheck } from '../../frame/commands.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import type { Store } from '../../frame/store.ts';

const COLUMNS: Columns<Store['backups'][number]> = {
  '创建时间 / 编号': (row) => twoLines(dateTime(row.created_at), row.backup_no),
  文件: (row) => row.file_name,
  状态: (row) => (row.status === 'VALID' ? pill('完整', 'success') : pill('异常', 'rejected')),
  // Rounds up, so a small file never shows as 0 KB: 1 byte gives 1 KB, and 1,536 bytes give 2 KB.
  大小: (row) => `${number(Math.ceil(row.byte_size / 1024))} KB`,
  'SHA-256': (row) => shortHash(row.checksum, 16),
  操作: (row) => rowButton('重新校验', { 'data-validate-backup': row.file_name }),
};

export function renderBackups({ backups }: Store): void {
  setText('backup-count', `${backups.length} 份备份`);
  drawTable('backup-table', { columns: COLUMNS, rows: backups, empty: '尚未创建数据库备份' });
}

function validateBackup(admin: AdminContext, fileName: string): void {
  runCheck(admin, async () => {
    const backup = await api(admin, 'POST /api/admin/backups/:fileName/validate', { params: [fileName], body: {} });
    // An answered request can still be a failed check: any status other than VALID is reported
    // with `ok` false.
    const ok = backup.status === 'VALID';
    return { ok, text: ok ? '备份完整性与校验和均正常' : '备份校验发现异常' };
  });
}

export function bindBackups(admin: AdminContext): void {
  delegateClicks('backup-table', { 'data-validate-backup': (fileName) => validateBackup(admin, fileName) });
}
