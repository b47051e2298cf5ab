/*
 * Lists the stored positions with holder, instrument name, latest price and market value. A
 * position holds only codes and amounts for these, so names and prices are joined in from lookups
 * built afresh on each render. The same naming function serves the search and the table, so a row
 * can be found by the name it shows.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { pill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { money } from '../../frame/format.ts';
import { instrumentMap, instrumentNames } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { StateRow, Store } from '../../frame/store.ts';

type Position = StateRow<'positions'>;

function movementCell({ today_buy_amount, today_sell_amount }: Position): Markup {
  return html`${pill(`+${number(today_buy_amount)}`, 'buy')} ${pill(`-${number(today_sell_amount)}`, 'sell')}`;
}

function columnsOf(store: Store, nameOf: (stockCode: string) => string): Columns<Position> {
  // Built once for the whole table, so that a row finds its holder by key instead of scanning the
  // accounts.
  const holders = new Map(store.state.accounts.map((account) => [account.fund_account, account.user_name]));
  const instruments = instrumentMap(store);
  // An instrument missing from the map counts as price 0, so both its latest price and its market
  // value show as zero.
  const lastPrice = (row: Position) => instruments.get(row.stock_code)?.last_price ?? 0;
  return {
    账户: (row) => twoLines(row.fund_account, holders.get(row.fund_account)),
    拍品: (row) => twoLines(nameOf(row.stock_code), row.stock_code),
    当前持仓: (row) => number(row.current_amount),
    可用: (row) => number(row.enable_amount),
    冻结: (row) => number(row.frozen_amount),
    成本价: (row) => money(row.cost_price),
    最新价: (row) => money(lastPrice(row)),
    // Three units at a price of 8800 give 26400, in the same unit as the price.
    市值: (row) => money(row.current_amount * lastPrice(row)),
    当日变动: movementCell,
  };
}

function renderPositions({ store }: AdminContext): void {
  const nameOf = instrumentNames(store);
  const rows = filterRows(store.state.positions, {
    search: ['position-search', (row) => [row.fund_account, row.stock_code, nameOf(row.stock_code)]],
  });
  setText('position-count', `${rows.length} 条持仓`);
  drawTable('position-table', { columns: columnsOf(store, nameOf), rows, empty: '没有匹配的持仓' });
}

export const positionsView: AdminView = {
  id: 'positions',
  render: renderPositions,
  bind: (admin) => bindFilters(admin, ['position-search'], renderPositions),
};
