/*
 * Draws the analysis tab: a card per goal with its forecast and an adjust button, then a row per
 * operating metric. Goals are converted from stored to shown units through goalUnit, while metrics
 * arrive with their display text ready.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { fixedPercent } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import type { TeamGoal, TeamWorkspace } from '../../answers.ts';
import { progressBar, sectionHeading, statusChip } from '../../kit/blocks.ts';
import { forecastName, GOAL_NAMES, goalsOf, goalUnit, placeOf, teamStatusChip, teamTone } from './labels.ts';

/**
 * Both values are divided by the scale before formatting: a TURNOVER of 1,250,000 fen over 100
 * gives 12,500 yuan for compactYuan. The progress is the answer's own figure and is not derived
 * from these two values.
 */
function goalCard(goal: TeamGoal): Markup {
  const { format, scale } = goalUnit(goal);
  return html`
    <article class="card team-goal">
      <header class="split">
        <h3>${labelOf(GOAL_NAMES, goal.goal_type)}</h3>
        ${statusChip({ label: forecastName(goal), tone: teamTone(goal.forecast_status) })}
      </header>
      <div class="split">
        <strong>${format(goal.current_value / scale)}</strong><small>目标 ${format(goal.target_value / scale)}</small>
      </div>
      ${progressBar(goal.progress)}
      <footer class="split">
        <small>完成 ${fixedPercent(goal.progress)}</small>
        <button class="small-button" data-team-goal="${goal.goal_id}">调整目标</button>
      </footer>
    </article>`;
}

/**
 * The trailing text is the change since before, or the target range when there is no trend or its
 * text is empty.
 */
function metricRow(metric: TeamWorkspace['operating_metrics']['metrics'][number], index: number): Markup {
  return html`
    <article class="card team-metric">
      <i class="ordinal">${placeOf(index)}</i>
      <header><strong>${metric.name}</strong>${teamStatusChip(metric.status)}</header>
      <p>${metric.definition}</p>
      <small class="boxed">${metric.formula}</small>
      <div class="trailing">
        <strong>${metric.display_value}</strong><small>${metric.trend?.delta_display || metric.target_range}</small>
      </div>
    </article>`;
}

/**
 * The 13 in the heading is fixed text; the rows follow whatever number of metrics the answer
 * holds.
 */
export function renderTeamPerformance(workspace: TeamWorkspace): Markup {
  return html`
    <div class="card-list">${goalsOf(workspace).map(goalCard)}</div>
    ${sectionHeading('13 项经营指标', '定义、算法、趋势和建议统一呈现')}
    <div class="card-list">${workspace.operating_metrics.metrics.map(metricRow)}</div>`;
}
