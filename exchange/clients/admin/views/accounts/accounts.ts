/*
 * Draws the searchable account table and opens the trading control form for one of its rows. A
 * render goes from the loaded state through the filter to the table, with the columns built anew
 * because one of them depends on the positions. A row's button carries just the account number,
 * and the click looks the record up again in the current store.
 */
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { longText, rowButton, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { openRecordForm } from '../../forms/form-dialog.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime, money } from '../../frame/format.ts';
import { totalCash, tradingStatusPill } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { State, StateRow } from '../../frame/store.ts';

/**
 * Counts the holdings of all accounts in one pass, so that a cell needs only a lookup. Position
 * rows are counted, not amounts: an account with rows of 500, 20 and 0 shows 2.
 */
function columnsOf({ positions }: State): Columns<StateRow<'accounts'>> {
  const heldKinds = new Map<string, number>();
  for (const { fund_account, current_amount } of positions) {
    if (current_amount > 0) heldKinds.set(fund_account, (heldKinds.get(fund_account) ?? 0) + 1);
  }
  return {
    资金账号: (account) => twoLines(account.fund_account, '资金账户'),
    账户名称: (account) => account.user_name,
    交易状态: (account) => tradingStatusPill(account.trading_status),
    限制原因: (account) => longText(account.status_reason),
    可用资金: (account) => money(account.cash_available),
    冻结资金: (account) => money(account.cash_frozen),
    总资金: (account) => money(totalCash(account)),
    // An account without holdings never got into the map, hence the 0.
    持仓品种: (account) => heldKinds.get(account.fund_account) ?? 0,
    创建时间: (account) => dateTime(account.created_at),
    操作: (account) => rowButton('交易控制', { 'data-account-status': account.fund_account }),
  };
}

function renderAccounts({ store: { state } }: AdminContext): void {
  const rows = filterRows(state.accounts, { search: ['account-search', (row) => [row.fund_account, row.user_name]] });
  setText('account-count', `${rows.length} 个账户`);
  drawTable('account-table', { columns: columnsOf(state), rows, empty: '没有匹配的账户' });
}

function openAccountStatus(admin: AdminContext, fundAccount: string): void {
  // A reload may have dropped the account since the row was drawn. The result is then undefined
  // and goes on to `openRecordForm` together with the message for that case.
  const account = admin.store.state.accounts.find(({ fund_account }) => fund_account === fundAccount);
  openRecordForm(admin, 'accountStatus', 'selectedAccount', account, '账户状态已变化，请刷新后重试');
}

export const accountsView: AdminView = {
  id: 'accounts',
  render: renderAccounts,
  bind(admin) {
    bindFilters(admin, ['account-search'], renderAccounts);
    // Bound to the table and not to the buttons, which are replaced when the rows are redrawn.
    delegateClicks('account-table', { 'data-account-status': (account) => openAccountStatus(admin, account) });
  },
};
