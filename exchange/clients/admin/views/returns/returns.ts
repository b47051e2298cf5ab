/*
 * Draws the admin screen for customer returns: a table of trades that can still be returned, a
 * table of completed returns, and summary tiles above them. One render reads both lists from the
 * store, narrows them with a shared search box and account select, and draws tiles, counts and
 * tables from the result. A click on a row's button carries the trade number and account in data
 * attributes. The trade is then looked up again in the store, shown for confirmation, and posted
 * as a return of its whole quantity.
 */
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { sumOf } from '../../../shared/numbers.ts';
import { drawMetrics, rowButton, setPill, twoLines } from '../../../shared/pieces.ts';
import { newIdempotencyKey } from '../../../shared/requests.ts';
import { refillSelect } from '../../../shared/select.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime, money } from '../../frame/format.ts';
import { accountCell, accountFilterChoices, auditStatus, instrumentCell } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { StateRow, Store } from '../../frame/store.ts';
import { toastError } from '../../frame/toast.ts';

type Purchase = StateRow<'returnEligibility'>;

const PURCHASE_COLUMNS: Columns<Purchase> = {
  '成交号 / 时间': (row) => twoLines(row.business_no, dateTime(row.match_time)),
  账户: accountCell,
  拍品: instrumentCell,
  拍得价: (row) => money(row.match_price),
  退货价: (row) => money(row.buy_price),
  可退数量: (row) => twoLines(`${number(row.buy_amount)} 份`, `账户可用 ${number(row.available_amount)}`),
  退款总额: (row) => money(row.buy_fund),
  '服务费 / 实际到账': (row) => twoLines(money(row.fee), `到账 ${money(row.net_refund)}`),
  // The button carries the account as well as the trade number because adminReturn matches a store
  // row on both values.
  操作: (row) =>
    rowButton(
      '代客户退货',
      { 'data-admin-return': row.business_no, 'data-return-account': row.fund_account },
      'danger',
    ),
};

const HISTORY_COLUMNS: Columns<StateRow<'tradeReturns'>> = {
  '退货单 / 时间': (row) => twoLines(row.return_no, dateTime(row.created_at)),
  原成交号: (row) => row.business_no,
  账户: accountCell,
  拍品: instrumentCell,
  '价格 / 数量': (row) => twoLines(money(row.return_price), `${number(row.return_amount)} 份`),
  退款总额: (row) => money(row.return_balance),
  服务费: (row) => money(row.service_fee),
  实际到账: (row) => money(row.net_refund),
  // The `||` covers an empty string as well as a missing channel, and both are shown as
  // `customer`.
  发起渠道: (row) => row.returned_by || 'customer',
};

/**
 * The first tile follows the filters, because it counts and sums the filtered purchases. The
 * refund totals come from the audit record and do not move with the search. A missing or zero
 * `returnCount` falls back to the number of listed return rows.
 */
function renderSummary({ returnAudit: audit }: Store, purchases: readonly Purchase[], listedReturns: number): void {
  const returnable = `${number(sumOf(purchases, (row) => row.buy_amount))} 份当前可退`;
  const returned = `${number(audit?.returnedAmount)} 份已退回`;
  // Only the text of the status pair is needed for the tile note; the pill below spreads the whole
  // pair, text and tone.
  const [agreement] = auditStatus(audit, '资金与持仓账本一致');
  drawMetrics('return-metric-grid', [
    { label: '可退成交', value: number(purchases.length), note: returnable, icon: '退' },
    { label: '已退货', value: number(audit?.returnCount || listedReturns), note: returned, icon: '单' },
    { label: '退款总额', value: money(audit?.returnBalance), note: `服务费 ${money(audit?.serviceFee)}`, icon: '款' },
    { label: '实际退款', value: money(audit?.netRefund), note: agreement, icon: '账' },
  ]);
  setPill('return-audit-status', ...auditStatus(audit, '账务审计一致'));
}

function renderReturns({ store }: AdminContext): void {
  refillSelect('return-account', accountFilterChoices(store));
  // These fields exist on both row types, so one search box can serve both tables. The history
  // search adds the return number and the channel.
  const fieldsOf = (row: Purchase | StateRow<'tradeReturns'>) => [
    row.business_no,
    row.fund_account,
    row.user_name,
    row.stock_code,
    row.otc_name,
  ];
  // The key is the id of the select and the function picks the field to compare. It asks only for
  // `fund_account`, which lets both row types share it.
  const selects = { 'return-account': (row: { fund_account: string }) => row.fund_account };
  const purchases = filterRows<Purchase>(store.state.returnEligibility, {
    search: ['return-search', fieldsOf],
    selects,
  });
  const returns = filterRows(store.state.tradeReturns, {
    search: ['return-search', (row) => [row.return_no, ...fieldsOf(row), row.returned_by]],
    selects,
  });

  renderSummary(store, purchases, returns.length);
  setText('return-eligibility-count', `${purchases.length} 笔可退`);
  setText('return-history-count', `${returns.length} 笔记录`);
  drawTable('return-eligibility-table', {
    columns: PURCHASE_COLUMNS,
    rows: purchases,
    empty: '没有符合条件的可退货成交',
  });
  drawTable('return-history-table', { columns: HISTORY_COLUMNS, rows: returns, empty: '暂无已完成退货记录' });
}

/**
 * The amounts come straight from the eligibility row and are not recalculated here. The quantity
 * shown is `buy_amount`, the same field that adminReturn sends.
 */
function returnConfirmation(purchase: Purchase): ConfirmationRequest {
  return {
    kicker: 'CUSTOMER RETURN',
    title: '代客户完成整笔退货',
    summary: '请复核成交、持仓与退款金额。本操作会立即改变客户资产。',
    objects: [
      ['客户账户', `${purchase.fund_account} · ${purchase.user_name}`],
      ['拍品', `${purchase.otc_name} · ${purchase.stock_code}`],
      ['退货数量', `${number(purchase.buy_amount)} 份`],
      ['退款总额', money(purchase.buy_fund)],
      ['服务费', money(purchase.fee)],
      ['实际到账', money(purchase.net_refund)],
    ],
    impact: '确认后将立即扣减可用持仓并退款入账；交易流水、消息和集成事件会在同一事务中生成。',
    tone: 'danger',
    confirmLabel: '确认退货退款',
  };
}

/**
 * Looks the trade up at click time instead of trusting the drawn table, since the list in the
 * store may have changed after the button was rendered.
 */
function adminReturn(admin: AdminContext, buyId: string, fundAccount: string | undefined): void {
  const purchase = admin.store.state.returnEligibility.find(
    (row) => row.business_no === buyId && row.fund_account === fundAccount,
  );
  // Without a matching row there are no figures to confirm, so the function stops with a message
  // and sends nothing.
  if (!purchase) {
    toastError('该成交已不在可退货列表，请刷新后重试');
    return;
  }

  // The idempotency key is made inside the callback, so it belongs to the run of the command and
  // not to the preparation of the dialog.
  confirmedCommand(admin, returnConfirmation(purchase), async () => {
    const { return_no, net_refund } = await api(admin, 'POST /api/admin/returns', {
      body: { fundAccount, buyId, stockCode: purchase.stock_code, amount: purchase.buy_amount },
      idempotencyKey: newIdempotencyKey('admin-return'),
    });
    // The amount reported is the one in the backend's answer, not the figure that was shown for
    // confirmation.
    return `退货退款已完成：${return_no}，实际到账 ${money(net_refund)}`;
  });
}

export const returnsView: AdminView = {
  id: 'returns',
  render: renderReturns,
  bind(admin) {
    bindFilters(admin, ['return-search', 'return-account'], renderReturns);
    // The click handling is bound to the table by id, so rows redrawn by a later render need no
    // binding of their own. `data-return-account` is read through the DOM name `returnAccount`.
    delegateClicks('return-eligibility-table', {
      'data-admin-return': (buyId, control) => adminReturn(admin, buyId, control.dataset.returnAccount),
    });
  },
};
