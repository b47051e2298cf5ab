import { html, type Markup } from '#runtime/markup.ts';
import { byId, draw, setTexts } from '../../../shared/elements.ts';
import { number, twoDigits } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { shareOfLargest } from '../../../shared/numbers.ts';
import { bar } from '../../../shared/pieces.ts';
import { compactYuan, formatDateTime, formatMoney } from '../../format.ts';
import { COLORS, lineChart } from '../../kit/line-chart.ts';
import { barRow, codeBadge, listOr, listRow, mark, toneOf } from '../../kit/pieces.ts';
import { alertTypeLabels, riskLabels } from '../../labels.ts';
import { periodTotals, periodTrends } from '../../period.ts';
import { state, workspace } from '../../state.ts';
import { levelName } from '../../wording.ts';
import type { RiskAlert } from '../../workspace.ts';

const LOWEST_HEALTH_SCORE = 60;
const ALERTS_SHOWN = 4;

function healthLabel(score: number): string {
  if (score >= 90) return '运营健康';
  return score >= 80 ? '整体稳健' : '需要关注';
}

function renderHealth(): void {
  const { high_alert_count, high_risk_member_count, frozen_rate } = workspace().overview;
  const earned = 100 - 7 * high_alert_count - 5 * high_risk_member_count - 0.2 * frozen_rate;
  const score = Math.max(LOWEST_HEALTH_SCORE, Math.round(earned));
  byId('health-ring').style.setProperty('--score', `${score}%`);
  setTexts({
    'health-score': String(score),
    'health-label': healthLabel(score),
    'health-note': high_alert_count > 0 ? `${high_alert_count} 项高风险提醒需要优先核验` : '当前没有高风险待办',
  });
}

interface KeyFigure {
  label: string;
  value: string | number;
  unit: string;
  note: string;
  delta: string;
  color: string;
}

function keyFigures(): KeyFigure[] {
  const { overview } = workspace();
  const totals = periodTotals();
  return [
    {
      label: '网体成员',
      value: overview.member_count,
      unit: '人',
      note: `${overview.direct_member_count} 个一级分支`,
      delta: `活跃率 ${overview.active_rate}%`,
      color: COLORS.navy,
    },
    {
      label: '网体资金总额',
      value: formatMoney(overview.total_funds, true),
      unit: '¥',
      note: `可用 ${compactYuan(overview.available_funds)}`,
      delta: `冻结 ${overview.frozen_rate}%`,
      color: COLORS.teal,
    },
    {
      label: `近 ${state.days} 日交易额`,
      value: formatMoney(totals.turnover, true),
      unit: '¥',
      note: `${number(totals.orderCount)} 笔订单`,
      delta: `佣金 ${compactYuan(totals.commission)}`,
      color: COLORS.red,
    },
    {
      label: '风险待办',
      value: overview.open_alert_count,
      unit: '项',
      note: `${overview.high_risk_member_count} 位高风险成员`,
      delta: `${overview.high_alert_count} 项高优先级`,
      color: COLORS.gold,
    },
  ];
}

function keyFigureCard({ label, value, unit, note, delta, color }: KeyFigure): Markup {
  const smallUnit = html`<small>${unit}</small>`;
  return html`<article class="metric-card" style="--metric-color:${color}">
    <span class="metric-label">${label}</span>
    <strong>${unit === '¥' ? [smallUnit, value] : [value, smallUnit]}</strong>
    <footer><small>${note}</small><b>${delta}</b></footer>
  </article>`;
}

function renderBranchRanking(): void {
  const { branches } = workspace().performance;
  const share = shareOfLargest(branches, (branch) => branch.turnover);
  const rows = branches.map((branch, index) =>
    listRow({
      lead: mark(twoDigits(index + 1)),
      title: `${branch.member_name}团队`,
      lines: [`${branch.region} · ${branch.member_count} 人`],
      trail: html`<strong>${formatMoney(branch.turnover, true)}</strong>`,
      foot: bar(share(branch)),
    }),
  );
  draw('branch-ranking', rows);
}

function renderNetworkSummary(): void {
  const { overview, distributions } = workspace();
  const share = shareOfLargest(distributions.levels, (level) => level.count);
  const levels = distributions.levels.map((level) =>
    barRow(
      levelName(Number(level.name)),
      bar(share(level), level.name === '0' ? 'active' : 'success'),
      `${level.count} 人`,
    ),
  );
  draw(
    'network-summary',
    html`<div class="network-orbit">
        <strong>${overview.member_count} 人</strong><span>华东</span><span>华南</span><span>华北</span>
      </div>
      ${levels}
      ${barRow('活跃成员', bar(overview.active_rate, 'pending'), `${overview.active_rate}%`)}`,
  );
}

function alertRow(alert: RiskAlert): Markup {
  return listRow({
    className: `alert-row ${toneOf(alert.severity)}`,
    title: alert.title,
    lines: [
      `${alert.member_name} · ${labelOf(alertTypeLabels, alert.alert_type)} · ${formatDateTime(alert.created_at)}`,
    ],
    trail: codeBadge(riskLabels, alert.severity),
  });
}

export function renderOverview(): void {
  const openAlerts = workspace().alerts.filter((alert) => alert.status === 'OPEN');
  renderHealth();
  draw('overview-metrics', keyFigures().map(keyFigureCard));
  draw('overview-trend', lineChart(periodTrends(), { primary: 'turnover', secondary: 'net_inflow', compact: true }));
  renderBranchRanking();
  renderNetworkSummary();
  draw('alert-preview', listOr(openAlerts.slice(0, ALERTS_SHOWN), alertRow, '当前没有待处理提醒'));
}
