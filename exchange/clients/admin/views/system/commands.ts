/** The commands of the status card. The dashboard's workbench offers some of them too. */

import { whileDisabled } from '../../../shared/elements.ts';
import { newIdempotencyKey } from '../../../shared/requests.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand, runCheck, runCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext } from '../../frame/context.ts';

/**
 * Sent as the limit of one dispatch request.
 */
const DISPATCH_LIMIT = 50;

/**
 * Files a request for review and resets nothing itself. The message returns the request number.
 */
export function resetDemo(admin: AdminContext): Promise<boolean> {
  const { me } = admin.store;
  const confirmation: ConfirmationRequest = {
    kicker: 'HIGH-RISK REQUEST',
    title: '提交恢复演示数据申请',
    summary: '此步骤只创建高风险复核申请，不会立即重置数据库。',
    objects: [
      ['申请类型', '恢复演示数据'],
      ['发起身份', me?.display_name || me?.username || '当前管理员'],
      ['后续流程', '异人复核并执行'],
    ],
    impact: '执行后现有本地业务数据会被演示基线替换，必须由另一名有权限的操作员复核。',
    tone: 'danger',
    confirmLabel: '提交复核申请',
  };
  return confirmedCommand(admin, confirmation, async () => {
    // The key is made inside the callback, so it belongs to a confirmed submission and not to the
    // opening of the dialog.
    const idempotencyKey = newIdempotencyKey('demo-reset');
    const { request_no } = await api(admin, 'POST /api/admin/reset', { body: {}, idempotencyKey });
    return `恢复申请已提交：${request_no}`;
  });
}

/**
 * The check runs inside whileDisabled, which ties the button's disabled state to the promise and
 * so discourages a second click during the run.
 */
export function runHealthCheck(admin: AdminContext): Promise<boolean> {
  return whileDisabled('health-check-button', () =>
    runCheck(admin, async () => {
      const { criticalCount, warningCount } = await api(admin, 'POST /api/admin/alerts/evaluate', { body: {} });
      // Only critical alerts make the check fail. With 0 critical and 4 warnings it still passes,
      // and the 4 appears in the text.
      if (criticalCount > 0) return { ok: false, text: `巡检发现 ${criticalCount} 条严重告警` };
      return { ok: true, text: `巡检完成：${warningCount} 条警告` };
    }),
  );
}

/**
 * Asks the backend for one dispatch run and reports how many events were delivered and how many
 * failed.
 */
export function dispatchOutbox(admin: AdminContext): Promise<boolean> {
  return whileDisabled('outbox-dispatch-button', () =>
    runCommand(admin, async () => {
      const result = await api(admin, 'POST /api/admin/outbox/dispatch', { body: { limit: DISPATCH_LIMIT } });
      // A skipped run carries a reason, not delivery counts, so this case must return before
      // `result.run` is read. Failed deliveries in a run that did take place do not turn `ok`
      // false; they are only counted in the text.
      if (result.skipped) return { ok: false, text: `事件投递未执行：${result.reason}` };
      return { ok: true, text: `事件投递完成：送达 ${result.run.delivered}，失败 ${result.run.failed}` };
    }),
  );
}

export function createBackup(admin: AdminContext): Promise<boolean> {
  return whileDisabled('backup-button', () =>
    runCommand(admin, async () => {
      const { status, file_name } = await api(admin, 'POST /api/admin/backups', { body: {} });
      return { ok: status === 'VALID', text: `备份已创建并校验：${file_name}` };
    }),
  );
}
