/** Both lists carry their amounts in fen. */
import { html, type Markup } from '#runtime/markup.ts';
import { sumOf } from '../../../shared/numbers.ts';
import type { EligibleReturn, PastReturn } from '../../answers.ts';
import { type Choice, cardsOr, emptyState, figures, mark, tabs } from '../../kit/blocks.ts';
import { units, yuanMinor } from '../../kit/format.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { state } from '../../state.ts';

/**
 * HISTORY is also set by the sheet code after a completed return, so the code must be the same
 * there.
 */
const TABS: Choice[] = [
  ['ELIGIBLE', '可退成交'],
  ['HISTORY', '退货记录'],
];

/**
 * Built once when the module loads, which works because it reads nothing from state. Text that
 * depends on the account or the data would need a function instead.
 */
const RULES_CARD = html`
  <button class="card list-row" data-return-rules>
    ${mark('保')}
    <div><strong>退货条件与退款规则</strong><small>原买方 · 整笔退回 · 可用持仓覆盖 · 即时到账</small></div>
    <span class="link">查看 ›</span>
  </button>`;

/**
 * Both counts are shown whichever tab is open, so finishing a return can be seen in the overview
 * as well as in the list.
 */
function overview(): Markup {
  const { eligibleReturns, returnHistory } = state;
  // The refunds are added up in fen and formatted once at the end, so whole numbers are summed and
  // no rounding builds up: 9850 and 4925 fen make 14775, which is 147.75 yuan.
  const items = [
    { label: '可退成交', value: eligibleReturns.length, note: '笔' },
    { label: '预计可到账', value: yuanMinor(sumOf(eligibleReturns, (trade) => trade.net_refund)), note: '扣除服务费' },
    { label: '已完成', value: returnHistory.length, note: '笔' },
  ];
  return figures(items, 'hero overview');
}

/**
 * Total, fee and net refund are printed as received; the card does no arithmetic of its own. The
 * button carries buy_id, which confirmTradeReturn looks up in the same list that this card was
 * drawn from.
 */
function returnableCard(trade: EligibleReturn): Markup {
  const items = [
    { label: '成交价', value: yuanMinor(trade.buy_price) },
    { label: '成交数量', value: units(trade.buy_amount) },
    { label: '退款总额', value: yuanMinor(trade.buy_fund) },
  ];
  return html`
    <article class="card return-card">
      <header class="list-row">
        <div>
          <small class="kicker">可申请退货</small>
          <h3>${trade.stock_name}</h3>
          <small>${trade.stock_code} · ${trade.buy_time}</small>
        </div>
        <button class="small-button danger" data-return-trade="${trade.buy_id}">申请退货</button>
      </header>
      ${figures(items, 'boxed')}
      <footer class="split">
        <small>服务费 ${yuanMinor(trade.fee)}</small><strong>预计到账 ${yuanMinor(trade.net_refund)}</strong>
      </footer>
      <small>${trade.buy_id}</small>
    </article>`;
}

/**
 * These amounts are in fen, like those of the eligible trades. The button carries the return
 * number and not the trade number, because the receipt is requested by it; the original trade is
 * only printed at the bottom.
 */
function completedCard(past: PastReturn): Markup {
  const items = [
    { label: '退货数量', value: units(past.buy_amount) },
    { label: '退款总额', value: yuanMinor(past.buy_fund) },
    { label: '服务费', value: yuanMinor(past.fee) },
  ];
  return html`
    <article class="card return-card completed">
      <header class="list-row">
        <div><small class="kicker">退款已完成</small><h3>${past.stock_name}</h3><small>${past.match_time}</small></div>
        ${mark('✓', 'done')}
      </header>
      ${figures(items, 'boxed')}
      <footer class="split">
        <small>${past.return_no}</small><strong class="rise">到账 ${yuanMinor(past.net_refund)}</strong>
      </footer>
      <button class="list-row" data-return-receipt="${past.return_no}">
        <div><strong>查看退款凭证</strong></div><small>账本可验证</small><span class="muted">›</span>
      </button>
      <small>原成交 ${past.buy_id}</small>
    </article>`;
}

/**
 * The list is shown as loaded. Whether a trade may be returned is not decided here, so each entry
 * gets a return button.
 */
function renderEligibleReturns(): Markup {
  const empty = emptyState('退', '暂无可退成交', '符合整笔退货条件的买入成交将在这里展示');
  return cardsOr(state.eligibleReturns.map(returnableCard), empty);
}

/**
 * Past returns keep the order of the list in state. This is the view a user lands on after a
 * completed return.
 */
function renderReturnHistory(): Markup {
  const empty = emptyState('退', '暂无退货记录', '退货完成后的退款和手续费将在这里展示');
  return cardsOr(state.returnHistory.map(completedCard), empty);
}

/**
 * Any tab value other than HISTORY shows the eligible trades. Only the list of the chosen tab is
 * drawn, but the overview reads both, so both must be in state before rendering.
 */
export function renderReturns(): Markup {
  return servicePage(
    '退货退款',
    html`
      ${overview()}
      ${RULES_CARD}
      ${tabs('data-return-tab', TABS, state.returnTab)}
      ${state.returnTab === 'HISTORY' ? renderReturnHistory() : renderEligibleReturns()}
      ${riskTip('当前联调规则只支持整笔退货。申请成功后会立即扣减可用持仓，并按原成交金额扣除服务费后退款。')}`,
  );
}
