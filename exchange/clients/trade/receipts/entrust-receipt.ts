/*
 * Builds the receipt sheet of one order from the server's answer. readEntrustReceipt posts the
 * order number, checks the answer and returns a finished Sheet, whose body receiptBody assembles
 * from the ledger verdict, the order's figures, its trades and its ledger events.
 * openEntrustReceipt shows that sheet at once, while cancelling an order calls the reader directly
 * and opens the result itself.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../shared/format.ts';
import { clamp } from '../../shared/numbers.ts';
import type { EntrustReceipt } from '../answers.ts';
import { own, post } from '../api.ts';
import { loadThenOpen, type Sheet } from '../frame/sheet.ts';
import { blockHeading, figures, mark, progressBar, rows, warning } from '../kit/blocks.ts';
import { compactDateTime } from '../kit/dates.ts';
import { units } from '../kit/format.ts';
import { ledgerEvents, verdict } from '../kit/ledger.ts';
import { RECEIPT_SHARE_NAMES, sideOf } from '../kit/vocabulary.ts';

type Order = EntrustReceipt['order'];

const NOTICE =
  '委托凭证按当前账户串联提交冻结、关联成交和撤单解冻分录。历史委托状态来自原 H5 可观察状态；哈希校验不代替外部清算或监管凭证。';

/**
 * Any side other than SELL reads as a buy listing. The trade receipt also uses this, for the side
 * of the listing that was taken.
 */
export const listingName = (side: string) => (side === 'SELL' ? '卖出挂牌' : '求购挂牌');

function hero(order: Order): Markup {
  const side = sideOf(order.side);
  // The rate is a fraction: 0.256 gives 25.6, which the label rounds to 26%. A rate above 1 is
  // held at 100, so neither the bar nor the label can pass the full width.
  const filled = clamp(order.fill_rate * 100, 0, 100);
  return html`
    <section class="hero receipt-hero ${side.variant}">
      <header class="split"><span>${order.status_name}</span>${mark(side.mark)}</header>
      <h3>${order.stock_name}</h3>
      <p>${order.stock_code} · ${order.entrust_no}</p>
      <footer class="split">${progressBar(filled)}<span>成交 ${filled.toFixed(0)}%</span></footer>
    </section>`;
}

function facts(order: Order): Markup {
  // A sell ties up goods and a buy ties up money, so one of the two initial amounts applies. These
  // are the amounts at submission, which the row's label says too.
  const frozen =
    order.side === 'SELL' ? `${order.initial_frozen_position} 份持仓` : `${yuan(order.initial_frozen_cash)} 资金`;
  const amounts = [
    { label: '委托价格', value: yuan(order.price) },
    { label: '委托 / 成交', value: `${order.entrust_amount} / ${units(order.business_amount)}` },
    { label: '成交金额', value: yuan(order.filled_balance) },
  ];
  return html`
    ${figures(amounts, 'boxed')}
    ${rows([
      ['委托状态', order.active ? `${order.status_name} · 活动中` : order.status_name],
      ['委托时间', compactDateTime(order.entrust_date, order.entrust_time)],
      ['未成交数量', units(order.unfilled_amount)],
      ['累计手续费', yuan(order.charged_fee)],
      ['提交时冻结', frozen],
    ])}`;
}

function linkedTrades(trades: EntrustReceipt['trades']): Markup {
  const links = trades.map(
    (trade) => html`
      <button class="list-row" data-trade-receipt="${trade.business_no}">
        <div>
          <strong>${trade.business_no}</strong>
          <small>${compactDateTime(trade.init_date, trade.business_time)}</small>
        </div>
        <div class="trailing">
          <small>${units(trade.business_amount)} × ${yuan(trade.business_price)}</small>
          <b>${yuan(trade.business_balance)} ›</b>
        </div>
      </button>`,
  );
  return html`<section class="row-list">${blockHeading('关联成交', `${trades.length} 笔`)}${links}</section>`;
}

function receiptBody({ order, trades, ledger }: EntrustReceipt): Markup {
  const counts = `${ledger.event_count} 个生命周期事件 · ${ledger.entry_count} 条资产分录`;
  // The verdict leads, so the reader knows whether the ledger checks out before reading its
  // figures. The linked trades get a section when there is at least one.
  return html`
    ${verdict(ledger.hash_valid, ledger.hash_valid ? '委托账本校验通过' : '委托账本校验异常', counts)}
    ${hero(order)}
    ${facts(order)}
    ${trades.length > 0 && linkedTrades(trades)}
    ${ledgerEvents('资产生命周期', ledger.hash_valid, ledger.events)}
    ${warning(NOTICE)}`;
}

export async function readEntrustReceipt(entrustNo: string): Promise<Sheet> {
  const { receipt } = await post('/api/mobile/entrusts/receipt', own({ entrust_no: entrustNo }));
  // Both parts must be there before the body is built: receiptBody reads the ledger first, and the
  // title needs the order's side and stock name.
  if (!receipt?.order || !receipt.ledger) throw new Error('委托凭证数据不完整');
  return {
    kicker: RECEIPT_SHARE_NAMES.ENTRUST,
    title: `${listingName(receipt.order.side)} · ${receipt.order.stock_name}`,
    body: receiptBody(receipt),
    confirm: '完成核对',
    tone: 'green',
  };
}

/**
 * The read is passed as a function, so loadThenOpen decides when the request starts.
 */
export const openEntrustReceipt = (entrustNo: string) => loadThenOpen(() => readEntrustReceipt(entrustNo));
