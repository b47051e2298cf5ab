/*
 * Adds a status badge to the page and rewrites its text whenever the workspace reports a sync
 * status.
 */
import type { SyncStatus } from '../domain/workspace-sync.ts';
import { account, workspace } from '../services/account.ts';

const NOT_SYNCED = '尚未同步 · 已保留本机副本';

/**
 * The `Record` type makes the compiler demand a text for each status.
 */
const STATUS_TEXTS: Record<SyncStatus, string> = {
  synced: '已保存至本地账户服务',
  pending: '正在保存…',
  conflict: '保存冲突 · 已保留本机副本，请勿清理缓存',
  'account-changed': '账户已变更',
  local: NOT_SYNCED,
  offline: NOT_SYNCED,
};

/** The badge stands outside the app root, where no route change removes it. */
export function showSyncBadge(): void {
  const badge = document.createElement('aside');
  badge.setAttribute('data-workspace-sync', '');
  badge.setAttribute('role', 'status');
  document.body.append(badge);
  workspace.onWorkspaceSync((status) => {
    // Without an account identity the reported status is disregarded.
    badge.textContent = account.accountIdentity() === null ? '未登录 · 草稿仅当前页面' : STATUS_TEXTS[status];
  });
}
