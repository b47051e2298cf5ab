/*
 * Draws the statements page: the running snapshot of the current day on top, then one card for
 * each statement in the state. Both kinds of card are whole buttons that carry a data attribute,
 * with the statement number on those of closed days. The page only reads the state and sends no
 * request.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber } from '../../../shared/numbers.ts';
import type { Statement } from '../../answers.ts';
import { cardsOr, emptyState, figures, sectionHeading, statusChip } from '../../kit/blocks.ts';
import { compactDate } from '../../kit/dates.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { state } from '../../state.ts';

const RISK_TIP =
  '当日动态快照仅供盘中核对；正式日结单来自收市时固化的数据与 SHA-256 内容哈希，不代表外部银行、登记托管或税务机构凭证。';

/**
 * The parts inside the preview may be missing, hence the optional chaining, but
 * `state.statementPreview` itself must be an object or the destructuring throws.
 */
function snapshotCard(): Markup {
  const { business_date, fund_account, account, totals, trading } = state.statementPreview;
  // Buys and sells are made numbers before the sum, so counts that arrive as text still add up: 3
  // and 2 give 5 笔, not 32.
  const items = [
    { label: '账户资金', value: yuan(account?.total_cash) },
    { label: '持仓市值', value: yuan(totals?.position_market_value) },
    { label: '当日成交', value: `${asNumber(trading?.buy_trade_count) + asNumber(trading?.sell_trade_count)} 笔` },
  ];
  return html`
    <button class="hero statement-snapshot" data-statement-preview>
      <header class="list-row">
        <div><small>当日动态快照</small><strong>${compactDate(business_date)}</strong></div>
        <span class="market-pill">未收市</span>
      </header>
      <div class="stack">
        <small>当前总资产</small>
        <strong class="headline">${yuan(totals?.total_asset)}</strong>
        <small>资金账号 ${fund_account || state.account}</small>
      </div>
      ${figures(items)}
      <footer class="card-footer"><small>数据随交易实时变化，不是正式凭证</small><span>查看快照 ›</span></footer>
    </button>`;
}

/**
 * Unlike the snapshot, a listed statement is expected to have `totals` and `trading`; without them
 * the card throws. The chip shows the `hash_valid` that came with the list, and a missing value
 * reads as a failed check.
 */
function statementCard({ statement_no, business_date, hash_valid, totals, trading }: Statement): Markup {
  return html`
    <button class="card statement-card" data-statement-receipt="${statement_no}">
      <header class="list-row">
        <div><strong>${compactDate(business_date)}</strong><small>客户日结单</small></div>
        ${statusChip(hash_valid ? { label: '✓ 已验签', tone: 'verified' } : { label: '! 校验异常', tone: 'invalid' })}
      </header>
      ${figures([{ label: '期末总资产', value: yuan(totals.total_asset) }], 'boxed')}
      <footer class="split">
        <small>买入 ${asNumber(trading.buy_trade_count)} 笔 · 卖出 ${asNumber(trading.sell_trade_count)} 笔</small>
        <span class="link">查看凭证 ›</span>
      </footer>
      <small>${statement_no}</small>
    </button>`;
}

export function renderStatements(): Markup {
  // Cards keep the order of the state's list, and their number is the count in the heading.
  const cards = state.statements.map(statementCard);
  return servicePage(
    '对账中心',
    html`
      ${snapshotCard()}
      ${sectionHeading('正式客户日结单', '收市固化后不可静默修改，可重新验签', html`<b>${cards.length} 份</b>`)}
      ${cardsOr(cards, emptyState('结', '暂无正式日结单', '管理端完成正式收市后，本账户日结单将在这里生成'))}
      ${riskTip(RISK_TIP)}`,
  );
}
