/*
 * Draws the security view: the time left in the session, the viewer's identity and scope, the
 * scopes that can be switched to, and the access records. Rendering works out the remaining time
 * once and passes it to both the status chip and the session card, so they cannot disagree.
 * Nothing here counts down; the time shown moves on only with the next render.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { draw, setTexts } from '../../../shared/elements.ts';
import { MINUTE_MS } from '../../../shared/time.ts';
import { formatDateTime } from '../../format.ts';
import { badge, drawCards, listOr, listRow, mark, type SummaryCard } from '../../kit/pieces.ts';
import { accessActionLabels } from '../../labels.ts';
import { workspace } from '../../state.ts';
import type { Workspace } from '../../workspace.ts';

/**
 * Keyed by the audit record's `action`. The tone becomes the row's class name, and both
 * LOGIN_SUCCESS and SCOPE_VIEW read as passed checks.
 */
const ACCESS_KINDS = {
  LOGIN_SUCCESS: { tone: 'login', symbol: '✓', outcome: '校验通过' },
  SCOPE_VIEW: { tone: 'scope', symbol: '⌘', outcome: '校验通过' },
  ACCESS_DENIED: { tone: 'denied', symbol: '!', outcome: '请求已拒绝' },
};

/**
 * Whole minutes, rounded down and never below zero. With 90.5 minutes left, 90 gives "1 小时 30 分";
 * 59 minutes 59 seconds gives "59 分钟"; an expiry in the past gives "0 分钟".
 */
function sessionRemaining(expiresAt: string): string {
  const minutes = Math.floor(Math.max(0, Date.parse(expiresAt) - Date.now()) / MINUTE_MS);
  return minutes >= 60 ? `${Math.floor(minutes / 60)} 小时 ${minutes % 60} 分` : `${minutes} 分钟`;
}

/**
 * Without an identity the role falls to the branch leader's wording, and the name to the viewer's
 * `member_role`. An empty `display_name` falls back too, since `||` is used rather than `??`.
 */
function summaryCards(remaining: string): SummaryCard[] {
  const { identity, viewer, scope, session } = workspace();
  const role = identity?.access_role === 'TEAM_LEADER' ? '总团队长权限' : '分支团队长权限';
  const name = identity?.display_name || viewer.member_role;
  const reach = `递归覆盖 ${scope.branch_member_count} 位成员`;
  const expiry = session ? `到期时间 ${formatDateTime(session.expires_at)}` : '请重新登录以刷新会话';
  return [
    { mark: '身', label: '当前身份', value: name, note: `${viewer.member_name} · ${role}`, tone: 'primary' },
    { mark: '域', label: '当前数据范围', value: `${scope.member_name}网体`, note: reach },
    { mark: '时', label: '短期安全会话', value: remaining, note: expiry },
  ];
}

function scopeRow(option: Workspace['scope_options'][number]): Markup {
  const isCurrent = option.member_id === workspace().scope.member_id;
  return listRow({
    className: isCurrent ? 'current' : '',
    lead: mark(isCurrent ? '✓' : '⌘'),
    title: `${option.member_name}网体`,
    lines: [`${option.member_role} · ${option.region} ${option.city} · 递归 ${option.branch_member_count} 人`],
    trail: badge(isCurrent ? '当前范围' : '允许查看'),
  });
}

/**
 * A record without a scope member, such as one whose name is empty, is described as concerning the
 * identity entrance instead of a member's network.
 */
function accessRow({ action, scope_member_name, created_at }: Workspace['access_audit'][number]): Markup {
  const { tone, symbol, outcome } = ACCESS_KINDS[action];
  const target = scope_member_name ? `${scope_member_name}网体` : '身份入口';
  return listRow({
    className: tone,
    lead: mark(symbol),
    title: accessActionLabels[action],
    lines: [`${target} · ${outcome}`],
    trail: html`<small>${formatDateTime(created_at)}</small>`,
  });
}

/**
 * The session may be absent: the chip then says that its information is unavailable, while the
 * card gets the fixed text chosen here. Both lists may be empty, but only the audit list has a
 * text for that case.
 */
export function renderSecurity(): void {
  const { session, scope_options, access_audit } = workspace();
  const remaining = session ? sessionRemaining(session.expires_at) : '即将失效';
  draw('security-status-chip', html`<i class="status-dot"></i>${session ? `会话剩余 ${remaining}` : '会话信息不可用'}`);
  drawCards('security-summary', summaryCards(remaining));
  setTexts({
    'scope-permission-count': `${scope_options.length} 个可切换范围`,
    'access-audit-count': `最近 ${access_audit.length} 条`,
  });
  draw('scope-permission-list', scope_options.map(scopeRow));
  draw('access-audit-list', listOr(access_audit, accessRow, '暂无访问审计记录'));
}
