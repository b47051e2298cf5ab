/** Buying or selling across price levels, all or nothing, under the plan that the member has seen. */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import type { SweepPreflight } from '../../answers.ts';
import { failedWith, type Payload, post } from '../../api.ts';
import { loadStockDetail } from '../../data/instrument.ts';
import { underMask } from '../../frame/loading.ts';
import { runMutation } from '../../frame/mutation.ts';
import { render } from '../../frame/render.ts';
import { closeSheet, openSheet } from '../../frame/sheet.ts';
import { refuse } from '../../frame/toast.ts';
import { blockHeading, rows, warning } from '../../kit/blocks.ts';
import { requireTick, tickBox } from '../../kit/fields.ts';
import { shortNumber, units } from '../../kit/format.ts';
import { sideOf } from '../../kit/vocabulary.ts';
import { stockByCode } from '../../lookups.ts';
import { openContinuousExecutionReceipt } from '../../receipts/execution-receipt.ts';
import { state } from '../../state.ts';
import { formQuantity, isSelling, sweepPreflightPayload } from './form.ts';
import { planFingerprint, settlementFigure, sweepWords } from './preflight-view.ts';

/**
 * The parts of a check's answer that the sheet draws. confirmSweepTrade makes sure that fills,
 * range and estimate are there before it builds one, so the functions below read them without
 * tests for null.
 */
type Plan = Pick<SweepPreflight, 'estimate' | 'fills' | 'range' | 'plan_hash'>;

const TICK_BOX = 'sweep-confirm-check';

/**
 * Looked up by `state.tradeMode`, so its keys must match the sides used there. The words mirror
 * each other: a buyer starts at the low prices and a seller at the high ones, which makes the
 * worst price the highest for one and the lowest for the other.
 */
const SHEET_WORDS = {
  BUY: { worst: '最差价格', payer: '买方', first: '低价', fills: '挂牌成交' },
  SELL: { worst: '最低成交价', payer: '卖方', first: '高价', fills: '买盘卖出' },
};

function head({ estimate }: Plan): Markup {
  const { label, value } = settlementFigure(estimate, { buy: '预计实际需付', sell: '预计实际净到账' });
  return html`
    <section class="hero receipt-hero ${sideOf(state.tradeMode).variant}">
      <small>${label}</small>
      <strong class="headline">${value}</strong>
      <p>${units(estimate.filled_amount)} · ${estimate.fill_count} 笔 · 加权均价 ${yuan(estimate.average_price)}</p>
    </section>`;
}

/**
 * Numbers the fills in the order in which the plan holds them, from 1; nothing is sorted here, so
 * the list shows the backend's own sequence.
 */
function fillOrder({ fills, estimate }: Plan): Markup {
  const lines = fills.map(
    (fill, index) => html`
      <div class="list-row">
        <i class="ordinal">${index + 1}</i>
        <div>
          <strong>${yuan(fill.price)} × ${units(fill.fill_amount)}</strong>
          <small>${shortNumber(fill.entrust_no)}</small>
        </div>
        <b>${yuan(fill.notional)}</b>
      </div>`,
  );
  const worst = `${SHEET_WORDS[state.tradeMode].worst} ${yuan(estimate.worst_price)}`;
  return html`<section class="row-list">${blockHeading('成交执行顺序', worst)}${lines}</section>`;
}

/**
 * Draws the whole plan for approval: the total, the single fills, then the figures and the price
 * limit. The limit is taken from whichever field `range` has, `min_price` or `max_price`, so the
 * shape of the answer decides and not the form's side. The tick box carries the id that
 * confirmSweepTrade asks for on confirmation.
 */
function sheetBody(plan: Plan): Markup {
  const { estimate, range } = plan;
  const { payer, first, fills } = SHEET_WORDS[state.tradeMode];
  const { bound, asset } = sweepWords();
  return html`
    ${head(plan)}
    ${fillOrder(plan)}
    ${rows([
      ['成交金额', yuan(estimate.notional)],
      [`预计${payer}手续费`, yuan(estimate.fee)],
      [bound, yuan('min_price' in range ? range.min_price : range.max_price)],
      ['执行规则', `${first}优先、同价时间优先`],
      ['计划指纹', planFingerprint(plan.plan_hash)],
    ])}
    ${tickBox(TICK_BOX, `我已确认跨 ${estimate.fill_count} 笔${fills}；全部成功后统一提交，任一档变化则整体回滚`)}
    ${warning(
      `这是即时成交操作，成功后不可撤回。服务端会在数据库事务中重新核对盘口、${asset}、账户权限和价格范围，预检快照不锁定报价。`,
    )}`;
}

/**
 * Drops the outdated plan and loads the stock anew. The sheet closes first, as it still shows the
 * old fills; the message comes last, after the fresh data has been drawn.
 */
function planAgain(): Promise<void> {
  closeSheet();
  // Until a new result is stored, confirmSweepTrade finds nothing allowed here and refuses.
  state.sweepPreflight = null;
  return underMask(async () => {
    await loadStockDetail(state.selectedCode, { force: true });
    render();
    refuse('盘口已变化，成交计划已重新生成，请再次确认');
  });
}

/**
 * Sends the order and handles the one failure that has a remedy, a plan that changed in the
 * meantime. The order is not sent again by itself: the member has to open and confirm a sheet with
 * the new plan.
 */
async function execute(order: Payload, successMessage: string): Promise<void> {
  try {
    const send = () => post('/api/mobile/trade/continuous', order, { idempotent: true });
    // The `await` matters: without it a rejection would leave the function without passing through
    // the `catch`.
    await runMutation(send, successMessage, {
      showResult: ({ execution }) => openContinuousExecutionReceipt(execution),
    });
  } catch (error) {
    // Other failures go on to the caller of onConfirm unchanged.
    if (!failedWith(error, 'CONTINUOUS_PLAN_CHANGED')) throw error;
    await planAgain();
  }
}

/**
 * Refuses while a check is pending, since the stored result may describe earlier input, then on a
 * refusal, then on an incomplete plan. Only after these tests is the order fixed and the sheet
 * opened.
 */
export function confirmSweepTrade() {
  const { action } = sweepWords();
  const result = state.sweepPreflight;
  if (state.sweepPreflightLoading) return refuse(`${action}计划正在重新计算，请稍候`);
  if (!result?.allowed) return refuse(result?.blocking[0]?.message || `${action}预检未通过`);
  const { estimate, fills, range, plan_hash = '' } = result;
  // The trade is all or nothing, so the plan must cover exactly the quantity in the form: with 30
  // entered and 20 filled, it is refused. A missing estimate fails the same comparison, and an
  // empty list of fills counts as no plan.
  if (!fills?.length || !range || estimate?.filled_amount !== formQuantity()) {
    return refuse('盘口成交计划已经变化，请重新预检');
  }

  // Fixed now: a refresh behind the sheet brings a new plan, which the member has not seen.
  const order = { ...sweepPreflightPayload(), plan_hash };
  openSheet({
    kicker: `多档${action}`,
    title: `确认跨档${sideOf(state.tradeMode).name} ${stockByCode().stock_name}`,
    body: sheetBody({ estimate, fills, range, plan_hash }),
    confirm: '确认原子成交',
    tone: isSelling() ? 'green' : 'red',
    onConfirm() {
      // This must stand before execute. Its return value is not used, so only an error thrown here
      // keeps the order from being sent.
      requireTick(TICK_BOX, `请先确认多档${action}的原子成交范围`);
      return execute(order, `${action}已完成，共成交 ${estimate.fill_count} 笔`);
    },
  });
}
