/*
 * Shows the trades page: the batch audit on top and the list of single trades below it. The trades
 * come from the store's state and are filtered on the client, while the audit makes its own
 * requests. Buttons in the audit table lead either to the evidence dialog or down to the trades of
 * that batch, and other views can jump straight to a batch through the opener.
 */
import { setControlValue, setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime, money } from '../../frame/format.ts';
import { scrollToCard, switchView } from '../../frame/navigation.ts';
import { bindFilters } from '../../frame/render.ts';
import type { StateRow } from '../../frame/store.ts';
import { bindBatchDialog, openExecutionBatchDetail } from './batch-dialog.ts';
import { bindExecutionAudit, loadExecutionBatchAudit, renderExecutionBatchAudit } from './execution-audit.ts';

const COLUMNS: Columns<StateRow<'trades'>> = {
  '成交号 / 时间': (trade) => twoLines(trade.business_no, dateTime(trade.created_at)),
  拍品: (trade) => trade.stock_code,
  买方: (trade) => trade.buyer_account,
  卖方: (trade) => trade.seller_account,
  成交价: (trade) => money(trade.business_price),
  数量: (trade) => number(trade.business_amount),
  成交额: (trade) => money(trade.business_balance),
  // The fees of both sides together, not what one party paid.
  手续费: (trade) => money(trade.buyer_fee + trade.seller_fee),
};

function renderTrades(admin: AdminContext): void {
  renderExecutionBatchAudit(admin);
  // toReversed returns a copy, so the order in the store stays as it is; the last trade stored
  // comes first in the table.
  const rows = filterRows(admin.store.state.trades.toReversed(), {
    search: [
      'trade-search',
      (trade) => [trade.business_no, trade.execution_no, trade.stock_code, trade.buyer_account, trade.seller_account],
    ],
  });
  setText('trade-count', `${rows.length} 笔成交`);
  drawTable('trade-table', { columns: COLUMNS, rows, empty: '暂无成交记录' });
}

/**
 * Filters through the search field itself: the execution number is among the searched values, so
 * the batch's trades remain. The number stays visible there and can be deleted to see the rest.
 */
function showFillsOf(admin: AdminContext, executionNo: string): void {
  setControlValue('trade-search', executionNo);
  renderTrades(admin);
  scrollToCard('trade-table');
}

/**
 * The view is switched first and the audit loaded behind it, so closing the dialog leaves the user
 * on a filled page. The load is quiet because the dialog is what was asked for.
 */
async function jumpToBatch(admin: AdminContext, executionNo: string): Promise<void> {
  switchView(admin, 'trades');
  await loadExecutionBatchAudit(admin, { quiet: true });
  await openExecutionBatchDetail(admin, executionNo);
}

/**
 * The audit's query is the last one answered, or undefined before any was.
 */
export const tradesView: AdminView = {
  id: 'trades',
  render: renderTrades,
  loadQueries: { executionBatchAudit: ({ store }) => store.executionAuditQuery },
  openers: { executionBatch: jumpToBatch },
  bind(admin) {
    bindFilters(admin, ['trade-search'], renderTrades);
    bindExecutionAudit(admin);
    bindBatchDialog(admin);
    delegateClicks('execution-audit-table', {
      'data-execution-detail': (executionNo) => openExecutionBatchDetail(admin, executionNo),
      'data-execution-drill': (executionNo) => showFillsOf(admin, executionNo),
    });
  },
};
