/*
 * Draws the three tables of the risk report: accounts, products and rejected events. Each exported
 * function takes its list from the report, filters it by a search box and a level select, writes
 * how many rows remain out of the total, and draws the table. The column records above them turn a
 * row into cells and share the helpers for concentration and level. Nothing is stored here, so
 * calling a function again with the same report simply applies the current filters.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { filterRows } from '../../../shared/filters.ts';
import { fixedPercent, number } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { bar, longText, pill, rowButton, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { dateTime, money } from '../../frame/format.ts';
import { accountCell, instrumentCell, tradingStatusPill } from '../../frame/records.ts';
import { levelPill, type RiskReport } from './report.ts';

const OPERATIONS = {
  ENTRUST_CREATE: '创建委托',
  DELIST_EXECUTE: '主动摘牌',
  CONTINUOUS_DELIST: '连续摘牌',
  ENTRUST_CANCEL: '撤销委托',
  PICKUP_APPLY: '提货申请',
  GOODS_RETURN: '成交退货',
};

/**
 * Basis points become percent before display: 1234 gives 12.34, and the same figure feeds both the
 * text and the bar.
 */
function concentration(basisPoints: number): Markup {
  const share = basisPoints / 100;
  return html`<strong>${fixedPercent(share, 2)}</strong>${bar(share)}`;
}

/**
 * The cell is made of two pieces, the status pill and the reason; an empty reason is shown as a
 * dash.
 */
function tradingStatus({ trading_status, status_reason }: RiskReport['accounts'][number]): MarkupValue {
  return [tradingStatusPill(trading_status), html`<small>${status_reason || '—'}</small>`];
}

const ACCOUNT_COLUMNS: Columns<RiskReport['accounts'][number]> = {
  账户: accountCell,
  交易状态: tradingStatus,
  '总资金 / 持仓市值': (row) => twoLines(money(row.total_cash), `持仓 ${money(row.position_market_value)}`),
  总资产: (row) => money(row.total_asset),
  资产集中度: (row) => concentration(row.asset_concentration_bps),
  冻结资金: (row) => twoLines(money(row.cash_frozen), `应冻结 ${money(row.required_cash_reserve)}`),
  活动委托: (row) => `${number(row.active_buy_order_count)} 买 / ${number(row.active_sell_order_count)} 卖`,
  拒绝事件: (row) => number(row.risk_event_count),
  风险等级: (row) => levelPill(row.risk_level),
  // The risk view listens for `data-risk-account` on this table, so the attribute name must stay
  // the same on both sides.
  操作: (row) => rowButton('账户详情', { 'data-risk-account': row.fund_account }),
};

/**
 * Two units of percentage meet in this table. `otc_percent` is a fraction and is multiplied, so
 * 0.05 becomes 5, whereas the concentration is in basis points and is divided, so 500 becomes 5.
 */
const PRODUCT_COLUMNS: Columns<RiskReport['products'][number]> = {
  拍品: instrumentCell,
  状态: (row) => (row.enabled ? pill('交易中', 'success') : pill('已停牌', 'denied')),
  '持有人 / 数量': (row) =>
    twoLines(
      `${number(row.holder_count)} 户 / ${number(row.position_amount)} 份`,
      `冻结 ${number(row.frozen_amount)} 份`,
    ),
  市场价值: (row) => money(row.market_value),
  市场集中度: (row) => concentration(row.market_concentration_bps),
  '价格带 / 单笔上限': (row) =>
    twoLines(`±${fixedPercent(row.otc_percent * 100, 2)}`, `单笔 ≤ ${number(row.max_order_amount)}`),
  '买 / 卖委托': (row) => `${number(row.buy_order_count)} / ${number(row.sell_order_count)}`,
  拒绝事件: (row) => number(row.risk_event_count),
  风险等级: (row) => levelPill(row.risk_level),
  操作: (row) => rowButton('拍品详情', { 'data-risk-product': row.stock_code }),
};

/**
 * An event may lack an account, a product or a reference number, and each gap is shown as a dash
 * instead of an empty cell.
 */
const EVENT_COLUMNS: Columns<RiskReport['events'][number]> = {
  '时间 / 序号': (row) => twoLines(dateTime(row.created_at), `#${row.id}`),
  风险等级: (row) => levelPill(row.level),
  业务: (row) => labelOf(OPERATIONS, row.operation),
  账户: (row) => row.fund_account || '—',
  '拍品 / 关联单': (row) => twoLines(row.stock_code || '—', row.reference_no || '—'),
  拒绝码: (row) => pill(row.error_code, 'rejected'),
  拒绝原因: (row) => longText(row.error_message),
};

/**
 * Puts the filtered count before the full count, so 3 rows left of 20 read as `3 / 20`.
 */
const shownOfAll = (shown: readonly unknown[], all: readonly unknown[]) =>
  `${number(shown.length)} / ${number(all.length)}`;

/**
 * The rows are filtered once and used for both the count and the table, so the two agree.
 */
export function renderAccountExposure({ accounts }: RiskReport): void {
  const rows = filterRows(accounts, {
    search: ['risk-account-search', (row) => [row.fund_account, row.user_name]],
    selects: { 'risk-account-level': (row) => row.risk_level },
  });
  setText('risk-account-count', `${shownOfAll(rows, accounts)} 户`);
  drawTable('risk-account-table', { columns: ACCOUNT_COLUMNS, rows, empty: '没有匹配的风险账户' });
}

/**
 * The select compares `risk_level`, the same field that the level pill of the row shows.
 */
export function renderProductExposure({ products }: RiskReport): void {
  const rows = filterRows(products, {
    search: ['risk-product-search', (row) => [row.stock_code, row.otc_name]],
    selects: { 'risk-product-level': (row) => row.risk_level },
  });
  setText('risk-product-count', `${shownOfAll(rows, products)} 个拍品`);
  drawTable('risk-product-table', { columns: PRODUCT_COLUMNS, rows, empty: '没有匹配的风险拍品' });
}

/**
 * The level of an event is in `level`, not `risk_level` as in the other two lists. The search
 * covers the raw operation code, such as `ENTRUST_CANCEL`, and not the translated label that the
 * table displays.
 */
export function renderRiskEvents({ events }: RiskReport): void {
  const rows = filterRows(events, {
    search: [
      'risk-event-search',
      (row) => [row.fund_account, row.stock_code, row.reference_no, row.error_code, row.error_message, row.operation],
    ],
    selects: { 'risk-event-level': (row) => row.level },
  });
  setText('risk-dashboard-event-count', `${shownOfAll(rows, events)} 条事件`);
  drawTable('risk-dashboard-event-table', {
    columns: EVENT_COLUMNS,
    rows,
    empty: '当前日期范围没有匹配的风险拒绝事件',
  });
}
