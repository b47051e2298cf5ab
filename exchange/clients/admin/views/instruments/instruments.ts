/*
 * Draws a searchable, read-only table of instruments with their prices, volumes, fees and limits.
 * Search covers the code and the name, and every keystroke or other filter change leads back to
 * the same render function.
 */
import { setText } from '../../../shared/elements.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { pill } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { money } from '../../frame/format.ts';
import { instrumentCell } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { StateRow } from '../../frame/store.ts';

const PPM_PER_PERCENT = 10_000;

const COLUMNS: Columns<StateRow<'instruments'>> = {
  拍品: instrumentCell,
  最新价: (row) => money(row.last_price),
  '开盘 / 昨收': (row) => `${money(row.open_price)} / ${money(row.last_close_price)}`,
  成交量: (row) => number(row.total_amount),
  成交额: (row) => money(row.total_balance),
  // Parts per million become a percentage: 300 / 10,000 gives 0.03%. The minimum fee is an amount,
  // hence money.
  手续费: (row) => `${(row.commission_rate_ppm / PPM_PER_PERCENT).toFixed(2)}% / 最低 ${money(row.min_fee)}`,
  // otc_percent is a fraction despite its name, so 0.1 is shown as ±10.00%. Number() is applied
  // first because the value may arrive as text.
  风控限制: (row) => `±${(Number(row.otc_percent) * 100).toFixed(2)}% / 单笔 ≤ ${number(row.max_order_amount)}`,
  状态: (row) => (row.enabled ? pill('正常', 'success') : pill('停牌', 'done')),
};

function renderInstruments({ store }: AdminContext): void {
  const rows = filterRows(store.state.instruments, {
    search: ['instrument-search', (row) => [row.stock_code, row.otc_name]],
  });
  setText('instrument-count', `${rows.length} 个拍品`);
  drawTable('instrument-table', { columns: COLUMNS, rows, empty: '没有匹配的拍品' });
}

export const instrumentsView: AdminView = {
  id: 'instruments',
  render: renderInstruments,
  bind: (admin) => bindFilters(admin, ['instrument-search'], renderInstruments),
};
