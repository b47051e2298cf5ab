/*
 * Holds the sheets for returning a trade: the rules, the confirmation and the refund receipt. A
 * return starts from a trade in the eligible list, needs a ticked box, and is sent as a mutation
 * whose reload switches to the history tab. The receipt is fetched by return number and opened
 * once its data has arrived. Amounts from the eligible list are in fen, while those in the receipt
 * are formatted as yuan, so the formatters are not interchangeable.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import type { EligibleReturn, ReturnReceipt } from '../../answers.ts';
import { own, post } from '../../api.ts';
import { loadReturnsData } from '../../data/services.ts';
import { runMutation } from '../../frame/mutation.ts';
import { loadThenOpen, openSheet } from '../../frame/sheet.ts';
import { figures, rows, statusChip, warning } from '../../kit/blocks.ts';
import { dateTime } from '../../kit/dates.ts';
import { requireTick, tickBox } from '../../kit/fields.ts';
import { units, yuanMinor } from '../../kit/format.ts';
import { fundFlowRows, ledgerEntryCards, verdict } from '../../kit/ledger.ts';
import { state } from '../../state.ts';

/**
 * Each pair is a heading and its sentence. The number beside it comes from the position in this
 * list, so reordering renumbers the rules.
 */
const RULES = [
  ['仅限原成交买方', '只能退回当前资金账号买入的成交，修改成交编号不能操作其他账户。'],
  ['仅支持整笔退回', '退货数量必须与原成交数量完全一致，本地 H5 契约没有部分退货字段。'],
  ['可用持仓必须充足', '已挂牌冻结、提货冻结或已经转出的份额不能重复用于退货。'],
  ['退款原子完成', '确认后同一事务扣减持仓、增加退款资金、收取服务费并写入哈希账本。'],
];
const RULES_NOTICE =
  '当前 APK 前端只证明整笔退货成功和已退记录，没有待审核、驳回或卖方复核字段。因此本地系统保持即时原子退款，不虚构真实平台审批流程。';
const MET_CONDITIONS = ['原买方校验', '整笔退回', '可用持仓覆盖', '原子退款'];

/**
 * This sheet only informs: it has no onConfirm, so its button has no action of its own to run.
 */
export function openReturnRules(): void {
  const rules = RULES.map(
    ([heading, sentence], index) => html`
      <div class="list-row">
        <i class="ordinal">${index + 1}</i>
        <div><strong>${heading}</strong><small>${sentence}</small></div>
      </div>`,
  );
  openSheet({
    kicker: '成交售后规则',
    title: '退货条件与退款计算',
    body: html`
      <div class="row-list">${rules}</div>
      <div class="boxed stack"><small>退款计算</small><strong>原成交金额 − 退货服务费 = 实际到账</strong></div>
      ${warning(RULES_NOTICE)}`,
    confirm: '我已了解',
    tone: 'green',
  });
}

/**
 * The tab is switched before loading, so whatever is drawn with the new data shows the history,
 * where completed returns are listed.
 */
function showReturnHistory(): Promise<void> {
  state.returnTab = 'HISTORY';
  return loadReturnsData();
}

function returnTrade({ stock_code, buy_amount, buy_id }: EligibleReturn): Promise<unknown> {
  // Must stay ahead of the request. Its result is not read, so only a throw can stop an unticked
  // return, and since this function is not async, the throw reaches the caller of onConfirm
  // directly.
  requireTick('return-confirm-check', '请先确认整笔退货及即时退款规则');
  // Quantity and trade number are taken from the listed trade, and the sheet has no field for
  // them. That is what makes this a return of the whole trade.
  const request = { stock_account: state.account, stock_code, buy_amount, buy_id };
  return runMutation(() => post('/331107.htm', request, { idempotent: true }), '退货退款已完成', {
    reloadOwn: showReturnHistory,
  });
}

/**
 * A number that is no longer in the eligible list, for example after a reload, does nothing and
 * shows no message.
 */
export function confirmTradeReturn(tradeNo: string): void {
  const trade = state.eligibleReturns.find(({ buy_id }) => buy_id === tradeNo);
  if (!trade) return;
  // The amounts are shown as the list gives them. The minus sign before the fee is only text; the
  // net refund is not calculated here.
  openSheet({
    kicker: '成交售后',
    title: `确认退货 · ${trade.stock_name}`,
    body: html`
      ${rows([
        ['原成交编号', trade.buy_id],
        ['拍品', `${trade.stock_name} · ${trade.stock_code}`],
        ['退货数量', `${trade.buy_amount} 份（整笔）`],
        ['退款总额', yuanMinor(trade.buy_fund)],
        ['服务费', `-${yuanMinor(trade.fee)}`, 'fall'],
        ['预计到账', yuanMinor(trade.net_refund), 'rise'],
      ])}
      ${tickBox('return-confirm-check', '我已确认这是整笔退货，提交后将立即扣减持仓并完成退款')}
      ${warning(`确认后将立即扣减 ${trade.buy_amount} 份可用持仓并完成退款。本地规则不支持部分退货，该操作不能撤回。`)}`,
    confirm: '确认整笔退货',
    // Keeps the trade that the sheet displays, so the request matches what the user confirmed even
    // if the list is reloaded meanwhile.
    onConfirm: () => returnTrade(trade),
  });
}

/**
 * Uses yuan where the confirmation uses yuanMinor, because the receipt's amounts come in another
 * unit than the list's. Swapping the formatters would shift the figures by a factor of 100.
 */
function receiptBody({ trade, refund, ledger, completed_at }: ReturnReceipt): Markup {
  // The text and the look of the verdict both depend on hash_valid, so a failed check cannot
  // appear with the wording of a passed one.
  const status = ledger.hash_valid ? '退款账本校验通过' : '退款账本校验异常';
  const amounts = [
    { label: '退款总额', value: yuan(refund.return_balance) },
    { label: '服务费', value: `-${yuan(refund.service_fee)}`, tone: 'fall' },
    { label: '实际到账', value: yuan(refund.net_refund), tone: 'rise' },
  ];
  return html`
    ${verdict(ledger.hash_valid, status, `${ledger.entry_count} 条资产分录 · ${dateTime(completed_at)}`)}
    ${figures(amounts, 'boxed')}
    ${rows([
      ['退货单号', refund.return_no],
      ['原成交号', trade.business_no],
      ['退回拍品', `${trade.stock_name} · ${trade.stock_code}`],
      ['成交明细', `${units(trade.buy_amount)} × ${yuan(trade.buy_price)}`],
      ['资金变化', `${yuan(ledger.cash_before)} → ${yuan(ledger.cash_after)}`],
      ['账本批次', ledger.batch_no],
    ])}
    <div class="filter-chips">${MET_CONDITIONS.map((label) => statusChip({ label, tone: 'done' }))}</div>
    ${fundFlowRows(ledger.fund_flows, (flow) => flow.trans_name)}
    ${ledgerEntryCards(ledger.entries)}
    ${warning('退款凭证来自当前账户资产账本，可用于核对本地交易事实；不代表外部银行或真实生产平台出具的法律、税务凭证。')}`;
}

export function openReturnReceipt(returnNo: string): Promise<void> {
  // The sheet's content is the result of the loader, so there is nothing to open until the receipt
  // has been fetched and checked.
  return loadThenOpen(async () => {
    const { receipt } = await post('/api/mobile/returns/receipt', own({ return_no: returnNo }));
    // The body reads fields of both parts without further tests. Throwing here gives a clear
    // message instead of a type error halfway through drawing.
    if (!receipt?.refund || !receipt.ledger) throw new Error('退款凭证数据不完整');
    return {
      kicker: '成交售后凭证',
      title: `退款已完成 · ${receipt.trade.stock_name}`,
      body: receiptBody(receipt),
      confirm: '知道了',
      tone: 'green',
    };
  });
}
