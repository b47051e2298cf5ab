/*
 * Shows the transfers between bank and account as a filtered table, with summary figures above it
 * and a CSV export beside it. The table follows the filters, but the figures are taken from all
 * loaded transfers. The export sends the filter values to the server and does not use the rows on
 * the page. `isDeposit` is the one test of direction behind both the cells and the sums.
 */
import { html } from '#runtime/markup.ts';
import { controlValues, setText } from '../../../shared/elements.ts';
import { onClick } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { sumOf } from '../../../shared/numbers.ts';
import { drawMetrics, longText, pill, type Tone, twoLines } from '../../../shared/pieces.ts';
import { refillSelect } from '../../../shared/select.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { datedCsvName, downloadFile } from '../../frame/exports.ts';
import { dateTime, money } from '../../frame/format.ts';
import { accountCell, accountFilterChoices } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { Store } from '../../frame/store.ts';

type Transfer = Store['fundTransfers'][number];

const SUCCEEDED = 2;
const FAILED = 3;
/**
 * Only the two final results have a tone of their own. A status of 1, for example, finds nothing
 * here and the status cell falls back to `pending`.
 */
const STATUS_TONES: Partial<Record<number, Tone>> = { [SUCCEEDED]: 'success', [FAILED]: 'rejected' };

const FILTERS = {
  fundAccount: 'fund-transfer-account',
  direction: 'fund-transfer-direction',
  query: 'fund-transfer-search',
};

/**
 * Whatever is not a deposit is treated as a withdrawal, in the cells and in the sums alike.
 */
const isDeposit = (transfer: Transfer) => transfer.transfer_direction === 'DEPOSIT';

const COLUMNS: Columns<Transfer> = {
  '发生时间 / 划转单号': (row) => twoLines(dateTime(row.created_at), row.transfer_no),
  资金账户: accountCell,
  方向: (row) => (isDeposit(row) ? pill('充值', 'buy') : pill('提现', 'sell')),
  // The sign is written here according to the direction, so the amount itself is expected to be
  // positive.
  金额: (row) =>
    isDeposit(row)
      ? html`<strong class="positive">+${money(row.occur_balance)}</strong>`
      : html`<strong class="negative">−${money(row.occur_balance)}</strong>`,
  状态: (row) => pill(row.status_name, STATUS_TONES[row.inbktrans_status] ?? 'pending'),
  '银行 / 账号': (row) => twoLines(row.bank_name, row.bank_account_masked),
  '通道 / 终端': (row) => twoLines(row.channel_name, row.terminal),
  备注: (row) => longText(row.remark),
};

/**
 * Expects the unfiltered list. With successful deposits of 100 and 50, a failed deposit of 30 and
 * a successful withdrawal of 40, it shows 150 in, 40 out and a net inflow of 110.
 */
function renderMetrics(transfers: readonly Transfer[]): void {
  // Pending and failed transfers drop out before the split, so they touch neither the sums nor the
  // counts in the notes.
  const succeeded = transfers.filter((transfer) => transfer.inbktrans_status === SUCCEEDED);
  const deposits = succeeded.filter(isDeposit);
  const withdrawals = succeeded.filter((transfer) => !isDeposit(transfer));
  const paidIn = sumOf(deposits, (transfer) => transfer.occur_balance);
  const paidOut = sumOf(withdrawals, (transfer) => transfer.occur_balance);
  drawMetrics('fund-transfer-metric-grid', [
    { label: '成功充值', value: money(paidIn), note: `${number(deposits.length)} 笔已入账`, icon: '充' },
    { label: '成功提现', value: money(paidOut), note: `${number(withdrawals.length)} 笔已出账`, icon: '提' },
    { label: '净流入', value: money(paidIn - paidOut), note: '充值减提现', icon: '净' },
    { label: '通道状态', value: '正常', note: '本地银商测试通道', icon: '通' },
  ]);
}

function renderFundTransfers({ store }: AdminContext): void {
  // Comes before the filter, which is given the id of this same select.
  refillSelect(FILTERS.fundAccount, accountFilterChoices(store));
  const rows = filterRows(store.fundTransfers, {
    search: [
      FILTERS.query,
      (row) => [row.transfer_no, row.fund_account, row.user_name, row.bank_name, row.channel_name, row.remark],
    ],
    selects: { [FILTERS.fundAccount]: (row) => row.fund_account, [FILTERS.direction]: (row) => row.transfer_direction },
  });
  // Takes the whole list and not `rows`, so choosing an account does not change the figures,
  // though it does change the count below.
  renderMetrics(store.fundTransfers);
  setText('fund-transfer-count', `${rows.length} 笔划转`);
  drawTable('fund-transfer-table', { columns: COLUMNS, rows, empty: '没有匹配的银商资金划转' });
}

function downloadFundTransfers(admin: AdminContext): void {
  downloadFile(admin, {
    button: 'fund-transfer-export-button',
    route: 'GET /api/admin/fund-transfers.csv',
    query: controlValues(FILTERS),
    fileName: datedCsvName('银商资金划转'),
    success: '已导出当前筛选条件下的银商划转记录',
  });
}

export const fundTransfersView: AdminView = {
  id: 'accounts',
  render: renderFundTransfers,
  bind(admin) {
    // The keys do not matter here: all three controls simply lead to the same redraw.
    bindFilters(admin, Object.values(FILTERS), renderFundTransfers);
    onClick('fund-transfer-export-button', () => downloadFundTransfers(admin));
  },
};
