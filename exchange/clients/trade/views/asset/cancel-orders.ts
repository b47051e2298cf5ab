/** Cancelling orders, from the asset, records and safety views. */
import { html } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber, type Figure } from '../../../shared/numbers.ts';
import type { EntrustReceipt } from '../../answers.ts';
import { own, post } from '../../api.ts';
import { runMutation } from '../../frame/mutation.ts';
import { openSheet } from '../../frame/sheet.ts';
import { refuse, toast } from '../../frame/toast.ts';
import { mark, rows, warning } from '../../kit/blocks.ts';
import { requireTick, tickBox } from '../../kit/fields.ts';
import { units } from '../../kit/format.ts';
import { verdict } from '../../kit/ledger.ts';
import { sideOf } from '../../kit/vocabulary.ts';
import { readEntrustReceipt } from '../../receipts/entrust-receipt.ts';
import { state } from '../../state.ts';

const CANCEL_NOTICE = '已成交部分不受影响；尚未成交的冻结资金或持仓将立即释放，并写入可验证的撤单账本分录。';
const CANCEL_ALL_NOTICE = '已成交部分不会回退；系统只释放尚未成交部分占用的资金和持仓。相同请求重复提交不会重复解冻。';

/**
 * Takes both amounts and uses the one that fits the side: goods for a sell, cash otherwise. The
 * caller may therefore pass a value that has no meaning for the other side.
 */
const releaseText = (side: string, goods: Figure, cash: Figure) =>
  side === 'SELL' ? `${asNumber(goods)} 份冻结持仓` : `${yuan(cash)} 冻结资金`;

/** What the ledger says was given back. The order may have been filled further since it was listed here. */
function releasedBy({ order, ledger }: EntrustReceipt): string {
  // Looks for the cancellation event and, within it, the first entry on an available balance,
  // whose delta is the amount given back. For a sell with a delta of 5 the text names 5 units.
  const cancellation = ledger.events.find((event) => event.event_type === 'ENTRUST_CANCEL');
  const released = cancellation?.entries.find((entry) => entry.asset_type.endsWith('_AVAILABLE'))?.delta;
  // The same delta is passed as goods and as cash, because releaseText reads just one of them.
  // Without a matching entry the text stays general and names no amount.
  return released ? releaseText(order.side, released, released) : '冻结资产';
}

function knownOrder(entrustNo: string) {
  // The first match wins, so an order in the active list is preferred to its copy in the history.
  // The safety data starts out empty, hence the fallback for its list.
  const orders = [...state.orders, ...state.orderHistory, ...(state.tradingSafety.active_orders ?? [])];
  return orders.find((order) => order.entrust_no === entrustNo);
}

export function confirmCancel(entrustNo: string) {
  const order = knownOrder(entrustNo);
  if (!order) return;
  // An unknown number ends silently above, while a known order that is no longer active gets a
  // message.
  if (!order.active) return refuse('该委托已不可撤销');

  const side = sideOf(order.side);
  // What is left according to the loaded order. It feeds the expected release and the tick box
  // text, and the final message uses the ledger's figure instead.
  const remaining = order.remaining_amount;
  const body = html`
    <header class="list-row boxed">
      ${mark(side.mark, side.variant)}
      <div><strong>${order.otc_name || order.stock_code}</strong><small>${order.stock_code} · ${entrustNo}</small></div>
    </header>
    ${rows([
      ['委托状态', order.status_name],
      ['委托价格', `${yuan(order.entrust_price)} / 份`],
      ['委托 / 已成交', `${order.entrust_amount} / ${units(order.business_amount)}`],
      ['本次预计释放', releaseText(order.side, remaining, order.reserved_cash), 'rise'],
    ])}
    ${tickBox('entrust-cancel-check', `我已确认撤销剩余 ${remaining} 份，撤单后不可恢复`)}
    ${warning(CANCEL_NOTICE)}`;

  openSheet({
    kicker: '委托管理',
    title: '确认撤销委托',
    body,
    confirm: '确认撤单',
    // The tick is checked before the request is made. The message then draws on the receipt in the
    // answer, and the result sheet reads the receipt anew by its number.
    onConfirm() {
      requireTick('entrust-cancel-check', '请先确认撤销剩余委托');
      const cancel = () => post('/api/mobile/entrusts/cancel', own({ entrust_no: entrustNo }), { idempotent: true });
      return runMutation(cancel, ({ receipt }) => `委托已撤销，${releasedBy(receipt)}已释放`, {
        showResult: async () => openSheet(await readEntrustReceipt(entrustNo)),
      });
    },
  });
}

export function confirmCancelAllEntrusts() {
  // Both values can be absent until the safety data is loaded. The rows below need the summary, so
  // a missing one is treated like an empty list.
  const { active_orders = [], summary } = state.tradingSafety;
  const count = active_orders.length;
  if (count === 0 || !summary) return toast('当前没有可撤销的活动委托');

  // Passing false gives the heading the look that receipts use for a failed check, here as a
  // caution.
  const body = html`
    ${verdict(false, `将一次撤销 ${count} 笔活动委托`, '该操作按账户原子执行，不会出现只撤销一部分的状态。')}
    ${rows([
      ['买入委托', `${summary.buy_order_count} 笔`],
      ['卖出委托', `${summary.sell_order_count} 笔`],
      ['预计释放资金', yuan(summary.frozen_cash_from_orders), 'rise'],
      ['预计释放持仓', units(summary.frozen_position_from_orders), 'rise'],
    ])}
    ${tickBox('cancel-all-check', '我已核对委托数量，并确认全部撤销后不能恢复')}
    ${warning(CANCEL_ALL_NOTICE)}`;

  openSheet({
    kicker: '交易安全中心',
    title: '撤销全部活动委托',
    body,
    confirm: '确认全部撤销',
    onConfirm() {
      requireTick('cancel-all-check', '请先确认全部撤销风险');
      // The request names no orders, so the orders cancelled are those the server finds. That is
      // why the message quotes cancelled_count from the answer and not the count shown in the
      // sheet.
      const cancelAll = () => post('/api/mobile/entrusts/cancel-all', own(), { idempotent: true });
      return runMutation(cancelAll, ({ cancelled_count }) => `已撤销 ${cancelled_count} 笔委托，冻结资产已释放`);
    },
  });
}
