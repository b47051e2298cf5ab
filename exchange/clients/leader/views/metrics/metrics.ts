import { html, type Markup } from '#runtime/markup.ts';
import { draw, setText } from '../../../shared/elements.ts';
import { twoDigits, yuan } from '../../../shared/format.ts';
import { bar, rowButton } from '../../../shared/pieces.ts';
import {
  badge,
  cells,
  codeBadge,
  drawCards,
  eyebrow,
  listRow,
  mark,
  ring,
  type SummaryCard,
  splitLine,
  toneOf,
} from '../../kit/pieces.ts';
import { metricStatusLabels } from '../../labels.ts';
import { scorecard } from '../../state.ts';
import { metricTrendClass, metricTrendSymbol, operatingMetricDisplay } from '../../wording.ts';
import type { OperatingMetric, Scorecard } from '../../workspace.ts';

type Priority = Scorecard['priorities'][number];

function trendChip(trend: OperatingMetric['trend']): Markup {
  return badge(`${metricTrendSymbol(trend)} ${trend.signal} · ${trend.delta_display}`, metricTrendClass(trend));
}

function scoreHero({ score, grade, healthy_count, watch_count, action_count }: Scorecard['summary']): Markup {
  return html`${ring(score, score, '经营指标分')}
    <div>
      ${eyebrow('13-METRIC SCORECARD')}
      <h3>${grade}经营状态</h3>
      <p>指标只回答三个问题：团队有没有真实增长、组织是否健康、奖励成本是否可控。</p>
    </div>
    ${cells([
      ['稳健', healthy_count],
      ['关注', watch_count],
      ['改善', action_count],
    ])}`;
}

function priorityRow(priority: Priority, index: number): Markup {
  return listRow({
    className: toneOf(priority.status),
    data: { 'data-operating-metric': priority.id },
    lead: mark(twoDigits(index + 1)),
    title: priority.name,
    lines: [priority.evidence, priority.decision_hint],
    trail: codeBadge(metricStatusLabels, priority.status),
  });
}

function thresholdCards(thresholds: Scorecard['thresholds']): SummaryCard[] {
  return [
    { label: '活跃 PV', value: yuan(thresholds.active_min_pv), note: '个人达到才计为有效活跃' },
    {
      label: '有效线 GV',
      value: yuan(thresholds.qualified_leg_min_gv),
      note: `且至少 ${thresholds.qualified_leg_min_active} 位活跃成员`,
    },
    {
      label: '晋级 PV / GV',
      value: `${yuan(thresholds.rank_min_pv)} / ${yuan(thresholds.rank_min_gv)}`,
      note: `且 ${thresholds.rank_min_active_directs} 位直属活跃`,
    },
  ];
}

function actionRow(priority: Priority, index: number): Markup {
  return listRow({
    className: toneOf(priority.status),
    lead: mark(twoDigits(index + 1)),
    title: [priority.name, codeBadge(metricStatusLabels, priority.status)],
    lines: [priority.decision_hint, priority.evidence, trendChip(priority.trend)],
    foot: html`<div class="button-row">
      ${rowButton('查看规则', { 'data-operating-metric': priority.id })}
      ${rowButton(priority.related_label, { 'data-metric-route': priority.related_view })}
    </div>`,
  });
}

function metricTile(metric: OperatingMetric): Markup {
  return html`<button type="button" class="tile ${toneOf(metric.status)}" data-operating-metric="${metric.id}">
    ${splitLine(metric.acronym, codeBadge(metricStatusLabels, metric.status))}
    <strong class="tile-figure">${operatingMetricDisplay(metric)}</strong>
    ${splitLine(html`<strong>${metric.name}</strong>`, metric.name_en)}
    <small>${metric.evidence}</small>
    ${trendChip(metric.trend)}
    ${bar(metric.score)}
  </button>`;
}

function groupCard({ group, name, metrics }: Scorecard['groups'][number]): Markup {
  return html`<article class="card">
    <header class="card-head"><div>${eyebrow(group)}<h3>${name}</h3></div><small>${metrics.length} 项</small></header>
    ${metrics.map(metricTile)}
  </article>`;
}

export function renderOperatingMetrics(): void {
  const card = scorecard();
  if (!card) return;
  const { summary, priorities, thresholds, groups } = card;
  setText('metric-health-chip', `${summary.score} 分 · ${summary.grade} · ${summary.healthy_count} 项稳健`);
  draw('metric-score-hero', scoreHero(summary));
  draw('metric-priority-list', priorities.map(priorityRow));
  drawCards('metric-thresholds', thresholdCards(thresholds));
  draw('metric-action-board', priorities.map(actionRow));
  draw('metric-group-board', groups.map(groupCard));
}
