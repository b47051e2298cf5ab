/** What the payout centre, its calculator and its drawers show alike. */

import { html, joinMarkup, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { byId, draw } from '../../../shared/elements.ts';
import { yuan } from '../../../shared/format.ts';
import { basisPointPercent } from '../../format.ts';
import { listRow, mark } from '../../kit/pieces.ts';
import type { DividendPlan } from '../../workspace.ts';

/**
 * Asks for the label alone, so a caller can pass any object that has `strategy_label`.
 */
export const versionName = (plan: Pick<DividendPlan, 'strategy_label'>, version: number): string =>
  `${plan.strategy_label} V${version}`;

/**
 * Rates arrive in basis points, where 80 means 0.8 percent. The generation rates keep their list
 * order, first generation first.
 */
export function bonusRatesText({ generation_rates_bp, incremental_rate_bp, payout_cap_bp }: DividendPlan): string {
  const generations = generation_rates_bp.map(basisPointPercent).join(' / ');
  return `代数 ${generations} · 增量 ${basisPointPercent(incremental_rate_bp)} · 封顶 ${basisPointPercent(payout_cap_bp)}`;
}

export interface PayoutStep {
  tone: string;
  title: string;
  formula: string;
  /**
   * An amount not yet formatted: `stepRow` passes it through `yuan`.
   */
  amount: string;
}

/**
 * `tone` becomes a class beside `payout-step`; an empty one leaves the plain style.
 */
export function stepRow(place: string | number, { tone, title, formula, amount }: PayoutStep): Markup {
  return listRow({
    className: `payout-step ${tone}`,
    lead: mark(place),
    title,
    lines: [formula],
    trail: html`<strong>${yuan(amount)}</strong>`,
  });
}

/** "first ＋ second ＝ total" */
export function equation(first: MarkupValue, second: MarkupValue, total: MarkupValue): Markup {
  const term = (content: MarkupValue) => html`<div>${content}</div>`;
  // The plus sign is the separator of the joined pair, so it stands between the first two terms
  // and not before the equals sign.
  const sum = joinMarkup([term(first), term(second)], html`<i>＋</i>`);
  return html`<div class="equation">${sum}<i>＝</i>${term(total)}</div>`;
}

export function showCalculatorResult(phase: 'empty' | 'loading' | 'ready' | 'error', content: MarkupValue): void {
  const area = byId('dividend-calculator-result');
  // Assigning the whole class name drops the previous phase, which is why the base class is
  // repeated.
  area.className = `calculator-result ${phase}`;
  draw(area, content);
}
