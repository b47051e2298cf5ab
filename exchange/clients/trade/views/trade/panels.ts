/** The four ways to trade, each a form over the same check. */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber } from '../../../shared/numbers.ts';
import type { Listing } from '../../answers.ts';
import { type Choice, chips, emptyLine, emptyState } from '../../kit/blocks.ts';
import { field, input, priceInput } from '../../kit/fields.ts';
import { shortNumber, units } from '../../kit/format.ts';
import { availablePosition, isSweepMode, selectedDetail } from '../../lookups.ts';
import { state } from '../../state.ts';
import { formQuantity, grossValue, isSelling } from './form.ts';
import { activeCheck } from './preflight.ts';
import { settlementText, sweepWords } from './preflight-view.ts';

/**
 * Taken from the front of the sell book. If the chosen listing lies further back, no row is marked
 * as chosen.
 */
const LISTINGS_OFFERED = 5;
const PRICES_OFFERED = 6;
/**
 * The first part is the factor that the ratio handlers turn into a number, the second its caption.
 * A factor can give a fraction: 0.25 of 150 units is 37.5, which wholeQuantity cuts to 37.
 */
const RATIOS: Choice[] = [
  ['0.25', '25%'],
  ['0.5', '50%'],
  ['0.75', '75%'],
  ['1', '全部'],
];

/** What the two sweeps' forms differ in. */
const SWEEP_FORMS = {
  BUY: {
    title: '多档连续摘牌',
    priority: '价格优先 · 同价时间优先',
    bound: 'sweepMaxPrice',
    boundAttribute: 'data-sweep-max-price',
    boundHint: '仅成交此价格及以下卖盘',
    book: 'sells',
    relation: '≤',
    noPrices: '当前暂无卖盘价位',
    priceAttribute: 'data-sweep-price',
    stepAttribute: 'data-sweep-step',
    amountAttribute: 'data-sweep-amount',
    quantityLabel: '目标买入数量',
    submit: '预览并连续摘牌',
    note: '系统按最高接受价筛选卖盘并从低价到高价成交；提交时全部成交明细在同一事务完成，不会留下部分成功结果。',
  },
  SELL: {
    title: '多档即时卖出',
    priority: '最高买价优先 · 同价时间优先',
    bound: 'sweepMinPrice',
    boundAttribute: 'data-sell-sweep-min-price',
    boundHint: '仅成交此价格及以上买盘',
    book: 'buys',
    relation: '≥',
    noPrices: '当前暂无有效买盘价位',
    priceAttribute: 'data-sell-sweep-price',
    stepAttribute: 'data-sell-sweep-step',
    amountAttribute: 'data-sell-sweep-amount',
    quantityLabel: '目标卖出数量',
    submit: '预览并即时卖出',
    note: '系统按最低接受价筛选买盘并从高价到低价成交；提交时资金、持仓和全部成交明细在同一事务完成，任一档变化都会整体回滚。',
  },
} as const;

/**
 * A function and not a constant, so that the position is read again at each draw.
 */
const sellable = () => units(availablePosition().enable_amount);

/**
 * Names what limits the chosen side: the position when selling, the cash when buying.
 */
function availableLine(): Markup {
  const [label, value] = isSelling() ? ['可卖数量', sellable()] : ['可用资金', yuan(state.funds.available_balance)];
  return html`<div class="split"><span class="muted">${label}</span><strong>${value}</strong></div>`;
}

// Not a label element: it would hand every tap on the caption to the first button.
function quantityField(label: string, hint: string, stepAttribute: string, amountAttribute: string): Markup {
  // The caption is no label element, so aria-label gives the input its name. The minimum of 1
  // mirrors wholeQuantity. The attribute that marks the input is added under a computed key, which
  // lets every form use its own.
  const amount = { type: 'number', inputmode: 'numeric', min: 1, value: formQuantity(), 'aria-label': label };
  return html`
    <div class="form-field">
      <span class="field-label"><b>${label}</b><small>${hint}</small></span>
      <div class="stepper">
        <button ${stepAttribute}="-1">−</button>
        <div class="input-shell">${input({ ...amount, [amountAttribute]: true })}<span>份</span></div>
        <button ${stepAttribute}="1">+</button>
      </div>
    </div>`;
}

/**
 * What the forms themselves decide about their ending. Element ids, the submit attribute and the
 * check's markup come from activeCheck instead.
 */
interface Checkout {
  estimateLabel: string;
  /**
   * Finished text, not a number. For a single trade, updateEstimate later overwrites it in place
   * while the user types.
   */
  estimate: string;
  submit: string;
  note: string;
}

/** How every form ends: the estimate, the check, the submit control and a note. */
function checkout({ estimateLabel, estimate, submit, note }: Checkout): Markup {
  // activeCheck hides which of the two checks applies. Its draw and maySubmit are called during
  // this draw, so the area and the button's disabled state reflect the same moment.
  const { areaId, estimateId, submitAttribute, draw, maySubmit } = activeCheck();
  // A single trade writes BUY or SELL into the submit attribute; a sweep leaves the value empty.
  const side = isSweepMode() ? '' : state.tradeMode;
  return html`
    <div class="split boxed"><span>${estimateLabel}</span><strong id="${estimateId}">${estimate}</strong></div>
    <div id="${areaId}">${draw()}</div>
    <button class="primary-button ${isSelling() ? 'green' : 'red'}" ${submitAttribute}="${side}"
      ${!maySubmit() && 'disabled'}>${submit}</button>
    <small>${note}</small>`;
}

/**
 * The row is matched by entrust_no, and the same test sets both its class and its radio mark, so
 * the two cannot disagree.
 */
function listingOption(listing: Listing): Markup {
  const chosen = listing.entrust_no === state.selectedOrderNo;
  return html`
    <button class="option-row list-row ${chosen && 'active'}" data-select-order="${listing.entrust_no}">
      <i class="radio-mark">${chosen ? '●' : '○'}</i>
      <div><strong>${yuan(listing.level_price)}</strong><small>${shortNumber(listing.entrust_no)}</small></div>
      <span>可买 ${units(listing.amount)}</span>
    </button>`;
}

/**
 * The estimate uses the chosen listing's price, not the first row's: a listing at 12.5 with a
 * quantity of 200 gives 2500, before fees.
 */
function singleBuyPanel(): Markup {
  const options = selectedDetail().sellBook.slice(0, LISTINGS_OFFERED).map(listingOption);
  return html`
    <div class="option-list">${options.length > 0 ? options : emptyState('空', '暂无可摘牌挂单', '可稍后刷新行情')}</div>
    ${quantityField('买入数量', '单笔不超过挂单剩余数量', 'data-step', 'data-trade-amount')}
    ${checkout({
      estimateLabel: '交易资金影响',
      estimate: yuan(grossValue()),
      submit: '确认买入',
      note: '摘牌按选定挂单的报价即时成交；成交后资金、持仓与费用将同步入账。',
    })}`;
}

/**
 * The ratio chips get no current value. A ratio is applied once to the position, and the quantity
 * can be typed over afterwards, so there is no lasting choice to mark.
 */
function sellListingPanel(): Markup {
  const price = priceInput({ 'data-sell-price': true, value: state.sellPrice });
  return html`
    ${field({ label: '挂牌价格', hint: '元 / 份', control: price })}
    ${quantityField('卖出数量', `可用 ${sellable()}`, 'data-sell-step', 'data-sell-amount')}
    ${chips('data-position-ratio', RATIOS)}
    ${checkout({
      estimateLabel: '成交后预计净得',
      estimate: yuan(grossValue()),
      submit: '确认挂牌',
      note: '卖出挂牌后对应持仓将被冻结，可在“资产 — 当日委托”中查看或撤单。',
    })}`;
}

/**
 * Offers the prices of the side that the sweep trades against: the sells when buying, the buys
 * when selling. Without depth or without levels, a line of text takes the place of the chips.
 */
function priceChips(): MarkupValue {
  const { book, relation, priceAttribute, bound, noPrices } = SWEEP_FORMS[state.tradeMode];
  const prices = (selectedDetail().depth?.books[book] ?? []).slice(0, PRICES_OFFERED).map((level) => level.price);
  if (prices.length === 0) return emptyLine(noPrices);
  const options = prices.map((price): Choice => [price, `${relation} ${yuan(price)}`]);
  // Compared as numbers, because the bound may have been typed: "12.5" has to match a level
  // written "12.50". What is passed on is the level's own spelling, the same one that the options
  // use.
  const current = prices.find((price) => asNumber(price) === asNumber(state[bound]));
  return chips(priceAttribute, options, current);
}

/**
 * One layout for both sweeps; SWEEP_FORMS supplies the words, the attributes and the state field
 * for the side. Only selling gets ratio chips, since a ratio is a share of the position held.
 */
function renderSweepPanel(): Markup {
  const form = SWEEP_FORMS[state.tradeMode];
  const executable = selectedDetail().depth?.executable;
  const capacity = isSelling()
    ? `盘口最多承接 ${units(executable?.sell_amount)}`
    : `最多 ${units(executable?.buy_amount)}可摘牌`;
  // form.bound names the state field, so this input shows sweepMaxPrice when buying and
  // sweepMinPrice when selling.
  const bound = priceInput({ [form.boundAttribute]: true, value: state[form.bound] });
  // Typing and stepping set the sweep's plan to null, so the waiting text stands here until a new
  // plan arrives.
  const estimate = state.sweepPreflight?.estimate;
  return html`
    <header class="list-row boxed">
      <div><strong>${form.title}</strong><small>${form.priority}</small></div>
      <span class="status-chip">原子</span>
    </header>
    ${field({ label: sweepWords().bound, hint: form.boundHint, control: bound })}
    ${priceChips()}
    ${quantityField(form.quantityLabel, capacity, form.stepAttribute, form.amountAttribute)}
    ${isSelling() && chips('data-sell-sweep-ratio', RATIOS)}
    ${checkout({
      estimateLabel: '预计资金影响',
      estimate: estimate ? settlementText(estimate) : '等待试算',
      submit: form.submit,
      note: form.note,
    })}`;
}

/**
 * The panel is picked as a function and called only outside sweep mode, so a sweep does not build
 * a single trade's form as well.
 */
export function renderTradePanel(): Markup {
  const singlePanel = isSelling() ? sellListingPanel : singleBuyPanel;
  return html`${availableLine()}${isSweepMode() ? renderSweepPanel() : singlePanel()}`;
}
