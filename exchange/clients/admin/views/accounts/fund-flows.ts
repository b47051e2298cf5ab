/*
 * Lists the movements of money on the accounts, narrowed by account, type and search text, and
 * offers them as a CSV file. The table filters the flows already in the store, while the export
 * asks the server with the values of the same controls. `FILTERS` ties the two together, and
 * `DIRECTIONS` decides how a flow looks in several columns.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { controlValues, setText } from '../../../shared/elements.ts';
import { onClick } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { pill, type Tone, twoLines } from '../../../shared/pieces.ts';
import { refillSelect } from '../../../shared/select.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { datedCsvName, downloadFile } from '../../frame/exports.ts';
import { dateTime, money } from '../../frame/format.ts';
import { accountCell, accountFilterChoices } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { Store } from '../../frame/store.ts';

type Flow = Store['fundFlows'][number];

/**
 * The values are element ids. The export's query is built from this object too, so a changed key
 * can reach beyond the page.
 */
const FILTERS = { fundAccount: 'fund-flow-account', transCode: 'fund-flow-type', query: 'fund-flow-search' };

/**
 * Only income and expense carry a sign. Freezing and unfreezing share a tone, and are told apart
 * by label and by the look of the amount.
 */
const DIRECTIONS: Record<Flow['direction'], { label: string; tone: Tone; sign: string; look: string }> = {
  IN: { label: '收入', tone: 'success', sign: '+', look: 'positive' },
  OUT: { label: '支出', tone: 'rejected', sign: '−', look: 'negative' },
  FREEZE: { label: '冻结', tone: 'pending', sign: '', look: '' },
  UNFREEZE: { label: '解冻', tone: 'pending', sign: '', look: 'positive' },
};

/**
 * The type promises a known direction, but the data comes from the server. An unknown code such as
 * `ADJUST` is shown under its own name with the tone of a freeze, where a bare lookup would give
 * undefined and break the cells that read it.
 */
const directionOf = ({ direction }: Flow) => DIRECTIONS[direction] ?? { ...DIRECTIONS.FREEZE, label: direction };

function amountCell(flow: Flow): Markup {
  const { sign, look } = directionOf(flow);
  // The sign comes from the direction alone, so `occur_balance` is expected without one: an
  // outflow of 50 is a minus sign followed by `money(50)`.
  return html`<strong class="${look}">${sign}${money(flow.occur_balance)}</strong>`;
}

/**
 * The dashes stand in for empty texts as well as null, which is why `||` is used and not `??`.
 */
const COLUMNS: Columns<Flow> = {
  '发生时间 / 流水号': (flow) => twoLines(dateTime(flow.created_at), flow.flow_no),
  资金账户: accountCell,
  类型: (flow) => pill(flow.trans_name, directionOf(flow).tone),
  发生金额: amountCell,
  变动后余额: (flow) => money(flow.post_balance),
  '方向 / 说明': (flow) => twoLines(directionOf(flow).label, flow.detail || '—'),
  '业务编号 / 账本事件': (flow) => twoLines(flow.reference_no || '—', flow.event_type),
};

function renderFundFlows({ store }: AdminContext): void {
  // Refilled before the filter runs, so that the rows are chosen against the current list of
  // accounts.
  refillSelect(FILTERS.fundAccount, accountFilterChoices(store));
  const rows = filterRows(store.fundFlows, {
    search: [
      FILTERS.query,
      (flow) => [flow.flow_no, flow.fund_account, flow.user_name, flow.trans_name, flow.reference_no, flow.detail],
    ],
    selects: { [FILTERS.fundAccount]: (flow) => flow.fund_account, [FILTERS.transCode]: (flow) => flow.trans_code },
  });
  setText('fund-flow-count', `${rows.length} 笔资金流水`);
  drawTable('fund-flow-table', { columns: COLUMNS, rows, empty: '没有匹配的资金流水' });
}

function downloadFundFlows(admin: AdminContext): void {
  downloadFile(admin, {
    button: 'fund-flow-export-button',
    route: 'GET /api/admin/fund-flows.csv',
    query: controlValues(FILTERS),
    fileName: datedCsvName('账户资金流水'),
    success: '已导出当前筛选条件下的资金流水',
  });
}

export const fundFlowsView: AdminView = {
  id: 'accounts',
  render: renderFundFlows,
  bind(admin) {
    bindFilters(admin, Object.values(FILTERS), renderFundFlows);
    onClick('fund-flow-export-button', () => downloadFundFlows(admin));
  },
};
