/** The three tabs of the asset view. */
import { html, type Markup, type MarkupValue, rowList } from '#runtime/markup.ts';
import { keepLatest } from '../../../../shared/keep-latest.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber } from '../../../shared/numbers.ts';
import type { Order, Position, Trade } from '../../answers.ts';
import { cancelButton, emptyState, figures, progressBar, statusChip } from '../../kit/blocks.ts';
import { compactDate, compactTime } from '../../kit/dates.ts';
import { changeTone, share, signedRate, signedYuan, signTone, units } from '../../kit/format.ts';
import type { StatusLabel } from '../../kit/vocabulary.ts';
import { state } from '../../state.ts';

/**
 * Keyed by the summary's concentration_level. Only these two levels get their own chip;
 * performance falls back to BALANCED for every other level, and also when the portfolio or its
 * summary is absent.
 */
const CONCENTRATION: Record<string, StatusLabel> = {
  HIGH: { label: '集中度较高', tone: 'high' },
  MEDIUM: { label: '集中度适中', tone: 'medium' },
};
const BALANCED = { label: '配置较均衡', tone: 'balanced' };
const UNVALUED = { unrealized_pnl: 0, unrealized_rate: 0, concentration: 0 };
/**
 * Compared literally with business_name in tradeCard, so this text has to match what the trades
 * carry; any other text gives the trade the falling tone.
 */
const BOUGHT = '举牌';

function cardHeader(title: string, note: string, aside: Markup): Markup {
  return html`<header class="list-row"><div><strong>${title}</strong><small>${note}</small></div>${aside}</header>`;
}

/**
 * Every read of the summary is optional because the portfolio can be absent from the state. The
 * card is still drawn then, with undefined passed on to the formatters, so these have to accept
 * it.
 */
function performance(): Markup {
  const summary = state.portfolio?.summary;
  const totals = [
    { label: '持仓成本', value: yuan(summary?.cost_value) },
    { label: '收益率', value: signedRate(summary?.unrealized_rate), tone: signTone(summary?.unrealized_rate) },
    { label: '冻结', value: units(summary?.frozen_quantity) },
  ];
  return html`
    <section class="card portfolio-performance">
      <header class="list-row">
        <div>
          <small>持仓浮动盈亏</small>
          <strong class="${changeTone(summary?.unrealized_pnl)}">${signedYuan(summary?.unrealized_pnl)}</strong>
        </div>
        ${statusChip(CONCENTRATION[summary?.concentration_level ?? ''] ?? BALANCED)}
      </header>
      ${figures(totals, 'boxed')}
      <small>最大单品占比 ${share(summary?.largest_concentration)} · 共 ${asNumber(summary?.position_count)} 项持仓</small>
    </section>`;
}

/**
 * concentration is a fraction: progressBar gets it times 100, while share takes it as it is, so
 * 0.25 is passed to the bar as 25. The sell button depends on enable_amount and not on
 * current_amount, so a fully frozen holding can be looked at but not sold from its card.
 */
function positionCard(position: Position): Markup {
  const code = position.stock_code;
  // The in test looks for the key, not its value, and also tells TypeScript which kind of position
  // it has. A position without the key shows zero profit, rate and share.
  const { unrealized_pnl, unrealized_rate, concentration } = 'concentration' in position ? position : UNVALUED;
  const profit = html`
    <div class="trailing">
      <b class="${changeTone(unrealized_pnl)}">${signedYuan(unrealized_pnl)}</b>
      <small class="${signTone(unrealized_rate)}">${signedRate(unrealized_rate)}</small>
    </div>`;
  return html`
    <article class="card record-card position-card">
      ${cardHeader(position.otc_name, code, profit)}
      ${figures([
        { label: '当前持仓', value: units(position.current_amount) },
        { label: '可用 / 冻结', value: `${asNumber(position.enable_amount)} / ${asNumber(position.frozen_amount)}` },
        { label: '持仓市值', value: yuan(position.market_value) },
      ])}
      <div class="split">${progressBar(concentration * 100)}<small>组合占比 ${share(concentration)}</small></div>
      <footer class="split">
        <small>成本 ${yuan(position.cost_price)} · 现价 ${yuan(position.last_price)}</small>
        <div class="actions">
          <button class="small-button" data-position-detail="${code}">持仓详情</button>
          <button class="small-button fall" data-open-trade="SELL" data-code="${code}"
            ${!position.enable_amount && 'disabled'}>卖出</button>
        </div>
      </footer>
    </article>`;
}

function orderCard(order: Order): Markup {
  // Only the exact value SELL is shown as a sale; anything else gets the buying label.
  const side = order.side === 'SELL' ? { label: '卖出', tone: 'fall' } : { label: '求购', tone: 'rise' };
  return html`
    <article class="card record-card order-card">
      ${cardHeader(order.otc_name || order.stock_code, order.entrust_no, statusChip(side))}
      <div class="split">
        <strong>${yuan(order.entrust_price)} × ${units(order.remaining_amount)}</strong>
        <span>已成交 ${units(order.business_amount)}</span>
      </div>
      <footer class="split">
        <small>${order.entrust_date} ${order.entrust_time}</small>
        ${cancelButton('data-cancel-order', order.entrust_no, '撤单')}
      </footer>
    </article>`;
}

function tradeCard(trade: Trade): Markup {
  // A missing business_name leaves the chip without text and gives it the falling tone.
  const side = { label: trade.business_name ?? '', tone: trade.business_name === BOUGHT ? 'rise' : 'fall' };
  // Without an execution_no the && passes on that falsy value instead of a button, leaving just
  // the receipt button in the footer.
  const batch =
    trade.execution_no &&
    html`<button class="small-button" data-execution-receipt="${trade.execution_no}">原子批次</button>`;
  return html`
    <article class="card record-card trade-card">
      ${cardHeader(trade.otc_name || trade.stock_code, trade.business_no, statusChip(side))}
      ${figures([
        { label: '成交价', value: yuan(trade.business_price) },
        { label: '数量', value: units(trade.business_amount) },
        { label: '成交金额', value: yuan(trade.business_balance) },
      ])}
      <footer class="split">
        <small>${compactDate(trade.init_date)} · ${compactTime(trade.business_time)}</small>
        <div class="actions">
          ${batch}
          <button class="small-button" data-trade-receipt="${trade.business_no}">成交凭证 ›</button>
        </div>
      </footer>
    </article>`;
}

export function positionMarkup(): MarkupValue {
  const cards = state.positions.map(positionCard);
  // The performance card comes first even with no holdings; only the list under it gives way to
  // the empty message.
  return [performance(), cards.length > 0 ? rowList(cards) : emptyState('仓', '暂无持仓', '成交后的拍品将在这里展示')];
}

export function orderMarkup(): MarkupValue {
  if (state.orders.length === 0) return emptyState('单', '暂无活动委托', '新的挂牌将在这里展示');
  return rowList(state.orders.map(orderCard));
}

/** A card shows nothing but its trade, and most polls bring no new one. */
const tradeCards = keepLatest((trades: readonly Trade[]) => rowList(trades.map(tradeCard)));

/**
 * Empty lists are answered here, so tradeCards only sees lists with at least one trade.
 */
export function tradeRecordsMarkup(): MarkupValue {
  if (state.trades.length === 0) return emptyState('成', '今日暂无成交', '买入或卖出成交后将在这里展示');
  return tradeCards(state.trades);
}
