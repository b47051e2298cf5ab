/*
 * Fills the parts of the frame that say who is signed in, which scope the figures cover and how
 * fresh they are. `renderIdentity` reads the workspace once, has `renderScopeChoice` rebuild the
 * scope select, then writes the plain texts together. Nothing is kept between calls, so it has to
 * run again whenever the workspace changes.
 */
import { byId, draw, setDisabled, setTexts } from '../../shared/elements.ts';
import { refillSelect } from '../../shared/select.ts';
import { formatDateTime, initials } from '../format.ts';
import { person } from '../kit/pieces.ts';
import { workspace } from '../state.ts';

/**
 * The hero's pending number counts members in any of these statuses, not just PENDING.
 */
const PENDING_STATUSES = ['PENDING', 'DORMANT', 'SUSPENDED'];

function renderScopeChoice(): void {
  const { scope, scope_options } = workspace();
  // A drill-down can reach a scope below the direct branches, which the server does not list.
  const isListed = scope_options.some((option) => option.member_id === scope.member_id);
  // The select is told below to choose the current scope's id, so an option with that id has to
  // exist.
  const scopes = isListed ? scope_options : [...scope_options, scope];
  // Counted after the append: one listed branch plus an unlisted current scope makes two, so the
  // way back stays open.
  const canSwitch = scopes.length > 1;

  refillSelect(
    'scope-select',
    scopes.map((option) => [option.member_id, `${option.member_name} · ${option.branch_member_count}人`]),
    scope.member_id,
  );
  setDisabled('scope-select', !canSwitch);
  byId('scope-control').setAttribute(
    'title',
    canSwitch ? '切换后，全部经营数据将按所选网体重新汇总' : '当前身份仅有一个可见网体',
  );
}

export function renderIdentity(): void {
  const { viewer, identity, scope, overview, members, action_center, generated_at } = workspace();
  const time = formatDateTime(generated_at);

  draw('leader-mini', person(viewer, `${identity?.display_name || viewer.member_role} · ${viewer.fund_account}`));
  byId('header-avatar').style.background = viewer.avatar_color;
  renderScopeChoice();
  setTexts({
    'header-avatar': initials(viewer.member_name),
    'hero-name': viewer.member_name,
    'hero-scope-label': `数据范围：${scope.member_name}网体 · 递归 ${overview.member_count} 人`,
    'hero-alert-count': String(overview.open_alert_count),
    'hero-pending-count': String(members.filter((member) => PENDING_STATUSES.includes(member.member_status)).length),
    'hero-generated': `${time} 更新`,
    'sidebar-sync': `${time} 已同步`,
    'risk-badge': String(overview.open_alert_count),
    'action-badge': String(action_center.active),
    'info-badge': String(overview.unread_announcement_count),
  });
}
