/** The cards of the team view that are only read. */

import { html, type Markup } from '#runtime/markup.ts';
import type { AdminNetwork, AdminTeamCenter } from '../../../../backend/team/admin/center.ts';
import type { ScorecardMetric } from '../../../../backend/team/scorecard/scorecard.ts';
import type { TeamWorkspace } from '../../../../backend/team/workspace/bootstrap.ts';
import { draw, setText } from '../../../shared/elements.ts';
import { fixedPercent, number } from '../../../shared/format.ts';
import { announcementCategoryLabels, priorityMark } from '../../../shared/labels.ts';
import { bar, drawMetrics, emptyBlock, pill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { dateTime } from '../../frame/format.ts';
import { teamAdminMoney, teamAdminPill } from './pieces.ts';

type Announcement = TeamWorkspace['announcements'][number];

const TEAM_ADMIN_ANNOUNCEMENT_NAMES = announcementCategoryLabels;

const SCORECARD_COLUMNS: Columns<ScorecardMetric> = {
  指标: (row) => twoLines(row.name, row.id),
  当前值: (row) => html`<strong>${row.display_value}</strong>`,
  '状态 / 趋势': ({ status, trend }) =>
    html`${teamAdminPill(status)}<small>${trend?.signal || trend?.delta_display || '等待趋势'}</small>`,
  算法与口径: (row) => twoLines(row.formula, row.definition, row.definition),
  目标区间: (row) => row.target_range,
  建议动作: (row) => twoLines(row.decision_hint, row.management_actions[0] ?? '持续观察'),
};

export function renderTotals({ summary }: AdminTeamCenter, { overview }: TeamWorkspace): void {
  const scopes = `${number(summary.team_scope_count)} 个可管理团队范围`;
  const activity = `活跃率 ${fixedPercent(summary.active_rate, 1)}`;
  const ownTurnover = `当前网体 ${teamAdminMoney(overview.turnover_30d)}`;
  const highAlerts = `${number(summary.high_alert_count)} 项高风险`;
  drawMetrics('team-admin-metrics', [
    { label: '根网体', value: number(summary.network_count), note: scopes, icon: '网' },
    { label: '团队成员', value: number(summary.member_count), note: activity, icon: '人' },
    { label: '近 30 日业绩', value: teamAdminMoney(summary.turnover_30d), note: ownTurnover, icon: '绩' },
    { label: '风险待办', value: number(summary.open_alert_count), note: highAlerts, icon: '险' },
  ]);
}

export function renderDiagnosis({ diagnostics: { overall } }: TeamWorkspace): void {
  const dimensions = overall.dimensions.map(
    ({ name, score, evidence }) =>
      html`<div><span>${name}</span><strong>${number(score)}</strong>${bar(score)}<small>${evidence}</small></div>`,
  );
  const recommendations = overall.recommendations.map(
    ({ priority, title, evidence, action }) => html`<div class="team-step ${priority.toLowerCase()}">
      <i>${priorityMark(priority)}</i>
      <div><strong>${title}</strong><small>${evidence}</small><p>${action}</p></div>
    </div>`,
  );
  const grade = `${overall.grade || '—'} · ${overall.grade_label || '等待分析'}`;
  draw('team-admin-health-score', html`${number(overall.score)}<small>${grade}</small>`);
  draw('team-admin-health', html`<div class="figure-tiles">${dimensions}</div>${recommendations}`);
}

function networkRow(network: AdminNetwork, selectedRootId: string): Markup {
  const { root_member_id: id } = network;
  const size = `${network.region} · ${number(network.member_count)} 人 · 健康度 ${number(network.health_score)}`;
  const exposure = `风险 ${number(network.open_alert_count)} · 拨出 ${fixedPercent(network.payout_ratio, 2)}`;
  return html`<button type="button" class="team-network-row ${id === selectedRootId && 'active'}"
    data-team-admin-scope="${id}">
    <span>${twoLines(`${network.root_member_name}网体`, size)}</span>
    <span>${twoLines(teamAdminMoney(network.turnover_30d), exposure)}</span>
  </button>`;
}

export function renderRootNetworks({ networks, selected_root_id }: AdminTeamCenter): void {
  const rows = networks.map((network) => networkRow(network, selected_root_id));
  setText('team-admin-network-count', `${number(networks.length)} 个根网体`);
  draw('team-admin-networks', rows.length > 0 ? rows : emptyBlock('暂无团队网体'));
}

export function renderScorecard({ operating_metrics: { metrics } }: TeamWorkspace): void {
  setText('team-admin-metric-count', `${metrics.length} 项指标`);
  drawTable('team-admin-operating-table', { columns: SCORECARD_COLUMNS, rows: metrics, empty: '暂无团队经营指标' });
}

function announcementEntry(item: Announcement): Markup {
  const isPinned = item.priority === 'PINNED';
  return html`<div class="team-announcement ${isPinned && 'pinned'}">
    <header>
      ${pill(TEAM_ADMIN_ANNOUNCEMENT_NAMES[item.category] ?? '信息', 'active')}
      <strong>${item.title}</strong>
      ${isPinned && pill('置顶', 'denied')}
    </header>
    <p>${item.summary}</p>
    <small>${item.published_by} · ${dateTime(item.published_at)}</small>
    <small>${item.audience_name}网体${Boolean(item.is_inherited) && ' · 上级下发'}</small>
    <div class="team-receipts">
      <strong>${number(item.read_count)}/${number(item.recipient_count)}</strong>
      <small>负责人回执</small>
      ${bar(item.receipt_rate, 'success')}
      <small>${fixedPercent(item.receipt_rate, 1)}</small>
    </div>
  </div>`;
}

export function renderAnnouncements({ announcements, information_center: { unread, receipt_rate } }: TeamWorkspace) {
  const entries = announcements.map(announcementEntry);
  setText(
    'team-admin-information-count',
    `${number(entries.length)} 条 · ${number(unread)} 条待确认 · 总回执 ${fixedPercent(receipt_rate, 1)}`,
  );
  draw('team-admin-information-list', entries.length > 0 ? entries : emptyBlock('当前网体暂无团队信息'));
}
