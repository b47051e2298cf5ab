/** Buying from one listing, and listing goods for sale. */
import { html } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber } from '../../../shared/numbers.ts';
import type { Stock } from '../../answers.ts';
import { own, post } from '../../api.ts';
import { runMutation } from '../../frame/mutation.ts';
import { openSheet } from '../../frame/sheet.ts';
import { refuse } from '../../frame/toast.ts';
import { type Row, rows, warning } from '../../kit/blocks.ts';
import { units } from '../../kit/format.ts';
import { availablePosition, selectedListing, stockByCode } from '../../lookups.ts';
import { readTradeReceipt } from '../../receipts/trade-receipt.ts';
import { state } from '../../state.ts';
import { grossValue } from './form.ts';

/** The legacy endpoints' code for a sell listing. */
const SELL_LISTING = 2;

const BUY_NOTICE =
  '交易前检查已经通过。摘牌成功后将立即发生成交，实际资金扣减包含成交金额与买方手续费，该操作不能撤回。';

const stockRow = (stock: Stock): Row => ['拍品', `${stock.stock_name} · ${stock.stock_code}`];

/**
 * A pending check is tested first, because the result still held in the state then belongs to
 * earlier input. With no result at all, or a refusal whose first message is empty, the general
 * text answers. Undefined means that nothing stands in the way, which lets confirmBuy chain the
 * next test with `??`.
 */
function checkRefusal(): string | undefined {
  const { preflightLoading, tradePreflight } = state;
  if (preflightLoading) return '交易规则正在校验，请稍候';
  return tradePreflight?.allowed ? undefined : tradePreflight?.blocking[0]?.message || '交易前检查未通过';
}

/**
 * Equality passes both tests: with 10 units listed, 10 is accepted and 11 refused. The funds are
 * compared with the trade's gross value; the fee is not added here and shows as its own row of the
 * sheet.
 */
function buyRefusal(listed: number): string | undefined {
  if (state.tradeAmount > listed) return '买入数量超过挂单剩余数量';
  return grossValue() > asNumber(state.funds.available_balance) ? '可用资金不足' : undefined;
}

function confirmBuy() {
  const listing = selectedListing();
  if (!listing) return refuse('请选择可摘牌挂单');
  // buyRefusal runs only if checkRefusal has nothing to say, so the member hears one reason at a
  // time.
  const refusal = checkRefusal() ?? buyRefusal(listing.amount);
  if (refusal) return refuse(refusal);

  const stock = stockByCode();
  const amount = state.tradeAmount;
  const estimate = state.tradePreflight?.estimate;
  // Built when the sheet opens, from the same listing and amount as the summary below. Confirming
  // therefore posts what the member has read, even if the form's state has moved on behind the
  // sheet.
  const order = {
    account: state.account,
    stock_code: stock.stock_code,
    entrust_no: listing.entrust_no,
    entrust_amount: amount,
    entrustAmount: amount,
    entrust_bs: SELL_LISTING,
    level_price: listing.level_price,
  };
  const summary = rows([
    stockRow(stock),
    ['成交价格', `${yuan(listing.level_price)} / 份`, 'rise'],
    ['买入数量', units(amount)],
    ['成交金额', yuan(grossValue())],
    ['预计手续费', yuan(estimate?.fee)],
    ['实际需付', yuan(estimate?.cash_required), 'rise'],
    ['委托编号', listing.entrust_no],
  ]);
  openSheet({
    title: `确认买入 ${stock.stock_name}`,
    body: html`${summary}${warning(BUY_NOTICE)}`,
    confirm: '确认摘牌',
    // Nothing is posted before the member confirms.
    onConfirm: () =>
      runMutation(() => post('/310971.htm', order, { idempotent: true }), '买入成交已完成', {
        // The receipt is read only when the answer carries a `business_no`; without one the `&&`
        // stops short and no second sheet opens.
        showResult: async ({ business_no }) => business_no && openSheet(await readTradeReceipt(business_no)),
      }),
  });
}

function confirmSell() {
  // The form's price goes through asNumber before it is compared and formatted. Zero and negative
  // prices are refused before the check's own result is looked at.
  const price = asNumber(state.sellPrice);
  const amount = state.sellAmount;
  if (price <= 0) return refuse('请输入有效的挂牌价格');
  const refusal = checkRefusal();
  if (refusal) return refuse(refusal);
  // Offering exactly the available position is allowed; one unit more is refused.
  if (amount > availablePosition().enable_amount) return refuse('卖出数量超过可用持仓');

  const stock = stockByCode();
  const estimate = state.tradePreflight?.estimate;
  // The price travels as text with two decimals, so 12.5 is sent as "12.50".
  const order = own({
    otc_code: stock.stock_code,
    entrust_amount: amount,
    entrust_price: price.toFixed(2),
    otc_prop: SELL_LISTING,
    anonymous: 'Y',
  });
  const summary = rows([
    stockRow(stock),
    ['挂牌价格', `${yuan(price)} / 份`, 'fall'],
    ['卖出数量', units(amount)],
    ['挂牌金额', yuan(grossValue())],
    ['成交手续费', yuan(estimate?.fee)],
    ['成交后预计净得', yuan(estimate?.net_proceeds), 'fall'],
    ['挂牌属性', '匿名卖出'],
  ]);
  const notice = `交易前检查已经通过。提交后将冻结 ${amount} 份可用持仓；手续费只在实际成交时扣收，成交前可从当日委托中撤单。`;
  openSheet({
    title: `确认挂牌 ${stock.stock_name}`,
    body: html`${summary}${warning(notice)}`,
    confirm: '确认挂牌',
    tone: 'green',
    // Unlike a purchase, this passes no showResult: a listing has not been traded yet, so there is
    // no receipt to open.
    onConfirm: () => runMutation(() => post('/619003.htm', order, { idempotent: true }), '卖出挂牌已提交'),
  });
}

/**
 * Every side other than 'BUY' takes the selling path.
 */
export const confirmSingleTrade = (side: string) => (side === 'BUY' ? confirmBuy() : confirmSell());
