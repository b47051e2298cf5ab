/*
 * Renders the pickup page from state.positions, state.pickupRecords and state.pickupTab, and
 * supplies the review test and method name that the cancellation sheet also uses. The figures on
 * top cover holdings and records together, whichever tab is open. Below them RECORDS lists
 * applications, and any other tab value lists the holdings that can be taken out. Buttons hand on
 * a stock code, pickup number or courier number through data attributes.
 */
import { html, type Markup } from '#runtime/markup.ts';
import type { PickupRecord, Position } from '../../answers.ts';
import { type Choice, cancelButton, cardsOr, emptyState, figures, statusChip, tabs } from '../../kit/blocks.ts';
import { artifactCover } from '../../kit/covers.ts';
import { compactDate } from '../../kit/dates.ts';
import { units } from '../../kit/format.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { PICKUP_STATUS, SHIPPING_STATUS, statusOf } from '../../kit/vocabulary.ts';
import { instrumentName } from '../../lookups.ts';
import { state } from '../../state.ts';

const TABS: Choice[] = [
  ['AVAILABLE', '可提拍品'],
  ['RECORDS', '提货记录'],
];

/**
 * This one test decides both whether a card gets its cancel button and whether
 * confirmPickupCancellation goes ahead. Changing it moves both together.
 */
export const awaitsReview = (record: PickupRecord) => record.sdcpropapply_status === '0';
/**
 * Every code other than '01' reads as courier delivery. The codes in records differ from the
 * picking_type strings that the application form submits.
 */
export const pickupMethod = (record: PickupRecord) => (record.picking_type === '01' ? '仓库自提' : '物流配送');

/**
 * Wider than awaitsReview: a record with status '3' is counted as in progress but gets no cancel
 * button.
 */
const isInProgress = (record: PickupRecord) => awaitsReview(record) || record.sdcpropapply_status === '3';
/**
 * Gives a truthy or falsy value rather than a strict boolean, which is enough for filter. Without
 * a courier number a record is not counted, whatever its shipping status.
 */
const isOnItsWay = (record: PickupRecord) => record.courier_no && record.shipping_status !== 'DELIVERED';
/**
 * The available amount decides, not the amount held: a position of 10 units with 0 available is
 * left out.
 */
const pickableHoldings = () => state.positions.filter((position) => position.enable_amount > 0);

/**
 * The first figure counts positions, not units: two holdings with 5 and 30 available units give 2.
 * The other two tests look at different fields, so one record can count in both.
 */
function overview(): Markup {
  const items = [
    { label: '可提持仓', value: pickableHoldings().length, note: '种拍品' },
    { label: '审核处理中', value: state.pickupRecords.filter(isInProgress).length, note: '笔申请' },
    { label: '配送途中', value: state.pickupRecords.filter(isOnItsWay).length, note: '个运单' },
  ];
  return figures(items, 'hero overview');
}

function holdingCard({ stock_code, otc_name, enable_amount, current_amount, frozen_amount }: Position): Markup {
  // The resolved name goes to the cover as well as the heading, so both show the same fallback
  // when otc_name is empty.
  const name = otc_name || instrumentName(stock_code);
  const quantities = [
    { label: '当前持仓', value: units(current_amount) },
    { label: '冻结数量', value: units(frozen_amount) },
  ];
  return html`
    <article class="card pickup-holding">
      <header class="list-row">
        ${artifactCover({ stock_code, stock_name: name })}
        <div><h3>${name}</h3><small>${stock_code} · 可提 ${units(enable_amount)}</small></div>
      </header>
      <footer class="card-footer">
        ${figures(quantities)}
        <button class="primary-button green small-button" data-apply-pickup="${stock_code}">申请提货</button>
      </footer>
    </article>`;
}

/**
 * A shipping status without an entry in SHIPPING_STATUS still gets a working button, under a
 * general label.
 */
function trackingButton({ courier_no, shipping_status }: PickupRecord): Markup {
  return html`
    <button class="list-row" data-tracking="${courier_no}">
      <div>${SHIPPING_STATUS[shipping_status] ?? '查看物流'} · ${courier_no}</div><span class="muted">›</span>
    </button>`;
}

/**
 * Note, tracking and cancel button each depend on a field of their own, so they appear
 * independently of one another.
 */
function applicationCard(record: PickupRecord): Markup {
  const items = [
    { label: '提货数量', value: units(record.occur_amount) },
    { label: '提货方式', value: pickupMethod(record) },
    { label: '预约日期', value: compactDate(record.picking_date) },
  ];
  return html`
    <article class="card pickup-record">
      <header class="split">
        ${statusChip(statusOf(PICKUP_STATUS, record.sdcpropapply_status))}<small>${compactDate(record.init_date)}</small>
      </header>
      <h3>${record.otc_name || record.otc_code}</h3>
      ${figures(items, 'boxed')}
      <small>${record.picking_name} · ${record.phone_code}<br>${record.picking_address}</small>
      ${record.review_note && html`<p class="sheet-warning">${record.review_note}</p>`}
      ${record.courier_no && trackingButton(record)}
      <footer class="card-footer">
        <small>${record.pickup_no}</small>
        ${awaitsReview(record) && cancelButton('data-cancel-pickup', record.pickup_no, '撤销申请')}
      </footer>
    </article>`;
}

function renderPickupAvailable(): Markup {
  const empty = emptyState('提', '暂无可提持仓', '成交并完成结算后，可在这里申请实物交割');
  return cardsOr(pickableHoldings().map(holdingCard), empty);
}

/**
 * Records keep the order they have in state; no status is filtered out.
 */
function renderPickupRecords(): Markup {
  const empty = emptyState('单', '暂无提货申请', '提交申请后可在这里查看审核和交割进度');
  return cardsOr(state.pickupRecords.map(applicationCard), empty);
}

export function renderPickup(): Markup {
  return servicePage(
    '提货与物流',
    html`
      ${overview()}
      ${tabs('data-pickup-tab', TABS, state.pickupTab)}
      ${state.pickupTab === 'RECORDS' ? renderPickupRecords() : renderPickupAvailable()}
      ${riskTip('提货申请会冻结对应可用持仓；交割完成后，实物数量将从账户持仓中扣减。')}`,
  );
}
