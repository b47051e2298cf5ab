/** The payout centre's cards that explain how the month's figures come about. */

import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { twoLines } from '../../../shared/pieces.ts';
import { ratePercent } from '../../format.ts';
import { cells, eyebrow, listRow, splitLine } from '../../kit/pieces.ts';
import type { DividendCenter } from '../../workspace.ts';
import { equation, stepRow } from './payout-pieces.ts';

type Sample = NonNullable<DividendCenter['sample']>;

/**
 * Each row is compared with the entry after it, so `rates` has to run from the highest rate down
 * for the spreads to come out positive. With rates of 10, 7 and 4, the notes give 3, 3 and, on the
 * last row, its own 4.
 */
export function rateLadder({ scheme, rates }: DividendCenter): Markup {
  const rungs = rates.map(({ label, rate_percent }, index) => {
    const below = rates[index + 1];
    // The last entry has nothing below it, so its note gives its own rate instead of a spread.
    const note = below
      ? `对下一层正差 ${ratePercent(rate_percent - below.rate_percent)}`
      : `个人基础比例 ${ratePercent(rate_percent)}`;
    return listRow({ title: label, trail: twoLines(ratePercent(rate_percent), note) });
  });
  return html`<article class="card rate-ladder">
    <header>${eyebrow(`DIFFERENTIAL LADDER · V${scheme.scheme_version}`)}<h3>个人佣金与职级级差</h3></header>
    <p class="muted">个人先按本级比例取得基础佣金，上级只取得与下一合格层之间的正差；3级以下沿用3级比例。</p>
    <div class="row-list">${rungs}</div>
  </article>`;
}

/**
 * The three terms and the difference below them are printed as the summary supplies them. Nothing
 * is added up here, so a change to one figure does not carry over to the others.
 */
export function reconciliation({ compensation: { summary } }: DividendCenter): Markup {
  const term = (label: string, amount: string) => html`<span>${label}</span><strong>${yuan(amount)}</strong>`;
  const ratio = `拨出 ${summary.payout_ratio}% / 封顶 ${ratePercent(summary.payout_cap_percent)}`;
  return html`<article class="card dark-card payout-reconciliation">
    ${eyebrow('FINAL PAYOUT RECONCILIATION')}
    <strong class="tile-figure">${yuan(summary.full_payout)}</strong>
    <p>完整奖励 = 当前范围最终分账 + 范围外上级留存</p>
    ${equation(
      term('当前范围', summary.visible_payout),
      term('上级留存', summary.upstream_reserved),
      term('完整奖励', summary.full_payout),
    )}
    <small>对账差额 ${yuan(summary.reconciliation_difference)} · ${ratio} · 仅测算不入账</small>
  </article>`;
}

/**
 * The first step shows the bare personal rate, and later ones show recipient rate − downstream
 * rate = differential, for example 8 − 5 = 3. All three numbers are read from the step; the
 * subtraction is not done here.
 */
function sampleStep(step: Sample['steps'][number], index: number): Markup {
  const own = ratePercent(step.recipient_rate_percent);
  const spread = `${own} − ${ratePercent(step.downstream_rate_percent)} = ${ratePercent(step.differential_rate_percent)}`;
  // A step outside the visible scope gets a general title, so the member's name and level stay out
  // of the card.
  return stepRow(index + 1, {
    tone: step.visible_in_scope ? '' : 'upstream',
    title: step.visible_in_scope ? `${step.member_name} · ${step.network_level}级` : '范围外上级留存',
    formula: index === 0 ? `个人比例 ${own}` : spread,
    amount: step.dividend_amount,
  });
}

/**
 * `sampleStep` treats index 0 as the personal commission, so `steps` must begin with the seller's
 * own step.
 */
function workedChain({ seller_name, seller_level, eligible_turnover, steps }: Sample): Markup {
  const heading = html`<strong>级差链路算例 · ${seller_name} ${seller_level}级</strong>`;
  return html`<div class="record-card worked-chain">
    ${splitLine(heading, `有效业绩 ${yuan(eligible_turnover)}`)}
    <div class="row-list">${steps.map(sampleStep)}</div>
  </div>`;
}

/**
 * The cap in the rules is read from the current summary, and the scope and rounding rules come
 * from `algorithm`. The other rules are fixed wording.
 */
export function algorithmCard({ algorithm, compensation, sample }: DividendCenter): Markup {
  const rules = [
    ['有限代奖：', '只计算前 3 代合格管理者，不合格层自动压缩。'],
    ['增量奖：', '只奖励本期相对上期同日进度的正增长。'],
    ['总封顶：', `所有奖励先汇总，再按 ${ratePercent(compensation.summary.payout_cap_percent)} 总拨出上限压缩。`],
    ['范围：', algorithm.scope_rule],
    ['取整：', algorithm.rounding_rule],
  ];
  // Without a sample, `workedChain` is not called, so it can destructure its argument without a
  // check.
  return html`${cells([
    ['01 · 个人佣金', algorithm.personal_formula, 'wide'],
    ['02 · 职级级差', algorithm.differential_formula, 'wide'],
  ])}
    <ul class="rule-list">${rules.map(([lead, text]) => html`<li><b>${lead}</b>${text}</li>`)}</ul>
    ${sample && workedChain(sample)}`;
}
