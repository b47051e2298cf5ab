/*
 * Opens a sheet for one day of the trading trend, with its totals and its first records.
 * openRecordInsightDay groups the filtered timeline into day buckets, finds the one for the given
 * date and passes it to dayBody. Nothing is fetched, and state is left unchanged.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import type { TradingTimelineItem } from '../../answers.ts';
import { openSheet } from '../../frame/sheet.ts';
import { refuse } from '../../frame/toast.ts';
import { emptyLine, mark, rows, warning } from '../../kit/blocks.ts';
import { sideOf } from '../../kit/vocabulary.ts';
import { dayName, filteredTradingTimeline } from './timeline.ts';
import { type DayBucket, recordInsightData } from './trend.ts';

/**
 * Limits the lines drawn, not the totals, which come from the whole bucket.
 */
const RECORDS_SHOWN = 6;
const TYPE_NAMES = { ENTRUST: '委托', TRADE: '成交', EXECUTION_BATCH: '原子批次' };

function recordLine(record: TradingTimelineItem): Markup {
  const side = sideOf(record.side);
  return html`
    <div class="list-row">
      ${mark(side.mark, side.tone)}
      <div>
        <strong>${record.stock_name || record.stock_code}</strong>
        <small>${labelOf(TYPE_NAMES, record.type)} · ${record.reference_no}</small>
      </div>
      <div class="trailing"><small>${record.status_name}</small><strong>${yuan(record.amount)}</strong></div>
    </div>`;
}

function dayBody(day: DayBucket): Markup {
  // A day with 9 records leaves 3 to mention. With 6 or fewer the result is zero or negative and
  // the line is dropped.
  const unshown = day.count - RECORDS_SHOWN;
  return html`
    ${rows([
      ['当日成交额', yuan(day.tradeAmount)],
      ['买入 / 卖出', `${yuan(day.buyAmount)} / ${yuan(day.sellAmount)}`],
      ['凭证可核验', `${day.ready} / ${day.count} 条`],
      ['需要关注', `${day.attention} 条`],
    ])}
    <div class="row-list day-records">${day.records.slice(0, RECORDS_SHOWN).map(recordLine)}</div>
    ${unshown > 0 && emptyLine(`另有 ${unshown} 条记录，可在关闭弹层后继续查看时间线。`)}
    ${warning('趋势只汇总当前账户及当前页面筛选结果；原子批次在“全部记录”中不重复计入逐笔成交金额。')}`;
}

export function openRecordInsightDay(date: string) {
  // The buckets are computed anew from the current filters, so a date that was drawn earlier may
  // no longer have one. Only the shown buckets are searched.
  const day = recordInsightData(filteredTradingTimeline()).shown.find((bucket) => bucket.date === date);
  if (!day) return refuse('当前筛选下没有该日期记录');
  openSheet({
    kicker: '交易趋势明细',
    title: `${dayName(date)} · ${day.count} 条`,
    body: dayBody(day),
    confirm: '完成查看',
    tone: 'green',
  });
}
