/** The two sides of an instrument's book: listing by listing, and summed by price. */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { shareOfLargest } from '../../../shared/numbers.ts';
import type { Depth, Listing } from '../../answers.ts';
import { emptyLine } from '../../kit/blocks.ts';
import { compactUnits, money } from '../../kit/format.ts';
import { sideOf } from '../../kit/vocabulary.ts';
import type { Side } from '../../state.ts';

/**
 * Taken from the sell side but used for buys too, since both sides go through depthLevelMarkup.
 */
type Level = Depth['books']['sells'][number];

/**
 * Its length also sets how many listings bookMarkup shows, so adding a rank adds a row.
 */
const LISTING_RANKS = ['一', '二', '三', '四', '五'];
const LEVELS_SHOWN = 6;
const NO_ORDERS = emptyLine('暂无挂单');

/** Bars are measured against the largest of the rows; even the smallest stays visible. */
function barScale<Row extends { amount: number }>(rows: readonly Row[], leastPercent: number) {
  // The returned renderer is bound to this list, so each book scales its own bars. With a least of
  // 8, a row at 3% is drawn 8.00% wide.
  const widthOf = shareOfLargest(rows, (row) => row.amount);
  return (row: Row) =>
    html`<i class="depth-bar" style="width:${Math.max(leastPercent, widthOf(row)).toFixed(2)}%"></i>`;
}

export function bookMarkup(listings: readonly Listing[], side: Side): MarkupValue {
  if (listings.length === 0) return NO_ORDERS;
  const { mark, variant } = sideOf(side);
  // Scaled over all the listings, including those past the fifth: if the largest is one of those,
  // the visible bars are measured against a row that isn't shown.
  const bar = barScale(listings, 8);
  return listings.slice(0, LISTING_RANKS.length).map(
    (listing, index) => html`
      <div class="book-level ${variant}">
        ${bar(listing)}
        <small>${mark}${LISTING_RANKS[index]}</small>
        <b>${money(listing.level_price)}</b>
        <span>${listing.amount}</span>
      </div>`,
  );
}

export function depthLevelMarkup(levels: readonly Level[], side: Side): MarkupValue {
  if (levels.length === 0) return NO_ORDERS;
  const { mark, variant } = sideOf(side);
  const shown = levels.slice(0, LEVELS_SHOWN);
  // Scaled after the cut, so the largest visible level sets the measure, unlike in bookMarkup.
  const bar = barScale(shown, 6);
  return shown.map(
    (level, index) => html`
      <div class="book-level depth-level ${variant}">
        ${bar(level)}
        <small>${mark}${index + 1}</small>
        <b>${money(level.price)}</b>
        <span>${compactUnits(level.amount)}</span>
        <small>${level.order_count} 笔${level.own_order_count > 0 && ` · 自有 ${level.own_order_count}`}</small>
      </div>`,
  );
}

/**
 * levels may be rows or the no-orders line; the frame and heading are the same for both.
 */
export function bookSide(title: string, tone: string, note: string, levels: MarkupValue): Markup {
  return html`
    <div class="book-side">
      <header class="split"><strong class="${tone}">${title}</strong><small>${note}</small></header>
      ${levels}
    </div>`;
}
