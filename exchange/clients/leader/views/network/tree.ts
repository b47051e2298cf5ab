import { html, type Markup } from '#runtime/markup.ts';
import { groupBy } from '../../../../shared/lists.ts';
import { byId, draw, setTexts } from '../../../shared/elements.ts';
import { clamp } from '../../../shared/numbers.ts';
import { compactYuan } from '../../format.ts';
import { cells, person, toneOf } from '../../kit/pieces.ts';
import { state, workspace } from '../../state.ts';
import type { Member } from '../../workspace.ts';

export const COLLAPSED_DEPTH = 2;

/** In whole percent, so that repeated steps gather no rounding error. */
const ZOOM = { min: 70, max: 130, step: 10 };

const zoomPercent = () => Math.round(state.zoom * 100);

function networkNode(member: Member, isRoot: boolean): Markup {
  return html`<button type="button" class="tree-node ${isRoot && 'root-node'}" data-member-id="${member.member_id}">
    <i class="node-risk ${toneOf(member.risk_level)}"></i>
    ${person(member, `${member.member_role} · ${member.city}`)}
    ${cells([
      ['分支规模', `${member.branch_member_count} 人`],
      ['分支业绩', compactYuan(member.branch_turnover)],
    ])}
  </button>`;
}

function tree(root: Member, shown: Member[]): Markup {
  const childrenOf = groupBy(shown, (member) => member.parent_id);

  const branch = (member: Member): Markup => {
    const children = childrenOf
      .get(member.member_id)
      ?.map((child) => html`<div class="tree-child-wrap">${branch(child)}</div>`);
    return html`<div class="tree-branch">
      ${networkNode(member, member === root)}
      ${children && html`<div class="tree-children ${children.length > 1 && 'multiple'}">${children}</div>`}
    </div>`;
  };
  return branch(root);
}

function centreRoot(canvas: HTMLElement): void {
  const root = canvas.querySelector('.root-node')?.getBoundingClientRect();
  if (!root) return;
  canvas.scrollLeft += root.left - canvas.getBoundingClientRect().left - (canvas.clientWidth - root.width) / 2;
}

export function renderNetworkTree(): void {
  const { network, me } = workspace();
  const root = network.find((member) => member.member_id === me.member_id) ?? network[0];
  // The depth counts levels of the whole network, not steps from the scope's root.
  const shown = network.filter((member) => member.network_level <= state.networkDepth);

  draw(
    'network-canvas',
    html`<div class="tree-root" style="--tree-zoom:${state.zoom}">${root && tree(root, shown)}</div>`,
  );
  setTexts({ 'network-visible-count': `${shown.length} 个节点`, 'zoom-value': `${zoomPercent()}%` });
  centreRoot(byId('network-canvas'));
}

export function setTreeDepth(depth: number): void {
  state.networkDepth = depth;
  renderNetworkTree();
}

export function zoomTree(direction: string): void {
  const wanted = zoomPercent() + (direction === 'in' ? ZOOM.step : -ZOOM.step);
  state.zoom = clamp(wanted, ZOOM.min, ZOOM.max) / 100;
  renderNetworkTree();
}
