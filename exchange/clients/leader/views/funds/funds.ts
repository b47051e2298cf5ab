/*
 * Draws the fund view from the loaded workspace: two groups of summary cards, an inflow and
 * outflow chart, a short list of account balances and a filtered table. renderFunds fills the
 * whole view and finishes with renderFundTable, which can also be called alone to redraw just the
 * table and its count. The code keeps no state of its own. Each draw reads workspace() again, and
 * the table also reads the current values of its filter controls.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { controlValue, draw, setText } from '../../../shared/elements.ts';
import { matchesKeyword } from '../../../shared/filters.ts';
import { yuan } from '../../../shared/format.ts';
import { shareOfLargest } from '../../../shared/numbers.ts';
import { bar, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { compactYuan, formatDateTime, formatMoney, signedYuan } from '../../format.ts';
import { passesSelect } from '../../kit/controls.ts';
import { COLORS, lineChart } from '../../kit/line-chart.ts';
import {
  codeBadge,
  drawCards,
  listRow,
  openButton,
  type SummaryCard,
  signTone,
  toned,
  warningIf,
} from '../../kit/pieces.ts';
import { fundObservationStatusLabels, riskLabels } from '../../labels.ts';
import { periodTrends } from '../../period.ts';
import { workspace } from '../../state.ts';
import type { FundAccount } from '../../workspace.ts';

/**
 * Caps the concentration list. The rows are cut from the front of workspace().funds without
 * sorting, so they are the largest accounts as long as that array arrives in descending order of
 * balance.
 */
const LARGEST_ACCOUNTS = 5;

function observationCards(): SummaryCard[] {
  const { watching, due_today, overdue, resolved_30d, coverage_rate, observed_accounts } = workspace().fund_center;
  const overdueNote = overdue > 0 ? '需要负责人优先更新进展' : '当前没有逾期事项';
  return [
    { mark: '察', label: '当前观察中', value: watching, unit: '项', note: `${due_today} 项今日复核`, tone: 'primary' },
    { mark: '期', label: '已经逾期', value: overdue, unit: '项', note: overdueNote, tone: warningIf(overdue) },
    { mark: '结', label: '近30日已结案', value: resolved_30d, unit: '项', note: '处理结论与历史已留存' },
    { mark: '覆', label: '观察账户覆盖', value: coverage_rate, unit: '%', note: `${observed_accounts} 个账户已有台账` },
  ];
}

/**
 * The available share is derived from the frozen rate instead of being read from the overview: a
 * frozen_rate of 12.5 gives 100 - 12.5, shown as 87.5%. Pending settlement has no part in that
 * sum.
 */
function balanceCards(): SummaryCard[] {
  const { total_funds, available_funds, frozen_funds, pending_settlement, frozen_rate, member_count } =
    workspace().overview;
  const part = (amount: string) => `¥ ${formatMoney(amount, true)}`;
  return [
    {
      label: '网体资金总额',
      value: `¥ ${formatMoney(total_funds)}`,
      note: `覆盖 ${member_count} 位成员 · 数据按当前团队范围汇总`,
      tone: 'main',
    },
    { label: '可用资金', value: part(available_funds), note: `占总资金 ${(100 - frozen_rate).toFixed(1)}%` },
    { label: '冻结资金', value: part(frozen_funds), note: `冻结率 ${frozen_rate}%` },
    { label: '待结算', value: part(pending_settlement), note: '预计下一结算周期入账' },
  ];
}

function concentrationRows(): Markup[] {
  const largest = workspace().funds.slice(0, LARGEST_ACCOUNTS);
  // The share function is built from the rows already cut to five, so an account further down
  // cannot change the length of a bar.
  const share = shareOfLargest(largest, (account) => account.total_balance);
  return largest.map((account) =>
    listRow({
      title: account.member_name,
      lines: [account.fund_account],
      trail: html`<strong>${formatMoney(account.total_balance, true)}</strong>`,
      foot: bar(share(account), 'success'),
    }),
  );
}

/**
 * The review time decides which note appears. With a next review set, the note gives that time and
 * the number of active observations; without one it falls back to the count of past records, such
 * as 3 条历史.
 */
function observationCell(account: FundAccount): Markup {
  const note = account.next_review_at
    ? `${formatDateTime(account.next_review_at)} · ${account.active_observation_count} 项进行中`
    : `${account.observation_count} 条历史`;
  return html`${codeBadge(fundObservationStatusLabels, account.observation_state)}<small>${note}</small>`;
}

/**
 * Each entry turns one account into one cell. The button in the last column carries member_id, not
 * the fund account number, so code that handles the click has to look the account up by member.
 */
const COLUMNS: Columns<FundAccount> = {
  '成员 / 资金账号': (account) => twoLines(account.member_name, `${account.fund_account} · ${account.city}`),
  资金总额: (account) => yuan(account.total_balance),
  可用资金: (account) => yuan(account.available_balance),
  冻结资金: (account) => twoLines(yuan(account.frozen_balance), `冻结率 ${account.frozen_rate}%`),
  // The tone follows the net figure while the second line shows gross inflow, so a negative net
  // can stand above a positive inflow.
  近30日净流入: ({ net_flow_30d, inflow_30d }) =>
    twoLines(toned(signedYuan(net_flow_30d), signTone(net_flow_30d)), `流入 ${compactYuan(inflow_30d)}`),
  网体占比: (account) => `${account.scope_balance_share}%`,
  待结算: (account) => yuan(account.pending_settlement),
  风险: (account) => codeBadge(riskLabels, account.risk_level),
  观察状态: observationCell,
  '': (account) => openButton(`查看${account.member_name}资金详情`, { 'data-fund-member-id': account.member_id }),
};

/**
 * An account has to pass the keyword and both selects. The keyword also covers the region, which
 * no column shows, so a row can match on text that is not visible in it.
 */
function fundMatches(account: FundAccount): boolean {
  const searched = [account.member_name, account.fund_account, account.region, account.city];
  return (
    matchesKeyword(controlValue('fund-search'), searched) &&
    passesSelect('fund-risk-filter', account.risk_level) &&
    passesSelect('fund-observation-filter', account.observation_state)
  );
}

export function renderFundTable(): void {
  // The count and the table share this one filtered array, so the number shown is that of the
  // matching accounts, not of the whole workspace.
  const rows = workspace().funds.filter(fundMatches);
  setText('fund-filter-count', `共 ${rows.length} 个资金账户`);
  drawTable('fund-table', { columns: COLUMNS, rows, empty: '没有符合当前条件的资金账户' });
}

/**
 * The filters are read again by the closing renderFundTable call, so a full redraw keeps whatever
 * selection the controls hold at that moment.
 */
export function renderFunds(): void {
  const trend = lineChart(periodTrends(), {
    primary: 'inflow',
    secondary: 'outflow',
    compact: true,
    primaryColor: COLORS.teal,
    secondaryColor: COLORS.gold,
  });
  drawCards('fund-observation-summary', observationCards(), 'followup-summary-card');
  drawCards('funds-hero', balanceCards());
  draw('fund-trend', trend);
  draw('fund-concentration', concentrationRows());
  renderFundTable();
}
