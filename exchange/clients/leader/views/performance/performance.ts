import { html } from '#runtime/markup.ts';
import { byId, draw, setText } from '../../../shared/elements.ts';
import { signed, yuan } from '../../../shared/format.ts';
import { shareOfLargest, sumOf } from '../../../shared/numbers.ts';
import { bar, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { compactYuan } from '../../format.ts';
import { markActive } from '../../kit/controls.ts';
import { COLORS, lineChart } from '../../kit/line-chart.ts';
import { drawCards, listRow, medal, person, type SummaryCard } from '../../kit/pieces.ts';
import { periodTotals, periodTrends } from '../../period.ts';
import { type PerformanceMetric, state, workspace } from '../../state.ts';
import type { TrendRow, Workspace } from '../../workspace.ts';

type RankedMember = Workspace['performance']['members'][number];

const METRICS = {
  turnover: { title: '交易额', valueType: 'money', rankBy: 'month_turnover', basis: '近 30 日交易额' },
  commission: { title: '佣金贡献', valueType: 'money', rankBy: 'month_commission', basis: '佣金贡献' },
  order_count: { title: '订单量', valueType: 'count', rankBy: 'month_orders', basis: '订单量' },
} as const;

/** How a branch's track is divided between its two bars, in percent. */
const TRACK = { turnover: 72, commission: 28 };

const isMetric = (name: string): name is PerformanceMetric => Object.hasOwn(METRICS, name);

function summaryCards(rowCount: number): SummaryCard[] {
  const { turnover, commission, inflow, outflow, orderCount, activeCount } = periodTotals();
  const commissionRate = (commission / Math.max(turnover, 1)) * 100;
  const dailyActive = Math.round(activeCount / Math.max(rowCount, 1));
  return [
    { label: '团队交易额', value: compactYuan(turnover), note: `${orderCount} 笔有效订单` },
    { label: '团队佣金', value: compactYuan(commission), note: `佣金率 ${commissionRate.toFixed(2)}%` },
    { label: '资金净流入', value: compactYuan(inflow - outflow), note: `流入 ${compactYuan(inflow)}` },
    { label: '日均活跃', value: `${dailyActive} 人`, note: `当前活跃率 ${workspace().overview.active_rate}%` },
  ];
}

/** The period's second half against its first; an odd row goes to the second. */
function renderGrowth(rows: TrendRow[]): void {
  const middle = Math.floor(rows.length / 2);
  const total = (half: TrendRow[]) => sumOf(half, (row) => row[state.metric]);
  const first = total(rows.slice(0, middle));
  const growth = first ? ((total(rows.slice(middle)) - first) / first) * 100 : 0;
  setText('performance-growth', `${signed(growth, 1)}% 环比`);
  byId('performance-growth').style.color = growth >= 0 ? COLORS.teal : COLORS.red;
}

function renderBranchCompare(): void {
  const { branches } = workspace().performance;
  const turnoverShare = shareOfLargest(branches, (branch) => branch.turnover, TRACK.turnover);
  const commissionShare = shareOfLargest(branches, (branch) => branch.commission, TRACK.commission);
  const rows = branches.map((branch) =>
    listRow({
      title: `${branch.member_name}团队`,
      lines: [`${branch.member_count} 人 · ${branch.order_count} 单`],
      trail: twoLines(`交易额 ${compactYuan(branch.turnover)}`, `贡献 ${branch.contribution_rate}%`),
      foot: html`<div class="bar compare-track">
        <i style="width:${turnoverShare(branch)}%"></i>
        <i style="width:${commissionShare(branch)}%"></i>
      </div>`,
    }),
  );
  draw('branch-compare', rows);
}

const COLUMNS: Columns<RankedMember> = {
  排名: (member) => medal(member.rank),
  成员: (member) => person(member, member.member_role),
  所属地区: (member) => `${member.region} / ${member.city}`,
  交易额: (member) => yuan(member.month_turnover),
  佣金贡献: (member) => yuan(member.month_commission),
  订单数: (member) => member.month_orders,
  贡献占比: ({ contribution_rate }) => [`${contribution_rate}%`, bar(contribution_rate * 3)],
};

function renderPerformanceTable(): void {
  const { rankBy, basis } = METRICS[state.metric];
  const rows = [...workspace().performance.members]
    .sort((one, other) => Number(other[rankBy]) - Number(one[rankBy]))
    .map((member, index) => ({ ...member, rank: index + 1 }));
  setText('ranking-note', `按${basis}排序`);
  drawTable('performance-table', { columns: COLUMNS, rows });
}

export function renderPerformance(): void {
  const rows = periodTrends();
  const { title, valueType } = METRICS[state.metric];
  markActive('metric-switch', 'data-metric', state.metric);
  drawCards('performance-summary', summaryCards(rows.length));
  renderGrowth(rows);
  setText('performance-chart-title', `近 ${state.days} 日${title}`);
  draw('performance-chart', lineChart(rows, { primary: state.metric, valueType }));
  renderBranchCompare();
  renderPerformanceTable();
}

export function choosePerformanceMetric(metric: string): void {
  if (!isMetric(metric)) return;
  state.metric = metric;
  renderPerformance();
}
