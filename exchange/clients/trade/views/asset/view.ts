/*
 * Assembles the asset page as one piece of markup from the shared state: totals, the cash and
 * goods ring, service buttons and the selected tab. Nothing here changes the state; renderAsset
 * reads it afresh on each call, and the buttons only carry data attributes for handlers elsewhere.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { asNumber, clamp } from '../../../shared/numbers.ts';
import { type Choice, figures, ring, tabs } from '../../kit/blocks.ts';
import { ICONS, type IconName } from '../../kit/icons.ts';
import { page, topbar } from '../../kit/shell.ts';
import { maskable } from '../../lookups.ts';
import { state } from '../../state.ts';
import { orderMarkup, positionMarkup, tradeRecordsMarkup } from './lists.ts';

/** Neither part of the ring is ever drawn too thin to see. */
const THINNEST_SHARE = 4;

const SERVICES: [service: string, title: string, note: string, icon: IconName][] = [
  ['FUNDS', '资金明细', '账本与转账记录', 'deposit'],
  ['RETURNS', '退货退款', '可退成交与记录', 'receipt'],
  ['RECORDS', '交易记录', '历史委托与成交', 'refresh'],
  ['STATEMENTS', '对账中心', '当日快照与日结单', 'receipt'],
];

const TABS: Choice[] = [
  ['POSITIONS', '持仓'],
  ['ORDERS', '当日委托'],
  ['TRADES', '成交'],
];
/**
 * Keys must match the codes in TABS, since state.assetTab picks from both. The values are
 * functions, so only the chosen tab's cards are built.
 */
const TAB_BODIES = { POSITIONS: positionMarkup, ORDERS: orderMarkup, TRADES: tradeRecordsMarkup };

function totals(): Markup {
  const { total_asset, available_balance, market_value, frozen_balance } = state.funds;
  return html`
    <section class="hero asset-total">
      <header class="split">
        <small>总资产（元）</small>
        <button data-toggle-asset aria-label="${state.assetVisible ? '隐藏金额' : '显示金额'}">${ICONS.eye}</button>
      </header>
      <strong class="headline">${maskable(total_asset)}</strong>
      ${figures([
        { label: '可用资金', value: maskable(available_balance) },
        { label: '持仓市值', value: maskable(market_value) },
        { label: '冻结资金', value: maskable(frozen_balance) },
      ])}
    </section>`;
}

/**
 * Percentage of the total assets that is available cash, kept between 4 and 96: 10 out of 1000 is
 * 1%, raised to 4. A zero total returns an even 50 before the division, which would otherwise give
 * NaN or infinity.
 */
function cashShare(): number {
  const total = asNumber(state.funds.total_asset);
  if (total === 0) return 50;
  return clamp((asNumber(state.funds.available_balance) / total) * 100, THINNEST_SHARE, 100 - THINNEST_SHARE);
}

/**
 * The second percentage is the complement of the first, so 62.5 leaves 37.5.
 */
function allocation(): Markup {
  const cash = cashShare();
  return html`
    <section class="card allocation">
      ${ring(cash)}
      <div class="split cash"><span>可用资金</span><strong>${cash.toFixed(1)}%</strong></div>
      <div class="split goods"><span>持仓市值</span><strong>${(100 - cash).toFixed(1)}%</strong></div>
    </section>`;
}

function services(): Markup {
  const entries = SERVICES.map(
    ([service, title, note, icon]) => html`
      <button class="card" data-service="${service}">
        ${ICONS[icon]}<strong>${title}</strong><small>${note}</small><i>›</i>
      </button>`,
  );
  return html`<div class="asset-services">${entries}</div>`;
}

export function renderAsset(): Markup {
  const content = html`
    ${totals()}
    ${allocation()}
    ${services()}
    ${tabs('data-asset-tab', TABS, state.assetTab)}
    ${TAB_BODIES[state.assetTab]()}`;
  return page(topbar('我的资产'), content);
}
