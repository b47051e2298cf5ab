import { html, type Markup } from '#runtime/markup.ts';
import { draw } from '../../../shared/elements.ts';
import { shareOfLargest } from '../../../shared/numbers.ts';
import { bar } from '../../../shared/pieces.ts';
import { barRow, drawCards } from '../../kit/pieces.ts';
import { workspace } from '../../state.ts';
import { renderNetworkTree } from './tree.ts';

function distribution(heading: string, rows: { name: string; count: number }[], className?: string): Markup {
  const share = shareOfLargest(rows, (row) => row.count);
  return html`<div class="distribution ${className}">
    <h4>${heading}</h4>
    ${rows.map((row) => barRow(row.name, bar(share(row)), row.count))}
  </div>`;
}

export function renderNetwork(): void {
  const { overview, distributions } = workspace();
  const { regions } = distributions;
  const mainRegions = regions.slice(0, 3).map((region) => region.name);
  const levels = distributions.levels.map(({ name, count }) => ({
    name: name === '0' ? '核心层' : `${name} 级`,
    count,
  }));

  drawCards('network-kpis', [
    { label: '网体总人数', value: `${overview.member_count} 人`, note: `${overview.active_member_count} 人当前活跃` },
    {
      label: '一级分支',
      value: `${overview.direct_member_count} 个`,
      note: `最深 ${overview.max_network_level} 级关系`,
    },
    { label: '覆盖地域', value: `${regions.length} 个`, note: mainRegions.join(' · ') },
    { label: '新增成员', value: `${overview.new_member_count} 人`, note: '近 30 日加入网体' },
  ]);
  draw('network-insights', [distribution('层级分布', levels), distribution('地域分布', regions, 'region')]);
  renderNetworkTree();
}
