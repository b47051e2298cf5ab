/*
 * Draws the table of administrators and handles the edit and disable buttons in its rows. Each
 * button carries the username in a data attribute; a click hands that username back, and the
 * account is looked up in the store again before a form or confirmation opens. Editing goes
 * through the shared record form, while disabling sends a DELETE request once it is confirmed.
 * System-managed accounts are kept out of both by giving their rows no buttons.
 */
import type { MarkupValue } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { type Labels, labelOf } from '../../../shared/labels.ts';
import { longText, rowButton, type Status, statusPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { openRecordForm } from '../../forms/form-dialog.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext } from '../../frame/context.ts';
import { ROLE_UI } from '../../frame/roles.ts';
import type { Administrator, Store } from '../../frame/store.ts';

// This list words roles and permissions more briefly than the rest of the console.
const ROLES: Record<string, Status> = {
  SUPER_ADMIN: ['超级管理员', 'denied'],
  OPERATOR: ['运营员', 'success'],
  REVIEWER: ['复核员', 'pending'],
  AUDITOR: ['审计员', 'success'],
};

/**
 * Keyed by the permission codes in an account's list, with `*` standing for all permissions. A new
 * code needs an entry here to get a short name.
 */
const PERMISSION_NAMES: Labels = {
  '*': '全部权限',
  READ: '只读',
  TRADE: '交易操作',
  CONFIG: '运营配置',
  REQUEST_HIGH_RISK: '提交高风险申请',
  RECONCILE: '日终对账',
  REVIEW_HIGH_RISK: '复核',
  EXECUTE_HIGH_RISK: '执行复核项',
  BACKUP_CREATE: '创建备份',
  BACKUP_VALIDATE: '校验备份',
  USER_ADMIN: '用户管理',
  MONITOR_CONTROL: '运行巡检',
  TASK_CREATE: '创建任务',
  TASK_WORK: '处理任务',
};

/**
 * Accepts undefined because the confirmation may not find the account; that case reads as
 * disabled.
 */
const enabledName = (user: Administrator | undefined) => (user?.enabled ? '启用' : '停用');

/**
 * A system-managed account gets a dash, an enabled one gets edit and disable, and a disabled one
 * keeps only edit, since there is nothing left to disable.
 */
function userButtons({ username, enabled, system_managed }: Administrator): MarkupValue {
  if (system_managed) return '—';
  const edit = rowButton('编辑 / 换密钥', { 'data-edit-admin-user': username });
  return enabled ? [edit, rowButton('停用', { 'data-disable-admin-user': username }, 'danger')] : edit;
}

/**
 * The keys are the column headings, and each function builds that column's cell from one account.
 */
const COLUMNS: Columns<Administrator> = {
  管理员: (row) => twoLines(row.display_name, row.username),
  角色: (row) => statusPill(ROLES, row.role, 'success'),
  权限: (row) => longText(row.permissions.map((code) => labelOf(PERMISSION_NAMES, code)).join('、')),
  密钥指纹: (row) => `${row.key_fingerprint}…`,
  状态: (row) => enabledName(row) + (row.system_managed ? ' · 系统内置' : ''),
  操作: userButtons,
};

export function renderAdministrators({ adminUsers }: Store): void {
  setText('admin-user-count', `${adminUsers.length} 个管理身份`);
  drawTable('admin-user-table', { columns: COLUMNS, rows: adminUsers, empty: '当前身份无权查看管理员列表' });
}

/**
 * Gives undefined when the username is not in the store's current list, so both callers must allow
 * for that.
 */
const findUser = ({ store }: AdminContext, username: string) =>
  store.adminUsers.find((user) => user.username === username);

function openAdminUser(admin: AdminContext, username: string): void {
  const user = findUser(admin, username);
  // A system-managed account is passed on as undefined, just like one that was not found. The form
  // helper therefore never receives a record for it, only the message that such accounts are
  // changed through the environment.
  const editable = user?.system_managed ? undefined : user;
  openRecordForm(admin, 'adminUser', 'selectedAdminUser', editable, '该系统内置身份只能通过环境配置修改');
}

/**
 * The looked-up account only fills in the confirmation. The request itself needs nothing but the
 * username, so missing details appear as dashes.
 */
function disableAdminUser(admin: AdminContext, username: string): void {
  const user = findUser(admin, username);
  const confirmation: ConfirmationRequest = {
    kicker: 'IDENTITY CONTROL',
    title: '停用管理身份',
    summary: '停用后，该管理员将不能继续进入管理中心或调用管理接口。',
    objects: [
      ['登录标识', username],
      ['显示名称', user?.display_name || '—'],
      ['管理角色', user ? ROLE_UI[user.role].label : '—'],
      ['当前状态', enabledName(user)],
    ],
    impact: '管理密钥会立即失效；历史审计事件和责任链记录仍保留原身份。',
    tone: 'danger',
    confirmLabel: '确认停用',
  };
  // The callback holds the request, so that confirmedCommand decides when it is sent. The returned
  // string is the message for success.
  confirmedCommand(admin, confirmation, async () => {
    await api(admin, 'DELETE /api/admin/users/:username', { params: [username] });
    return '管理员已停用';
  });
}

export function bindAdministrators(admin: AdminContext): void {
  delegateClicks('admin-user-table', {
    'data-edit-admin-user': (username) => openAdminUser(admin, username),
    'data-disable-admin-user': (username) => disableAdminUser(admin, username),
  });
}
