/*
 * Turns the loaded trading records into a timeline of cards grouped by business day. Records from
 * state pass through the current filter, are grouped by date, and become cards whose figures,
 * proof line and buttons depend on the record's type. Finished cards are kept for the current time
 * zone and loaded timeline, so redrawing after a filter change can reuse them. The list's content
 * is built apart from its container, which lets a search redraw the content alone.
 */
import { html, type Markup, rowList } from '#runtime/markup.ts';
import { keepLatest } from '../../../../shared/keep-latest.ts';
import { filterRecords } from '../../../../shared/record-filter.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber } from '../../../shared/numbers.ts';
import type { TradingTimelineItem } from '../../answers.ts';
import { cancelButton, emptyState, type FigureCell, figures, mark, statusChip } from '../../kit/blocks.ts';
import { businessInputDate, dateTime, recordBusinessDate, shiftInputDate } from '../../kit/dates.ts';
import { shortNumber, units } from '../../kit/format.ts';
import { sideOf, timelineRecordTone } from '../../kit/vocabulary.ts';
import { type ReceiptType, state } from '../../state.ts';

/**
 * A day key that is not a date. Code that splits or slices a date must test for it first, as the
 * labels here and in the trend chart do.
 */
export const UNDATED = 'UNKNOWN';

/**
 * The attribute is the name of the data attribute that carries the reference on the button opening
 * the receipt, so each type has its own.
 */
const RECORD_KINDS: Record<ReceiptType, { mark: string; label: string; receipt: string; attribute: string }> = {
  ENTRUST: { mark: '委', label: '委托记录', receipt: '委托凭证', attribute: 'data-entrust-receipt' },
  TRADE: { mark: '成', label: '成交记录', receipt: '成交凭证', attribute: 'data-trade-receipt' },
  EXECUTION_BATCH: { mark: '原', label: '原子批次', receipt: '批次凭证', attribute: 'data-execution-receipt' },
};

/**
 * An unknown type is shown as a trade. The default branches of recordFigures and proofLine make
 * the same choice, so such a card stays consistent.
 */
const kindOf = (record: TradingTimelineItem) => RECORD_KINDS[record.type] ?? RECORD_KINDS.TRADE;

/**
 * Read from state at each call, so a caller gets the filter as it stands then. Trimming makes a
 * search of blanks count as no query.
 */
export const recordFilter = () => ({
  tab: state.recordTab,
  side: state.recordDirectionFilter,
  proof: state.recordProofFilter,
  status: state.recordOrderFilter,
  query: state.recordSearch.trim(),
});

export const filteredTradingTimeline = () => filterRecords(state.recordTimeline, recordFilter());

/** Records by business date, the dates in the order of their first record. */
export function recordsByDay(records: readonly TradingTimelineItem[]): [string, TradingTimelineItem[]][] {
  // A Map keeps the order in which keys were first added, so the records need not be sorted.
  // Records dated B, A, B give two groups: B with the first and third, then A with the second.
  const days = new Map<string, TradingTimelineItem[]>();
  for (const record of records) {
    const date = recordBusinessDate(record);
    const day = days.get(date) ?? [];
    day.push(record);
    days.set(date, day);
  }
  return [...days];
}

export const dayName = (date: string) => (date === UNDATED ? '日期待确认' : date);

/**
 * Today and yesterday are found by comparing date strings, so both sides must have the same form.
 * For other days Number drops the leading zero: 2025-03-07 becomes 3 月 7 日.
 */
function recordDayLabel(date: string): string {
  if (date === UNDATED) return dayName(date);
  const today = businessInputDate();
  if (date === today) return '今天';
  if (date === shiftInputDate(today, -1)) return '昨天';
  const [, month, day] = date.split('-').map(Number);
  return `${month} 月 ${day} 日`;
}

/**
 * The price is common to all types, but its label is not: it is the ordered price, the weighted
 * average of a batch, or the price of a single trade.
 */
function recordFigures(record: TradingTimelineItem): FigureCell[] {
  const price = yuan(record.price);
  // Shared by batches and trades. An order shows ordered against filled quantity instead, with the
  // unit written once, after the second number.
  const traded = { label: '成交数量', value: units(record.quantity) };
  switch (record.type) {
    case 'ENTRUST':
      return [
        { label: '委托价格', value: price },
        { label: '委托 / 成交', value: `${record.quantity} / ${units(record.filled_quantity)}` },
        { label: '委托金额', value: yuan(record.amount) },
      ];
    // The settlement amount is money received for a sale and money spent otherwise, so the side
    // picks the label while the field stays the same.
    case 'EXECUTION_BATCH':
      return [
        { label: '加权均价', value: price },
        traded,
        { label: record.side === 'SELL' ? '净到账' : '总支出', value: yuan(record.settlement_amount) },
      ];
    default:
      return [{ label: '成交价格', value: price }, traded, { label: '成交金额', value: yuan(record.amount) }];
  }
}

/**
 * An order reports whether it is still active, a batch whether its ledger is complete, and a trade
 * the batch it belongs to, if it has an execution number.
 */
function proofLine(record: TradingTimelineItem): string {
  switch (record.type) {
    case 'ENTRUST':
      return `${record.active ? '活动中' : '已结束'} · 已成交 ${units(record.filled_quantity)}`;
    case 'EXECUTION_BATCH':
      return `${asNumber(record.trade_count)} 笔成交 · ${record.ledger_complete ? '账本完整' : '账本待核验'}`;
    default:
      return record.execution_no ? `属于原子批次 ${shortNumber(record.execution_no)}` : '单笔成交已写入资产账本';
  }
}

function receiptControls(record: TradingTimelineItem): Markup {
  // Without a receipt there is neither a share nor an open button, so no reference is offered to
  // act on.
  if (!record.receipt_available) return html`<button class="small-button" disabled>凭证待补录</button>`;
  const { receipt, attribute } = kindOf(record);
  const reference = record.reference_no;
  return html`
    <button class="small-button" data-open-record-share="${reference}" data-record-share-type="${record.type}">
      分享凭证
    </button>
    <button class="small-button" ${attribute}="${reference}">${receipt} ›</button>`;
}

function timelineRecordMarkup(record: TradingTimelineItem): Markup {
  const kind = kindOf(record);
  const side = sideOf(record.side);
  const reference = record.reference_no;
  return html`
    <article class="card timeline-record">
      <header class="list-row">
        ${mark(kind.mark)}
        <div><strong>${kind.label}</strong><small>${dateTime(record.occurred_at)}</small></div>
        ${statusChip({ label: record.status_name, tone: timelineRecordTone(record) })}
      </header>
      <div class="list-row">
        <div><h3>${record.stock_name || record.stock_code}</h3><small>${record.stock_code}</small></div>
        ${statusChip({ label: side.name, tone: side.tone })}
      </div>
      ${figures(recordFigures(record), 'boxed')}
      <small>${proofLine(record)}</small>
      <footer class="card-footer">
        <button class="text-button record-reference" data-copy-record="${reference}">
          <code>${reference}</code><span>复制编号</span>
        </button>
        <div class="actions">
          ${receiptControls(record)}
          ${record.active && cancelButton('data-cancel-order', reference, '撤单')}
        </div>
      </footer>
    </article>`;
}

/** A card shows nothing but its record, on the clock of one time zone. A reload brings new records. */
const cardsInZone = keepLatest((_zone: string | undefined) =>
  keepLatest((_timeline: readonly TradingTimelineItem[]) => new Map<TradingTimelineItem, Markup>()),
);

/**
 * Cards are looked up by the record object itself, not by its reference number, so a copied record
 * would be drawn anew. The markup may depend only on the record and the time zone: anything else
 * read from state while building it would go stale in the kept card.
 */
function recordCard(record: TradingTimelineItem): Markup {
  const cards = cardsInZone(state.schedule.timezone)(state.recordTimeline);
  const card = cards.get(record) ?? timelineRecordMarkup(record);
  cards.set(record, card);
  return card;
}

/**
 * Returns the content without its container, because searchRecords draws it into the element that
 * is already on the page. The empty state takes the place of all day groups.
 */
export function tradingTimelineContent(records: readonly TradingTimelineItem[]): Markup {
  if (records.length === 0) {
    return emptyState('录', '当前条件暂无交易记录', '切换类型、方向、凭证状态或调整查询条件后可查看其他账本事件');
  }
  // The heading gives the friendly label, the date itself and the number of records left that day
  // after filtering.
  const groups = recordsByDay(records).map(
    ([date, day]) => html`
      <section class="card-list timeline-day">
        <header><strong>${recordDayLabel(date)}</strong><small>${dayName(date)}</small><span>${day.length} 条</span></header>
        ${rowList(day.map(recordCard))}
      </section>`,
  );
  return html`${groups}`;
}

/**
 * The id is the target that searchRecords draws into, so the two must change together.
 */
export function renderTradingTimeline(records: readonly TradingTimelineItem[]): Markup {
  return html`<div id="record-timeline" class="trading-timeline card-list">${tradingTimelineContent(records)}</div>`;
}
