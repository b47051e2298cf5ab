/*
 * Turns an auction activity or a stock into cover and card markup. An activity's raw status code
 * and share counts are first reduced to a label, a tone and a percentage, and the card prints
 * those results. The functions keep no state of their own, so one record always draws the same
 * way.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../shared/format.ts';
import { asNumber, clamp } from '../../shared/numbers.ts';
import type { Activity } from '../answers.ts';
import { progressBar, statusChip } from './blocks.ts';
import { firstCharacter, toneOfCode } from './format.ts';
import type { StatusLabel } from './vocabulary.ts';

/**
 * Keyed by the activity's status code. The numeric keys are stored as the texts '1' and '2', which
 * is why a status that arrives as text finds them.
 */
const ACTIVITY_STATUS: Record<string, StatusLabel> = {
  1: { label: '预拍进行中', tone: 'active' },
  2: { label: '即将开始', tone: 'scheduled' },
};

export function artifactCover(stock: { stock_code: string; stock_name?: string; otc_name?: string }): Markup {
  return html`
    <div class="artifact-cover compact" data-tone="${toneOfCode(stock.stock_code)}">
      <small>ART</small>
      <b>${firstCharacter(stock.stock_name || stock.otc_name || '拍品')}</b>
    </div>`;
}

export const isRunning = (activity: { activity_status?: string }) => activity.activity_status === '1';

export function activityStatus(activity: { activity_status?: string }): StatusLabel {
  // A missing status and a code without an entry, such as '3', both end in the closed label.
  return ACTIVITY_STATUS[activity.activity_status ?? ''] ?? { label: '暂不可参与', tone: 'closed' };
}

/** How much of an activity's shares is reserved. */
export function reservationProgress(activity: { share_num?: number; trade_success_num?: number }) {
  const total = Math.max(0, asNumber(activity.share_num));
  // The total is held at 0 or above first, so the bounds here are never reversed. With 200 shares
  // and 250 reserved, 200 are shown and the bar stops at 100.
  const reserved = clamp(asNumber(activity.trade_success_num), 0, total);
  // Without the test for a total of 0, 0 / 0 would give NaN as the percentage.
  return { total, reserved, percent: total ? (reserved / total) * 100 : 0 };
}

export function auctionCard(activity: Activity & { sort_name?: string }, compact = false): Markup {
  const { total, reserved, percent } = reservationProgress(activity);
  return html`
    <button class="auction-card ${compact && 'compact'}" data-activity="${activity.activity_id}">
      <div class="auction-art">
        <b>${firstCharacter(activity.stock_name || activity.activity_name || '拍')}</b>
        <small>${activity.stock_code || 'AUCTION'}</small>
      </div>
      <div class="auction-main">
        <header class="split">
          ${statusChip(activityStatus(activity))}
          <small>${activity.sort_name || activity.stock_name || activity.stock_code}</small>
        </header>
        <h3>${activity.activity_name}</h3>
        <p>${activity.gmt_start} — ${activity.gmt_end}</p>
        ${progressBar(percent)}
        <footer class="split">
          <span>预约 ${reserved}/${total} 份</span>
          <strong>${yuan(activity.share_price)} / 份</strong>
        </footer>
      </div>
    </button>`;
}
