/** The shown scope as a column per level, with its members grouped under their direct parents. */

import { html, type Markup } from '#runtime/markup.ts';
import type { TeamWorkspace } from '../../../../backend/team/workspace/bootstrap.ts';
import { groupBy } from '../../../../shared/lists.ts';
import { draw, setText } from '../../../shared/elements.ts';
import { number } from '../../../shared/format.ts';
import { sumOf } from '../../../shared/numbers.ts';
import { emptyBlock, figureTiles, twoLines } from '../../../shared/pieces.ts';
import type { Store } from '../../frame/store.ts';
import { teamAdminMoney, teamStatusName } from './pieces.ts';

type Member = TeamWorkspace['network'][number];

interface MapContext {
  /** Nothing for a member whose parent is outside the scope, or who has none. */
  parentOf(member: Member): Member | undefined;
  selectedId: string | undefined;
}

const SCOPE_START = '当前范围起点';

function teamNetworkNodeTone({ risk_level, member_status }: Member) {
  if (risk_level === 'HIGH' || member_status === 'SUSPENDED') return 'high';
  if (risk_level === 'MEDIUM' || member_status === 'PENDING' || member_status === 'DORMANT') return 'watch';
  return 'active';
}

const attentionCount = (members: readonly Member[]) =>
  members.filter((member) => teamNetworkNodeTone(member) !== 'active').length;

const byParentThenId = (a: Member, b: Member) =>
  (a.parent_id ?? '').localeCompare(b.parent_id ?? '') || a.member_id.localeCompare(b.member_id);

function pathOf(member: Member, parent: Member | undefined): string {
  if (parent) return `直属上级 · ${parent.member_name}`;
  return member.parent_id ? SCOPE_START : '根网体';
}

function memberCard(member: Member, { parentOf, selectedId }: MapContext): Markup {
  const { member_id: id, member_name: name } = member;
  return html`<button type="button" class="network-node ${teamNetworkNodeTone(member)} ${id === selectedId && 'selected'}"
    data-team-network-node="${id}" aria-label="选择 ${name} 进入网体调整向导">
    <span class="node-head">
      <i>${[...name].at(-1) ?? '员'}</i>
      <span>${twoLines(name, member.member_role)}</span>
      <em>${teamStatusName(member.risk_level)}风险</em>
    </span>
    <span class="node-path">
      <small>${pathOf(member, parentOf(member))}</small>
      <small>${member.region}${member.city}</small>
    </span>
    <span class="node-figures">
      <span><small>直属</small><strong>${number(member.direct_count)} 人</strong></span>
      <span><small>网体</small><strong>${number(member.branch_member_count)} 人</strong></span>
      <span><small>近 30 日业绩</small><strong>${teamAdminMoney(member.branch_turnover)}</strong></span>
    </span>
  </button>`;
}

function levelColumn(level: number, members: readonly Member[], isFirst: boolean, map: MapContext): Markup {
  const attention = attentionCount(members);
  const groups = [...groupBy(members.toSorted(byParentThenId), map.parentOf)].map(
    ([parent, children]) => html`<div class="network-group">
      <header><span>${parent ? `直属于 ${parent.member_name}` : SCOPE_START}</span><small>${children.length} 人</small></header>
      ${children.map((member) => memberCard(member, map))}
    </div>`,
  );
  return html`<section class="network-level">
    <header>
      <strong>L${level}</strong>
      <span>${isFirst ? SCOPE_START : `第 ${level} 层成员`}</span>
      <small>${members.length} 人${attention > 0 && ` · ${attention} 关注`}</small>
    </header>
    ${groups}
  </section>`;
}

export function renderTeamNetworkMap(store: Store): void {
  const workspace = store.teamCenter?.selected;
  if (!workspace) return;
  const members = workspace.network;
  const byId = new Map<string | null, Member>(members.map((member) => [member.member_id, member]));
  const map: MapContext = {
    parentOf: (member) => byId.get(member.parent_id),
    selectedId: store.teamNetworkSelectedMemberId,
  };
  const levels = [...groupBy(members, (member) => member.network_level)].sort(([a], [b]) => a - b);
  const starts = members.filter((member) => !map.parentOf(member));

  setText('team-admin-tree-count', `${members.length} 个节点 · ${levels.length} 个层级`);
  draw(
    'team-admin-tree-summary',
    figureTiles([
      ['当前范围', `${workspace.scope.member_name || '—'}网体`],
      ['成员总数', `${members.length} 人`],
      ['直属宽度', `${sumOf(starts, (member) => member.direct_count)} 条`],
      ['风险关注', `${attentionCount(members)} 人`],
    ]),
  );
  const columns = levels.map(([level, peers], index) => levelColumn(level, peers, index === 0, map));
  draw('team-admin-tree', columns.length > 0 ? columns : emptyBlock('当前范围暂无网体成员'));
}
