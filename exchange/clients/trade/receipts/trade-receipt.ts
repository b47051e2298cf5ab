/*
 * Builds the receipt sheet of one trade as it touched the current account. readTradeReceipt posts
 * the trade number, checks that trade and ledger are present and returns a Sheet for
 * openTradeReceipt to show. receiptBody takes the price and fee from the trade, and the changes in
 * cash and position, the fund flows and the entries from the ledger. A note is added when the
 * goods were returned.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../shared/format.ts';
import { asNumber } from '../../shared/numbers.ts';
import type { TradeReceipt } from '../answers.ts';
import { own, post } from '../api.ts';
import { loadThenOpen, type Sheet } from '../frame/sheet.ts';
import { figures, mark, rows, warning } from '../kit/blocks.ts';
import { compactDateTime, dateTime } from '../kit/dates.ts';
import { signedYuan, signOf, signTone, units } from '../kit/format.ts';
import { fundFlowRows, ledgerEntryCards, verdict } from '../kit/ledger.ts';
import { flowMeta, RECEIPT_SHARE_NAMES, sideOf } from '../kit/vocabulary.ts';
import { listingName } from './entrust-receipt.ts';

type Trade = TradeReceipt['trade'];

const NOTICE =
  '凭证按当前资金账号读取成交和资产分录。哈希校验用于发现本地账本内容被修改，不代替外部支付、登记托管或税务凭证。';

function hero(trade: Trade): Markup {
  const side = sideOf(trade.side);
  return html`
    <section class="hero receipt-hero ${side.variant}">
      <header class="split"><span>${side.name}成交</span>${mark(side.mark)}</header>
      <h3>${trade.stock_name}</h3>
      <p>${trade.stock_code}</p>
      <footer class="split">
        <span>成交价 ${yuan(trade.business_price)} × ${units(trade.business_amount)}</span>
        <strong>${yuan(trade.business_balance)}</strong>
      </footer>
    </section>`;
}

function amounts(trade: Trade): Markup {
  // The side picks the wording and the tone of the settlement: proceeds rise for a seller,
  // spending falls for a buyer. The fee lowers the account either way, so its tone is fixed.
  const sold = trade.side === 'SELL';
  const items = [
    { label: '成交金额', value: yuan(trade.business_balance) },
    { label: sold ? '卖方手续费' : '买方手续费', value: yuan(trade.fee), tone: 'fall' },
    { label: sold ? '实际到账' : '实际支出', value: yuan(trade.settlement_amount), tone: sold ? 'rise' : 'fall' },
  ];
  return figures(items, 'boxed');
}

function assetEffect({ cash_delta, position_delta }: TradeReceipt['ledger']): Markup {
  // The raw delta sets the tone and the prepared text is what shows, because money and goods are
  // formatted differently.
  const effect = (character: string, label: string, delta: string, text: string) => html`
    <div class="list-row">
      ${mark(character)}
      <div><small>${label}</small><strong class="${signTone(delta)}">${text}</strong></div>
    </div>`;
  // Sign and size are written separately. For a delta of -3, signOf supplies the sign and units
  // gets 3, so the minus is not printed twice. asNumber is needed because the delta arrives as
  // text.
  const quantity = signOf(position_delta) + units(Math.abs(asNumber(position_delta)));
  return html`
    <div class="receipt-effects">
      ${effect('资', '账户资金变化', cash_delta, signedYuan(cash_delta))}
      ${effect('仓', '当前持仓变化', position_delta, quantity)}
    </div>`;
}

/**
 * Drawn only when after_sales.returned is set, which is when the return number and time have a
 * meaning.
 */
function returnNote({ return_no, returned_at }: TradeReceipt['after_sales']): Markup {
  return html`
    <div class="list-row boxed">
      ${mark('退')}
      <div><strong>该买入成交已完成退货</strong><small>${return_no} · ${dateTime(returned_at)}</small></div>
    </div>`;
}

function receiptBody({ trade, ledger, after_sales, matched_at }: TradeReceipt): Markup {
  const summary = `${ledger.entry_count} 条当前账户资产分录 · ${dateTime(matched_at)}`;
  // Two rows below need care. A trade without a matched order number is shown as taken directly
  // from a listing. The listing's direction comes from maker_side, not from the trade's own side,
  // since it describes the other half of the deal.
  return html`
    ${verdict(ledger.hash_valid, ledger.hash_valid ? '成交账本校验通过' : '成交账本校验异常', summary)}
    ${hero(trade)}
    ${amounts(trade)}
    ${assetEffect(ledger)}
    ${rows([
      ['成交编号', trade.business_no],
      ['关联委托', trade.matched_entrust_no || '主动摘牌'],
      ['挂牌方向', listingName(trade.maker_side)],
      ['成交时间', compactDateTime(trade.init_date, trade.business_time)],
      ['账本批次', ledger.batch_no],
    ])}
    ${after_sales.returned && returnNote(after_sales)}
    ${fundFlowRows(ledger.fund_flows, (flow) => flowMeta(flow).label)}
    ${ledgerEntryCards(ledger.entries)}
    ${warning(NOTICE)}`;
}

export async function readTradeReceipt(businessNo: string): Promise<Sheet> {
  const { receipt } = await post('/api/mobile/trades/receipt', own({ business_no: businessNo }));
  // Checked before any drawing, since the title reads the trade and the first block of the body
  // reads the ledger.
  if (!receipt?.trade || !receipt.ledger) throw new Error('成交凭证数据不完整');
  return {
    kicker: RECEIPT_SHARE_NAMES.TRADE,
    title: `${receipt.trade.side_name} · ${receipt.trade.stock_name}`,
    body: receiptBody(receipt),
    confirm: '完成核对',
    tone: 'green',
  };
}

/**
 * Returns the promise of loadThenOpen, which the records view awaits before it adds the share
 * toolbar.
 */
export const openTradeReceipt = (businessNo: string) => loadThenOpen(() => readTradeReceipt(businessNo));
