/*
 * Draws the dashboard's two donut charts: cash by fund account, and position value by instrument.
 * Both follow one path. Rows from the store become label and value pairs, the pairs are reduced to
 * at most four slices, and the slices become a conic gradient with a matching legend.
 */
import { html, type MarkupValue } from '#runtime/markup.ts';
import { draw } from '../../../shared/elements.ts';
import { fixedPercent } from '../../../shared/format.ts';
import { sumOf } from '../../../shared/numbers.ts';
import { chartEmpty } from '../../../shared/pieces.ts';
import { money } from '../../frame/format.ts';
import { instrumentMap, totalCash } from '../../frame/records.ts';
import type { Store } from '../../frame/store.ts';

interface Share {
  label: string;
  value: number;
}

// Inline styles reach hosts that have no style sheet, so the colours are spelled out.
const SLICE_COLOURS = ['#c0392f', '#c9982f', '#26756a', '#35628f'];
/**
 * SLICE_COLOURS needs one entry more than this, because the combined remainder takes a slice of
 * its own.
 */
const NAMED_SLICES = 3;

const valueOfAll = (shares: readonly Share[]) => sumOf(shares, (share) => share.value);

function slicesOf(shares: readonly Share[]): Share[] {
  const sorted = shares.toSorted((a, b) => b.value - a.value);
  // splice cuts the tail off the sorted copy, which keeps the top three. Values 50, 30, 10, 6 and
  // 4 leave 6 + 4 = 10 for the remainder.
  const others = sorted.splice(NAMED_SLICES);
  return others.length > 0 ? [...sorted, { label: '其他', value: valueOfAll(others) }] : sorted;
}

/** A donut of the three largest shares and the rest, with its legend. */
function allocationMarkup(shares: readonly Share[], totalLabel: string): MarkupValue {
  const slices = slicesOf(shares);
  const total = valueOfAll(slices);
  // Must come before shareOf is used, since a zero total would make every percentage 0 / 0.
  if (total <= 0) return chartEmpty('暂无可视化数据');

  const shareOf = (value: number, decimals: number) => fixedPercent((value / total) * 100, decimals);
  // Running total of the slices before an index. Slices of 50, 30 and 20 give bounds 0, 50, 80 and
  // 100, so each slice starts exactly where the last one ended.
  const bound = (sliceCount: number) => shareOf(valueOfAll(slices.slice(0, sliceCount)), 2);
  const stops = slices.map((_, index) => `${SLICE_COLOURS[index]} ${bound(index)} ${bound(index + 1)}`);
  const legend = slices.map(
    ({ label, value }, index) =>
      html`<li><i style="background:${SLICE_COLOURS[index]}"></i><span>${label}</span><b>${shareOf(value, 1)}</b></li>`,
  );
  return html`
    <div class="donut" style="background:conic-gradient(${stops.join(',')})">
      <div><strong>${money(total)}</strong><small>${totalLabel}</small></div>
    </div>
    <ul class="allocation-legend">${legend}</ul>`;
}

function positionShares(store: Store): Share[] {
  const instruments = instrumentMap(store);
  const shares = new Map<string, Share>();
  for (const { stock_code, current_amount } of store.state.positions) {
    const instrument = instruments.get(stock_code);
    // Rows with the same code add up in one share. A code without a known instrument is labelled
    // by the code itself and, priced at 0, adds no value.
    const share = shares.get(stock_code) ?? { label: instrument?.otc_name ?? stock_code, value: 0 };
    share.value += current_amount * (instrument?.last_price ?? 0);
    shares.set(stock_code, share);
  }
  return [...shares.values()];
}

export function renderAllocations(store: Store): void {
  const capital = store.state.accounts.map((account) => ({ label: account.fund_account, value: totalCash(account) }));
  draw('capital-allocation', allocationMarkup(capital, '总资金'));
  draw('position-allocation', allocationMarkup(positionShares(store), '总市值'));
}
