/*
 * Draws the health diagnosis of the network on show: an overall score, its dimensions,
 * recommendations and the direct branches. Scores, grades and evidence arrive ready in the loaded
 * workspace, and the code here only turns them into tones, symbols and rows. `renderDiagnostics`
 * reads the document once and passes each part to its own row or card builder.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { draw, setTexts } from '../../../shared/elements.ts';
import { bar, twoLines } from '../../../shared/pieces.ts';
import { signedPercent } from '../../format.ts';
import { badge, cells, listOr, listRow, mark, ring, toneOf } from '../../kit/pieces.ts';
import { workspace } from '../../state.ts';
import type { Diagnostics } from '../../workspace.ts';

const PRIORITY_SYMBOLS = { HIGH: '!', MEDIUM: '△', LOW: '✓' };

function scoreCard(overall: Diagnostics['overall']): Markup {
  return html`${ring(overall.score, overall.score, '综合健康分')}
    <div>
      <div class="tag-list">${badge(`${overall.grade} 级`, toneOf(overall.grade))}<span>${overall.grade_label}</span></div>
      <h3>${overall.member_name}网体经营画像</h3>
      <p>综合五项经营指标计算，分值用于定位短板，不替代业务审核和风险处置结论。</p>
    </div>
    ${cells([
      ['诊断成员', `${overall.member_count} 人`],
      ['待办提醒', `${overall.open_alert_count} 项`],
      ['动能变化', signedPercent(overall.momentum_growth)],
    ])}`;
}

/**
 * Both bounds belong to the better tone: 85 is good, 84 and 70 are attention, 69 is weak. Only the
 * dimension rows use these bounds; the score card and the branches take their tone from the served
 * grade.
 */
function scoreTone(score: number): string {
  if (score >= 85) return 'good';
  return score >= 70 ? 'attention' : 'weak';
}

function dimensionRow({ name, score, evidence }: Diagnostics['overall']['dimensions'][number]): Markup {
  return listRow({
    className: `dimension-row ${scoreTone(score)}`,
    title: name,
    trail: html`<strong>${score}</strong>`,
    foot: html`${bar(score)}<small>${evidence}</small>`,
  });
}

function recommendationRow(advice: Diagnostics['recommendations'][number]): Markup {
  return listRow({
    className: toneOf(advice.priority),
    lead: mark(PRIORITY_SYMBOLS[advice.priority]),
    title: `${advice.title} · ${advice.category}`,
    lines: [advice.evidence, advice.action],
  });
}

/**
 * The row carries the branch's member id as a data attribute, which identifies the scope it stands
 * for.
 */
function branchRow(branch: Diagnostics['branches'][number]): Markup {
  return listRow({
    className: `branch-health-row ${toneOf(branch.grade)}`,
    data: { 'data-diagnostic-scope': branch.member_id },
    lead: mark(branch.grade),
    title: `${branch.member_name}网体`,
    lines: [`${branch.region} · ${branch.member_count} 人`, branch.top_issue],
    trail: twoLines(branch.score, `${branch.attention_count} 项关注`),
    foot: bar(branch.score),
  });
}

/**
 * Nothing is sorted here. The branch label promises the lowest scores first, so that order has to
 * come with the document.
 */
export function renderDiagnostics(): void {
  const { overall, recommendations, branches } = workspace().diagnostics;
  setTexts({
    'diagnostic-status-chip': `综合诊断 ${overall.score} 分 · ${overall.grade_label}`,
    'diagnostic-action-count': `${recommendations.length} 项建议`,
    'branch-health-count': branches.length > 0 ? `${branches.length} 个直属分支 · 低分优先` : '当前范围无直属分支',
  });
  draw('diagnostic-score-card', scoreCard(overall));
  draw('diagnostic-dimensions', overall.dimensions.map(dimensionRow));
  draw('diagnostic-actions', recommendations.map(recommendationRow));
  draw('branch-health-list', listOr(branches, branchRow, '当前网体没有可继续下钻的直属分支'));
}
