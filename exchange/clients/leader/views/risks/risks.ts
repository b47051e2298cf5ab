/*
 * Draws the risk view: a summary chip, four cards, the filter controls and the list of alerts. The
 * figures come from the workspace's `risk_center`, so the filters narrow the list without changing
 * them. The chosen filters live in the shared `state`; each choice is written there first and the
 * whole view is then drawn again from it.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { draw, setControlValue, setText } from '../../../shared/elements.ts';
import { labelOf } from '../../../shared/labels.ts';
import { formatDateTime } from '../../format.ts';
import { markActive, passesChoice } from '../../kit/controls.ts';
import { codeBadge, drawCards, listOr, listRow, mark, type SummaryCard, toneOf, warningIf } from '../../kit/pieces.ts';
import { alertTypeLabels, riskLabels, riskStatusLabels } from '../../labels.ts';
import { state, workspace } from '../../state.ts';
import type { RiskAlert } from '../../workspace.ts';

const SEVERITY_SYMBOLS = { HIGH: '!', MEDIUM: '△', LOW: 'i' };

/**
 * The high-risk count sets both the note and the tone of its card, so the two change together. The
 * resolution rate is shown as the workspace gives it, with only the percent sign added.
 */
function summaryCards(): SummaryCard[] {
  const { active, open, high_active, acknowledged, linked_action_count, resolution_rate, resolved, total } =
    workspace().risk_center;
  const highNote = high_active > 0 ? '需要优先核验与定责' : '当前无高风险待办';
  return [
    { label: '当前待处置', value: active, note: `${open} 项待研判`, tone: 'primary' },
    { label: '高风险待办', value: high_active, note: highNote, tone: warningIf(high_active) },
    { label: '已知悉跟踪', value: acknowledged, note: `${linked_action_count} 项关联行动任务` },
    { label: '风险解决率', value: `${resolution_rate}%`, note: `${resolved}/${total} 项已有结论` },
  ];
}

/**
 * An alert must pass both filters. `ACTIVE` is not a status that an alert has, but stands for
 * everything except RESOLVED: under it OPEN and ACKNOWLEDGED alerts pass, while other choices go
 * through `passesChoice`.
 */
function alertMatches({ severity, status }: RiskAlert): boolean {
  const { riskFilter, riskStatusFilter } = state;
  const passesStatus = riskStatusFilter === 'ACTIVE' ? status !== 'RESOLVED' : passesChoice(riskStatusFilter, status);
  return passesStatus && passesChoice(riskFilter, severity);
}

/**
 * `data-alert-id` holds the `alert_no`, the same key by which the risk drawer finds its alert, so
 * the two must stay in step.
 */
function alertRow(alert: RiskAlert): Markup {
  const related = alert.related_action_count;
  return listRow({
    className: `risk-row ${toneOf(alert.severity)} status-${toneOf(alert.status)}`,
    data: { 'data-alert-id': alert.alert_no },
    lead: mark(SEVERITY_SYMBOLS[alert.severity]),
    title: alert.title,
    trail: codeBadge(riskStatusLabels, alert.status),
    foot: html`<p>${alert.description}</p>
      <div class="tag-list">
        ${codeBadge(riskLabels, alert.severity)}
        <small>${alert.member_name} · ${alert.member_role} · ${alert.city}</small>
      </div>
      <div class="tag-list">
        <small>更新 ${formatDateTime(alert.updated_at)}</small>
        <small>${labelOf(alertTypeLabels, alert.alert_type)}</small>
        <small>${related > 0 ? `关联 ${related} 项行动` : '尚未关联行动'}</small>
      </div>`,
  });
}

/**
 * The controls are set from `state` on each call, so they agree with the list even when the filter
 * was not changed through them.
 */
export function renderRisks(): void {
  const { risk_center, alerts } = workspace();
  setText('risk-summary-chip', `${risk_center.active} 项待处置 · ${risk_center.high_active} 项高风险`);
  drawCards('risk-summary', summaryCards());
  markActive('risk-filters', 'data-risk-filter', state.riskFilter);
  setControlValue('risk-status-filter', state.riskStatusFilter);
  draw('risk-list', listOr(alerts.filter(alertMatches), alertRow, '当前筛选下没有风险提醒'));
}

/**
 * Stores before drawing, because `renderRisks` takes the filter from `state` and not as an
 * argument.
 */
export function chooseRiskSeverity(severity: string): void {
  state.riskFilter = severity;
  renderRisks();
}

export function chooseRiskStatus(status: string): void {
  state.riskStatusFilter = status;
  renderRisks();
}
