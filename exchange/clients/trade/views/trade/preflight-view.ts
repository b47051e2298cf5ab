/*
 * Turns the results of the two checks, as kept in state, into the markup shown under the trade
 * form. preflightMarkup serves the single trade and sweepPreflightMarkup the sweep; each chooses
 * between waiting, loading and a result, and wraps the outcome in the same card. The side of the
 * form decides labels, amounts and wording throughout. No check is started here and state is not
 * written. Parts of a result such as the estimate or the limits may be absent, so they are read
 * with optional chaining, whereas allowed and blocking are relied on.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber, type Figure } from '../../../shared/numbers.ts';
import type { SweepPreflight, TradePreflight } from '../../answers.ts';
import { blockHeading, emptyLine, type FigureCell, figures } from '../../kit/blocks.ts';
import { shortNumber, units } from '../../kit/format.ts';
import { type CheckResult, state, type Verdict } from '../../state.ts';
import { isSelling } from './form.ts';

/**
 * Codes that fail the asset row of checkList. A code that matches neither this set nor the price
 * test leaves both of those rows alone, but its message still appears under findings.
 */
const ASSET_REFUSALS = new Set([
  'INSUFFICIENT_FUNDS',
  'INSUFFICIENT_POSITION',
  'OVERFILL',
  'SELF_TRADE',
  'ENTRUST_INACTIVE',
  'MISSING_ENTRUST_NO',
  'SIDE_MISMATCH',
  'STOCK_MISMATCH',
  'COUNTERPARTY_TRADING_RESTRICTED',
]);

/**
 * Built once and used by both checks, when one is running and there is no earlier result to show.
 */
const SKELETON = html`<div class="preflight-skeleton"><i></i><i></i><i></i><i></i></div>`;

/**
 * The part of an estimate that both checks have in common. The form's side decides which of the
 * two amounts is read.
 */
type Settlement = { cash_required?: Figure; net_proceeds?: Figure };

/**
 * The default stands in for an estimate that is undefined, so the amount is then simply passed to
 * yuan as undefined.
 */
export function settlementText(estimate: Settlement = {}): string {
  return isSelling() ? `净得 ${yuan(estimate.net_proceeds)}` : `需付 ${yuan(estimate.cash_required)}`;
}

/** What a buyer pays or a seller gets, under the label for the form's side. */
export function settlementFigure(estimate: Settlement | undefined, labels: { buy: string; sell: string }): FigureCell {
  // The tone follows the side, not a movement of the price: fall for a seller, rise for a buyer.
  if (isSelling()) return { label: labels.sell, value: yuan(estimate?.net_proceeds), tone: 'fall' };
  return { label: labels.buy, value: yuan(estimate?.cash_required), tone: 'rise' };
}

interface Area {
  title: string;
  status: string;
  note?: string;
  variant?: string;
  body?: Markup;
}

/**
 * Without a note its small element is left out altogether.
 */
function area({ title, status, note, variant, body }: Area): Markup {
  return html`
    <section class="preflight-card ${variant}">
      <header class="list-row">
        <div><strong>${title}</strong>${note && html`<small>${note}</small>`}</div>
        <span class="preflight-status">${status}</span>
      </header>
      ${body}
    </section>`;
}

const variantOf = ({ allowed }: Verdict) => (allowed ? 'passed' : 'blocked');

/**
 * The verdict alone decides between the two texts; the list supplies the number. A refusal with
 * two blocking entries reads "2 项待处理".
 */
const outcomeOf = ({ allowed, blocking }: Verdict, passed: string) =>
  allowed ? passed : `${blocking.length} 项待处理`;

function findings({ blocking }: Verdict, allClear: string): Markup {
  if (blocking.length === 0) return html`<p class="preflight-finding passed"><i>✓</i>${allClear}</p>`;
  return html`${blocking.map(({ message }) => html`<p class="preflight-finding blocked"><i>!</i>${message}</p>`)}`;
}

/**
 * An undefined passes counts as a failure, so a part missing from the result shows as blocked and
 * not as passed.
 */
function checkItem(label: string, passes: boolean | undefined, detail: string): Markup {
  return html`
    <div class="${passes ? 'passed' : 'blocked'}">
      <i>${passes ? '✓' : '!'}</i>
      <div><b>${label}</b><small>${detail}</small></div>
    </div>`;
}

/**
 * The market and account rows read their own flags, while the price and asset rows are worked out
 * from the blocking codes. With INSUFFICIENT_FUNDS as the only code, the asset row fails and the
 * price row still depends on the instrument being enabled.
 */
function checkList({ blocking, market, account, instrument, limits }: CheckResult<TradePreflight>): Markup {
  const codes = blocking.map(({ code }) => code);
  // Any code that contains PRICE counts against the price. INVALID_MONEY has to be named because
  // it lacks that word.
  const priceRefused = codes.some((code) => code.includes('PRICE') || code === 'INVALID_MONEY');
  const session = market?.open ? `${market.session_start}-${market.session_end}` : '当前不可交易';
  // A missing bound prints as a dash, while a bound of 0 would be kept, since ?? replaces only
  // null and undefined.
  const band = `¥${instrument?.lower_price ?? '—'}–${instrument?.upper_price ?? '—'}`;
  const capacity = isSelling() ? `可卖 ${units(limits?.available_position)}` : `最多 ${units(limits?.max_quantity)}`;
  return html`
    <div class="preflight-checks">
      ${checkItem('市场', market?.open, session)}
      ${checkItem('账户', account?.side_allowed, account?.trading_status || '未知')}
      ${checkItem('价格', !priceRefused && instrument?.enabled, band)}
      ${checkItem('资产', !codes.some((code) => ASSET_REFUSALS.has(code)), capacity)}
    </div>`;
}

/**
 * Handles both sides of a single trade: the labels change with the side, and settlementFigure
 * picks the matching net amount.
 */
function singleResult(result: CheckResult<TradePreflight>): Markup {
  const { estimate, instrument } = result;
  const estimates = [
    { label: isSelling() ? '挂牌金额' : '成交金额', value: yuan(estimate?.notional) },
    { label: isSelling() ? '成交手续费' : '预计手续费', value: yuan(estimate?.fee) },
    settlementFigure(estimate, { buy: '实际需付', sell: '预计净得' }),
  ];
  return html`
    ${checkList(result)}
    ${figures(estimates)}
    ${findings(result, '市场、账户、价格、数量与资产校验均已通过')}
    <footer class="split">
      <small>费率 ${instrument?.commission_rate ?? '0'}%，最低 ${yuan(instrument?.min_fee)}</small>
      <small>单笔上限 ${units(instrument?.max_order_amount)}</small>
    </footer>`;
}

export function preflightMarkup(): Markup {
  const title = '交易前检查';
  const { tradePreflight: result, preflightLoading: loading } = state;
  // The skeleton is for a first check. Once there is a result it stays in view while the next
  // check runs, which is what checkInPlace counts on for a single trade.
  if (!result) return area(loading ? { title, status: '校验中…', body: SKELETON } : { title, status: '等待校验' });
  // During a new check the note and the status say so, but the variant and the body still belong
  // to the earlier result.
  return area({
    title,
    variant: variantOf(result),
    note: loading ? '正在重新校验' : `规则时间 ${result.market?.current_time || '—'}`,
    status: loading ? '校验中' : outcomeOf(result, '可以提交'),
    body: singleResult(result),
  });
}

/**
 * The bound is also the caption of the price field in the sweep form, so the form and its check
 * use the same name for it.
 */
const SWEEP_WORDS = {
  BUY: {
    action: '连续摘牌',
    inputs: '目标数量和最高接受价',
    capacity: '资金可承受',
    book: '卖盘',
    asset: '资金',
    bound: '最高接受价',
  },
  SELL: {
    action: '即时卖出',
    inputs: '卖出数量和最低接受价',
    capacity: '持仓可执行',
    book: '买盘',
    asset: '持仓',
    bound: '最低接受价',
  },
};

/** The words in which a buying and a selling sweep differ. */
export const sweepWords = (side = state.tradeMode) => SWEEP_WORDS[side];

/**
 * The first 12 characters and an ellipsis. It is a shortened text to read, so it cannot stand in
 * for the full hash.
 */
export const planFingerprint = (planHash: string) => `${planHash.slice(0, 12)}…`;

/**
 * Numbered in the order of the answer, without sorting: the fill at index 0 is 1. With no fills,
 * the line names the book that the sweep trades against.
 */
function fillPath(fills: SweepPreflight['fills']): Markup {
  const lines = fills.map(
    (fill, index) => html`
      <div class="list-row">
        <i class="ordinal">${index + 1}</i>
        <div><strong>${yuan(fill.price)}</strong><small>${shortNumber(fill.entrust_no)}</small></div>
        <span>${units(fill.fill_amount)}</span>
        <b>${yuan(fill.notional)}</b>
      </div>`,
  );
  return html`
    <div class="row-list">
      ${blockHeading('预计成交路径', '价格 / 数量 / 金额')}
      ${lines.length > 0 ? lines : emptyLine(`当前价格范围内暂无可用${sweepWords().book}`)}
    </div>`;
}

/**
 * Expects a plan that may be incomplete: missing fills become an empty list, and without a plan
 * hash the footer shows a general text in place of the fingerprint.
 */
function sweepResult(result: CheckResult<SweepPreflight>): Markup {
  const { estimate, range, limits, plan_hash } = result;
  const { capacity, asset } = sweepWords();
  // The settlement cell is spread first and then given its own note, so the fee is shown beside
  // the net amount of either side.
  const summary = [
    { label: '预计成交', value: units(estimate?.filled_amount), note: `${asNumber(estimate?.fill_count)} 笔撮合` },
    { label: '加权均价', value: yuan(estimate?.average_price), note: `最差 ${yuan(estimate?.worst_price)}` },
    { ...settlementFigure(estimate, { buy: '资金占用', sell: '预计净到账' }), note: `含费 ${yuan(estimate?.fee)}` },
  ];
  // Boolean turns a missing amount or a numeric 0 into false, which the layout leaves out; a bare
  // && would hand the 0 itself to html.
  return html`
    ${figures(summary)}
    <div class="sweep-capacity">
      <small>价格范围内 ${units(range?.available_amount)}</small>
      <small>${capacity} ${units(limits?.max_affordable_quantity)}</small>
      ${Boolean(range?.own_excluded_amount) && html`<small>已排除自有 ${units(range?.own_excluded_amount)}</small>`}
    </div>
    ${fillPath(result.fills ?? [])}
    ${findings(result, `盘口、账户、${asset}与跨档成交计划均已校验`)}
    <footer class="split">
      <small>${plan_hash ? `计划指纹 ${planFingerprint(plan_hash)}` : '实际提交会重新锁定并核对全部档位'}</small>
      <small>任一变化拒绝成交</small>
    </footer>`;
}

/**
 * Words and title follow the side, so switching between buying and selling changes the whole card.
 */
export function sweepPreflightMarkup(): Markup {
  const { action, inputs } = sweepWords();
  const title = `${action}预检`;
  const { sweepPreflight: result, sweepPreflightLoading: loading } = state;
  // Tested before the plain absence of a result, so the branch after it stands for a form that is
  // not being checked.
  if (!result && loading) return area({ title, status: '计算中…', body: SKELETON });
  if (!result) {
    const body = emptyLine(`输入${inputs}后，将按价格、时间优先生成跨档成交计划。`);
    return area({ title, status: '等待输入', variant: 'blocked', body });
  }
  // checkInPlace and clearPreflights both empty the plan, so the recalculating texts appear only
  // if a check runs while a plan is still kept.
  return area({
    title,
    variant: variantOf(result),
    note: loading ? '正在重新计算' : `快照 ${result.market?.current_time || '—'}`,
    status: loading ? '计算中' : outcomeOf(result, '可原子成交'),
    body: sweepResult(result),
  });
}
