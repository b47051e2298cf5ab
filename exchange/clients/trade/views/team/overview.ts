/*
 * Draws the first tab of the team page: four headline figures, the health diagnosis, the signals
 * that need attention and the direct branches. renderTeamOverview gives the same workspace to four
 * functions, each of which picks out its own part; none depends on another, so their order is
 * simply the order on the page. Scores, rates and sorting are taken as answered, and only tones,
 * places and fallback texts are decided here.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { fixedPercent } from '../../../shared/format.ts';
import type { TeamWorkspace } from '../../answers.ts';
import { cardsOr, emptyState, figures, progressBar, sectionHeading } from '../../kit/blocks.ts';
import { compactYuan, placeOf, teamStatusChip, teamTone } from './labels.ts';

/**
 * Amounts go to compactYuan as they come, so they must already be in yuan, unlike goal values,
 * which goalCard first divides by the unit's scale. The payout ratio asks for two decimals, while
 * the frozen rate keeps fixedPercent's default.
 */
function networkTiles({ overview, dividend_center }: TeamWorkspace): Markup {
  const { visible_payout, payout_ratio } = dividend_center.compensation.summary;
  const items = [
    { label: '团队成员', value: `${overview.member_count} 人`, note: `${overview.direct_member_count} 个直属分支` },
    {
      label: '近 30 日业绩',
      value: compactYuan(overview.turnover_30d),
      note: `${overview.order_count_30d} 笔有效订单`,
    },
    {
      label: '团队资金',
      value: compactYuan(overview.total_funds),
      note: `冻结率 ${fixedPercent(overview.frozen_rate)}`,
    },
    { label: '预计分红', value: compactYuan(visible_payout), note: `拨出比 ${fixedPercent(payout_ratio, 2)}` },
  ];
  return figures(items, 'team-tiles');
}

/**
 * The overall score is printed beside a fixed "/ 100", so it has to be on that scale. An empty
 * grade becomes a dash and an empty grade label a waiting text; the score has no such fallback.
 */
function healthCard({ diagnostics: { overall }, scope }: TeamWorkspace): Markup {
  // Each dimension's score is used twice, as the number and as the length given to progressBar.
  const dimensions = overall.dimensions.map(
    ({ name, score, evidence }) => html`
      <div class="team-dimension">
        <div class="split"><span>${name}</span><strong>${score}</strong></div>
        ${progressBar(score)}
        <small>${evidence}</small>
      </div>`,
  );
  return html`
    <section class="card team-health">
      <header class="list-row">
        <div>
          <small>团队健康诊断</small>
          <h3>${overall.grade || '—'} · ${overall.grade_label || '等待分析'}</h3>
          <small>${scope.member_name || '当前团队'}网体 · ${overall.member_count} 人</small>
        </div>
        <div class="trailing"><strong class="headline">${overall.score}</strong><small>/ 100</small></div>
      </header>
      ${dimensions}
    </section>`;
}

/**
 * The priorities decide which cards appear and in what order; the metrics supply the value and the
 * target range.
 */
function signals({ operating_metrics: { priorities, metrics } }: TeamWorkspace): Markup {
  const cards = priorities.map((priority) => {
    // Joined by id. A priority without a matching metric still gets its card, because the reads
    // below use optional chaining instead of failing.
    const metric = metrics.find(({ id }) => id === priority.id);
    return html`
      <article class="card team-card team-signal ${teamTone(priority.status)}">
        <header class="split"><h3>${priority.name}</h3>${teamStatusChip(priority.status)}</header>
        <strong>${metric?.display_value}</strong>
        <p>${priority.decision_hint}</p>
        <small>${priority.trend?.signal || metric?.target_range}</small>
      </article>`;
  });
  // The 13 is fixed text, not the length of metrics, so it must be edited by hand if the number of
  // metrics changes.
  return html`
    ${sectionHeading('优先经营信号', '从 13 项指标中自动筛选最值得处理的项目')}
    ${cardsOr(cards, emptyState('✓', '当前没有重点经营信号', '团队指标处于稳定状态'))}`;
}

/**
 * The place comes from the position in the answer, and nothing is sorted here. The branches must
 * therefore arrive ordered by contribution for the heading to hold: the entry at index 2 is shown
 * as 03 whatever its turnover.
 */
function branches({ performance }: TeamWorkspace): Markup {
  const cards = performance.branches.map(
    (branch, index) => html`
      <article class="card list-row team-branch">
        <i class="ordinal">${placeOf(index)}</i>
        <div>
          <strong>${branch.member_name}团队</strong>
          <small>${branch.region} · ${branch.member_count} 人 · 活跃 ${branch.active_count} 人</small>
        </div>
        <div class="trailing">
          <strong>${compactYuan(branch.turnover)}</strong><small>贡献 ${fixedPercent(branch.contribution_rate)}</small>
        </div>
      </article>`,
  );
  return html`
    ${sectionHeading('直属分支', '按近 30 日业绩贡献排序')}
    ${cardsOr(cards, emptyState('组', '尚无直属分支', '当前仅展示本人经营数据'))}`;
}

export function renderTeamOverview(workspace: TeamWorkspace): Markup {
  return html`${networkTiles(workspace)}${healthCard(workspace)}${signals(workspace)}${branches(workspace)}`;
}
