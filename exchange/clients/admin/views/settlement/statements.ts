/** The customers' statements of the shown batch: their table, and the card of the selected one. */

import { html, type Markup } from '#runtime/markup.ts';
import { asText } from '#runtime/text.ts';
import type {
  StatementPayload,
  StatementPosition,
} from '../../../../backend/back-office/settlement/statement-payload.ts';
import { draw, setText } from '../../../shared/elements.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { asNumber, type Figure } from '../../../shared/numbers.ts';
import { chartEmpty, facts, pill, rowButton, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable, tableMarkup } from '../../../shared/table.ts';
import type { Answer } from '../../frame/api.ts';
import { money } from '../../frame/format.ts';
import { instrumentCell } from '../../frame/records.ts';
import type { Store } from '../../frame/store.ts';

/**
 * The row type is derived from the route's answer, so a change of that answer surfaces here as a
 * type error.
 */
type Statement = Answer<'GET /api/admin/settlement-center'>['statements'][number];
type Figures = Partial<StatementPayload['account'] & StatementPayload['trading'] & StatementPayload['totals']>;

/** A statement with its figures side by side. Tampering may have removed or replaced any of them, and it must still be shown. */
type Sheet = ReturnType<typeof sheetOf>;

/**
 * Flattens a statement into one object, so that the columns and the card read figures by name
 * without knowing which part of the payload held them.
 */
function sheetOf({ statement_no, fund_account, payload, payload_hash, hash_valid }: Statement) {
  // Spreading undefined adds nothing, so a missing payload or section leaves its figures absent
  // instead of failing. Should sections share a name, the later one wins.
  const figures: Figures = { ...payload?.account, ...payload?.trading, ...payload?.totals };
  // A value that is not an array becomes an empty list, and null entries are dropped, because the
  // position columns read fields from each entry.
  const positions = Array.isArray(payload?.positions) ? payload.positions.filter(Boolean) : [];
  // The figures are spread first so that the named fields after them take precedence: a payload
  // value called `statement_no` or `hash_valid` cannot replace the row's own.
  return {
    ...figures,
    user_name: asText(figures.user_name),
    statement_no,
    fund_account,
    positions,
    payload_hash,
    hash_valid,
    // Only a stored statement has a hash to check.
    isPreview: hash_valid === null,
  };
}

/**
 * Buying and selling share this layout: number of trades and money on the first line, quantity on
 * the second.
 */
const sideCell = (count: Figure, balance: Figure, amount: Figure) =>
  twoLines(`${number(count)} 笔 / ${money(balance)}`, `${number(amount)} 份`);

/**
 * The three labels come in the order pending, valid, invalid. The trial is tested first because
 * its `hash_valid` is null, which would otherwise count as invalid.
 */
function integrityPill({ isPreview, hash_valid }: Sheet, [pending, valid, invalid]: readonly string[]): Markup {
  if (isPreview) return pill(pending, 'pending');
  return hash_valid ? pill(valid, 'success') : pill(invalid, 'denied');
}

const COLUMNS: Columns<Sheet> = {
  '客户 / 日结单': (row) => twoLines(row.fund_account, row.user_name || row.statement_no),
  资金: (row) => twoLines(money(row.total_cash), `可用 ${money(row.cash_available)} · 冻结 ${money(row.cash_frozen)}`),
  持仓: (row) =>
    twoLines(
      `${number(row.position_amount)} 份`,
      `${number(row.position_count)} 个品种 · ${money(row.position_market_value)}`,
    ),
  当日买入: (row) => sideCell(row.buy_trade_count, row.buy_balance, row.buy_amount),
  当日卖出: (row) => sideCell(row.sell_trade_count, row.sell_balance, row.sell_amount),
  // Both fees are converted before the addition, because `+` would join texts: "1" and "2" would
  // give "12" instead of 3.
  手续费: (row) => money(asNumber(row.buyer_fee) + asNumber(row.seller_fee)),
  总资产: (row) => html`<strong>${money(row.total_asset)}</strong>`,
  完整性: (row) => integrityPill(row, ['待收市固化', '哈希有效', '内容异常']),
  // The second entry is false for a trial, which has no stored hash, so no verify button is
  // offered there.
  操作: (row) => [
    rowButton('查看', { 'data-statement-detail': row.statement_no }),
    !row.isPreview && rowButton('复验', { 'data-verify-statement': row.statement_no }),
  ],
};

const POSITION_COLUMNS: Columns<StatementPosition> = {
  拍品: instrumentCell,
  '当前 / 可用 / 冻结': (row) => [row.current_amount, row.enable_amount, row.frozen_amount].map(number).join(' / '),
  成本价: (row) => money(row.cost_price),
  结算价: (row) => money(row.settlement_price),
  持仓市值: (row) => money(row.market_value),
};

/**
 * The heading falls back to the account number when the name is empty. The pill follows the same
 * rule as in the table, with labels worded for the card.
 */
function detailCard(sheet: Sheet): Markup {
  const figures = facts([
    ['可用 / 冻结资金', `${money(sheet.cash_available)} / ${money(sheet.cash_frozen)}`],
    ['买入成交', `${number(sheet.buy_trade_count)} 笔 · ${money(sheet.buy_balance)}`],
    ['卖出成交', `${number(sheet.sell_trade_count)} 笔 · ${money(sheet.sell_balance)}`],
    ['账户总资产', money(sheet.total_asset)],
  ]);
  return html`
    <header class="section-head">
      <div>
        <span class="kicker">CUSTOMER STATEMENT</span>
        <h3>${sheet.user_name || sheet.fund_account} · ${sheet.fund_account}</h3>
      </div>
      ${integrityPill(sheet, ['动态试算', '内容哈希有效', '内容已被篡改'])}
    </header>
    <div class="facts">${figures}</div>
    <div class="statement-hash">
      <small>${sheet.isPreview ? '试算摘要' : 'SHA-256 内容哈希'}</small>
      <code>${sheet.payload_hash || '—'}</code>
    </div>
    ${tableMarkup({ columns: POSITION_COLUMNS, rows: sheet.positions, empty: '该账户当前没有拍品持仓' })}`;
}

/**
 * Rebuilds the sheets from the loaded centre on each call, then draws the table from the filtered
 * ones and the card from the full list. Without a loaded centre the list is empty and the
 * placeholders appear.
 */
export function renderStatements(store: Store): void {
  const sheets = store.settlementCenter?.statements.map(sheetOf) ?? [];
  const shown = filterRows(sheets, {
    search: ['settlement-statement-search', (row) => [row.fund_account, row.user_name, row.statement_no]],
  });
  const { selectedStatementNo } = store;
  const isSelected = (sheet: Sheet) => sheet.statement_no === selectedStatementNo;

  setText('settlement-statement-count', `${shown.length} / ${sheets.length} 户日结单`);
  drawTable('settlement-statement-table', {
    columns: COLUMNS,
    rows: shown,
    rowAttributes: (row) => isSelected(row) && html`class="selected-row"`,
    empty: '没有匹配的客户日结单',
  });

  // The selection is looked up among all sheets, not just the filtered ones, so typing in the
  // search box does not swap the open card. An unknown or cleared selection falls back to the
  // first sheet.
  const selected = sheets.find(isSelected) ?? sheets[0];
  // The statement that the card shows is written back to the store, so the next render starts from
  // it; with no sheets the selection becomes undefined.
  store.selectedStatementNo = selected?.statement_no;
  draw('settlement-statement-detail', selected ? detailCard(selected) : chartEmpty('当前批次暂无客户日结单'));
}
