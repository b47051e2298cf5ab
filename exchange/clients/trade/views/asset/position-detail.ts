/*
 * Builds the sheet that analyses a single holding, opened by stock code. openPositionDetail posts
 * for the detail inside loadThenOpen, and sheetBody hands that one answer to small render
 * functions, each unpacking the parts it needs. Nothing is kept here between openings, so each one
 * posts again. Buttons carry data attributes instead of handlers, so renaming an attribute cuts
 * the button off from whatever reacts to it.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber } from '../../../shared/numbers.ts';
import type { PositionDetail } from '../../answers.ts';
import { own, post } from '../../api.ts';
import { loadThenOpen } from '../../frame/sheet.ts';
import { blockHeading, figures, mark, rows, warning } from '../../kit/blocks.ts';
import { compactDateTime } from '../../kit/dates.ts';
import { share, signedRate, signedYuan, signTone, units } from '../../kit/format.ts';
import { ledgerEvents, verdict } from '../../kit/ledger.ts';
import { sideOf } from '../../kit/vocabulary.ts';

/**
 * Counts back from the end of the ledger's events, while TRADES_SHOWN counts from the start of the
 * trades. Both limit what is displayed, not what is requested.
 */
const EVENTS_SHOWN = 12;
const TRADES_SHOWN = 6;
const NOTICE =
  '浮动盈亏按当前参考价与持仓成本估算，不代表已经实现的收益；“历史迁移”成交早于逐笔账本启用，只参与累计统计，不出具单笔哈希凭证。持仓账本用于本地资产核对，不代替登记托管或税务凭证。';

/**
 * Uses || so that an empty name is passed over like a missing one, ending at the stock code. The
 * sheet title and the hero both call this, which keeps the two names the same.
 */
const nameOfHolding = ({ position }: PositionDetail) => position.stock_name || position.otc_name || position.stock_code;

function hero(detail: PositionDetail): Markup {
  const { position } = detail;
  return html`
    <section class="hero">
      <header class="list-row">
        <div>
          <small>${position.stock_code}</small>
          <h3>${nameOfHolding(detail)}</h3>
          <span>${units(position.current_amount)}</span>
        </div>
        <div class="trailing">
          <small>浮动盈亏</small>
          <strong class="${signTone(position.unrealized_pnl)}">${signedYuan(position.unrealized_pnl)}</strong>
          <span class="${signTone(position.unrealized_rate)}">${signedRate(position.unrealized_rate)}</span>
        </div>
      </header>
      ${figures([
        { label: '成本', value: yuan(position.cost_price) },
        { label: '现价', value: yuan(position.last_price) },
        { label: '市值', value: yuan(position.market_value) },
      ])}
    </section>`;
}

/**
 * The sell button tests the same available_quantity that it prints, so zero disables it. Its
 * data-open-trade and data-code attributes match those on the position card in the list and should
 * change together with them.
 */
function availability({ position, liquidity, portfolio }: PositionDetail): Markup {
  const counts = [
    { label: '可用数量', value: units(liquidity.available_quantity) },
    { label: '冻结数量', value: units(liquidity.frozen_quantity) },
    { label: '组合占比', value: share(portfolio.concentration) },
    { label: '活动卖单', value: `${asNumber(liquidity.active_sell_order_count)} 笔` },
  ];
  return html`
    ${figures(counts, 'boxed')}
    <button class="list-row position-sell" data-open-trade="SELL" data-code="${position.stock_code}"
      ${!liquidity.available_quantity && 'disabled'}>
      <div><strong>卖出挂牌</strong><small>当前可卖 ${units(liquidity.available_quantity)}</small></div>
      <span>›</span>
    </button>`;
}

function tradeTotals({ trading }: PositionDetail): Markup {
  return html`
    <section>
      ${blockHeading('累计成交', `手续费 ${yuan(trading.total_fee)}`)}
      ${rows([
        [`买入 ${asNumber(trading.buy_trade_count)} 笔 / ${units(trading.buy_quantity)}`, yuan(trading.buy_balance)],
        [`卖出 ${asNumber(trading.sell_trade_count)} 笔 / ${units(trading.sell_quantity)}`, yuan(trading.sell_balance)],
      ])}
    </section>`;
}

/**
 * sheetBody calls this only when there are active sell orders, so no empty case is handled. The
 * quantity in the heading is the one given in liquidity and isn't summed from the rows.
 */
function sellOrders({ active_sell_orders, liquidity }: PositionDetail): Markup {
  const links = active_sell_orders.map(
    (order) => html`
      <button class="list-row" data-entrust-receipt="${order.entrust_no}">
        <div>
          <strong>${yuan(order.entrust_price)} × ${units(order.remaining_amount)}</strong>
          <small>${order.entrust_no}</small>
        </div>
        <span>查看委托 ›</span>
      </button>`,
  );
  const heading = blockHeading('活动卖出委托', `${units(liquidity.active_sell_quantity)}冻结中`);
  return html`<section class="row-list">${heading}${links}</section>`;
}

function tradeRow(trade: PositionDetail['trades'][number]): Markup {
  const side = sideOf(trade.side);
  const content = html`
    ${mark(side.mark, side.tone)}
    <div>
      <strong>${units(trade.business_amount)} × ${yuan(trade.business_price)}</strong>
      <small>${compactDateTime(trade.init_date, trade.business_time)}</small>
    </div>`;
  // Without a receipt the row is a disabled button with no data-trade-receipt, so it can't ask for
  // one, and the cash effect gives way to the legacy label that NOTICE explains.
  if (!trade.receipt_available) {
    return html`<button class="list-row legacy" disabled>${content}<b>历史迁移</b></button>`;
  }
  return html`
    <button class="list-row" data-trade-receipt="${trade.business_no}">
      ${content}<b class="${signTone(trade.cash_effect)}">${signedYuan(trade.cash_effect)}</b>
    </button>`;
}

function relatedTrades({ trades }: PositionDetail): Markup {
  // The count covers all the trades received, though at most TRADES_SHOWN rows follow: 9 trades
  // give a heading of 9 and six rows.
  const heading = blockHeading('关联成交', `${trades.length} 笔`);
  return html`<section class="row-list">${heading}${trades.slice(0, TRADES_SHOWN).map(tradeRow)}</section>`;
}

function sheetBody(detail: PositionDetail): Markup {
  const { hash_valid, event_count, entry_count, events } = detail.ledger;
  const recent = events.slice(-EVENTS_SHOWN);
  const counts = `${asNumber(event_count)} 个资产事件 · ${asNumber(entry_count)} 条持仓分录`;
  // The last argument of ledgerEvents is the place of the first event shown: with an event_count
  // of 30 and 12 recent events it is 30 - 12 + 1 = 19. This needs events to be in ascending order
  // and event_count to include the ones cut off.
  return html`
    ${verdict(hash_valid, hash_valid ? '持仓账本校验通过' : '持仓账本校验异常', counts)}
    ${hero(detail)}
    ${availability(detail)}
    ${tradeTotals(detail)}
    ${detail.active_sell_orders.length > 0 && sellOrders(detail)}
    ${detail.trades.length > 0 && relatedTrades(detail)}
    ${ledgerEvents('最近持仓事件', hash_valid, recent, event_count - recent.length + 1)}
    ${warning(NOTICE)}`;
}

export function openPositionDetail(stockCode: string): Promise<void> {
  return loadThenOpen(async () => {
    const { detail } = await post('/api/mobile/positions/detail', own({ stock_code: stockCode }));
    return {
      kicker: '账户持仓分析',
      title: `持仓详情 · ${nameOfHolding(detail)}`,
      body: sheetBody(detail),
      confirm: '完成核对',
    };
  });
}
