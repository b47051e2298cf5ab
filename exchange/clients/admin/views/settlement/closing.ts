/** The end of a business day, as the system panel shows it: reconciling, asking to close, and what both have left. */

import { setText, whileDisabled } from '../../../shared/elements.ts';
import { delegateClicks, onClick } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { pill, rowButton, shortHash, twoLines } from '../../../shared/pieces.ts';
import { newIdempotencyKey } from '../../../shared/requests.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import { runCommand } from '../../frame/commands.ts';
import { type ConfirmationRequest, requestOperationConfirmation } from '../../frame/confirmation.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime, money } from '../../frame/format.ts';
import { switchView } from '../../frame/navigation.ts';
import { isActive } from '../../frame/records.ts';
import type { Store } from '../../frame/store.ts';
import { toastError } from '../../frame/toast.ts';
import { downloadSettlementStatements, selectSettlement } from './settlement.ts';

/**
 * A status other than `PASSED` is shown as failed, so a new status value would also appear as a
 * failure until it gets its own case.
 */
const RECONCILIATION_COLUMNS: Columns<Store['reconciliations'][number]> = {
  '业务日期 / 时间': (row) => twoLines(row.business_date, dateTime(row.created_at)),
  结果: (row) => (row.status === 'PASSED' ? pill('通过', 'success') : pill('失败', 'rejected')),
  流水: (row) => `${number(row.ledger_entry_count)} 条`,
  '账户 / 持仓': (row) => `${number(row.account_count)} / ${number(row.position_count)}`,
  现金总额: (row) => money(row.total_cash),
  持仓市值: (row) => money(row.total_market_value),
  流水头哈希: (row) => shortHash(row.ledger_head_hash, 16),
};

/**
 * As with reconciliations, one status counts as success, here `CLOSED`, and the rest are shown as
 * failed. The fee figure adds the buyers' and sellers' fees of the batch.
 */
const BATCH_COLUMNS: Columns<Store['settlements'][number]> = {
  '业务日期 / 批次': (row) => twoLines(row.business_date, row.settlement_no),
  状态: (row) => (row.status === 'CLOSED' ? pill('已收市', 'success') : pill('失败', 'rejected')),
  撤销委托: (row) => `${number(row.cancelled_entrust_count)} 笔`,
  释放资金: (row) => money(row.released_cash),
  释放持仓: (row) => `${number(row.released_position)} 份`,
  '成交 / 费用': (row) =>
    twoLines(
      `${number(row.trade_count)} 笔 / ${money(row.trade_balance)}`,
      `费用 ${money(row.buyer_fees + row.seller_fees)}`,
    ),
  '申请 / 复核': (row) => twoLines(`${row.requested_by} → ${row.reviewed_by}`, dateTime(row.created_at)),
  流水头哈希: (row) => shortHash(row.ledger_head_hash, 16),
  // Both buttons carry the settlement number, which is all that the handlers in `bind` need to
  // open the batch or export its statements.
  客户日结单: (row) => [
    rowButton('查看', { 'data-view-settlement': row.settlement_no }),
    rowButton(`导出 ${number(row.statement_count)} 户 CSV`, { 'data-export-statements': row.settlement_no }),
  ],
};

/**
 * Both tables are drawn in full from the store's lists, without filters, so the counts are simply
 * the lengths of those lists.
 */
function renderClosing({ store: { reconciliations, settlements } }: AdminContext): void {
  setText('reconciliation-count', `${reconciliations.length} 条快照`);
  drawTable('reconciliation-table', {
    columns: RECONCILIATION_COLUMNS,
    rows: reconciliations,
    empty: '尚未执行日终对账',
  });
  setText('settlement-count', `${settlements.length} 个收市批次`);
  drawTable('settlement-table', { columns: BATCH_COLUMNS, rows: settlements, empty: '尚未执行正式收市' });
}

/**
 * The button stays disabled around the whole command, which keeps a second click from starting
 * another run with a new idempotency key.
 */
function runReconciliation(admin: AdminContext): Promise<boolean> {
  return whileDisabled('reconcile-button', () =>
    runCommand(admin, async () => {
      const idempotencyKey = newIdempotencyKey('reconciliation');
      const { status } = await api(admin, 'POST /api/admin/reconcile', { body: {}, idempotencyKey });
      // A reconciliation that finds differences is still a request that succeeded, so it is
      // reported through `ok` and not as an exception.
      const ok = status === 'PASSED';
      return { ok, text: ok ? '日终对账通过' : '日终对账发现异常' };
    }),
  );
}

/**
 * The order count is only shown to the administrator. It is not part of the request, so it informs
 * the decision without limiting what the close will cancel.
 */
function closeConfirmation(businessDate: string, activeOrders: number): ConfirmationRequest {
  return {
    kicker: 'BUSINESS DAY CLOSE',
    title: `提交 ${businessDate} 收市申请`,
    summary: '收市属于高风险账务操作，本步骤只提交异人复核申请。',
    objects: [
      ['业务日期', businessDate],
      ['活动委托', `${activeOrders} 笔`],
      ['账务动作', '释放冻结并生成日结'],
      ['后续状态', '当日交易封锁'],
    ],
    impact: `复核执行后将撤销 ${activeOrders} 笔活动委托、释放冻结资产、生成客户日结单并封锁当日新交易。`,
    tone: 'danger',
    confirmLabel: '提交收市申请',
  };
}

/**
 * Checks the business day, asks for confirmation and only then posts. What it posts is a request
 * for closing: the answer is a request number, and the dialog says that a second person has to
 * review it.
 */
async function requestBusinessDayClose(admin: AdminContext): Promise<void> {
  const { health, state } = admin.store;
  const schedule = health?.trading_schedule;
  // This check comes before the dialog, so a day known to be closed is refused without asking for
  // confirmation.
  if (schedule?.businessDayClosed) return toastError(`业务日 ${schedule.date} 已经收市`);
  // The hyphens are removed, turning YYYY-MM-DD into YYYYMMDD, the form used in the dialog and the
  // request. Without a schedule the whole chain yields undefined, and the next line stops.
  const businessDate = schedule?.date.replaceAll('-', '');
  if (!businessDate) return toastError('无法取得当前业务日期');

  // The active orders are counted from the entrusts in the store at this moment, and the number
  // does not change while the dialog is open.
  const confirmation = closeConfirmation(businessDate, state.entrusts.filter(isActive).length);
  // A refused confirmation ends here, before the button is disabled or a key is made.
  if (!(await requestOperationConfirmation(admin, confirmation))) return;
  // The button is disabled for the request only, not for the time the dialog is open.
  await whileDisabled('close-day-button', () =>
    runCommand(admin, async () => {
      const { request_no } = await api(admin, 'POST /api/admin/settlements/close', {
        body: { businessDate },
        idempotencyKey: newIdempotencyKey('business-day-close'),
      });
      return `收市申请已提交：${request_no}`;
    }),
  );
}

export const closingView: AdminView = {
  id: 'system',
  render: renderClosing,
  bind(admin) {
    onClick('reconcile-button', () => runReconciliation(admin));
    onClick('close-day-button', () => requestBusinessDayClose(admin));
    delegateClicks('settlement-table', {
      'data-view-settlement': (settlementNo) => {
        // selectSettlement changes the selection and starts the read but does not change the view,
        // so the switch has to be made here.
        switchView(admin, 'settlement');
        selectSettlement(admin, settlementNo);
      },
      'data-export-statements': (settlementNo) => downloadSettlementStatements(admin, settlementNo),
    });
  },
};
