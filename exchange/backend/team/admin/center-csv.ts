/*
 * Turns the selected workspace of the admin centre into one flat CSV table. Small mappers bring
 * overview figures, metrics, members, alerts, announcements and the dividend scheme into a common
 * row shape, and adminCenterCsv lays the same ten columns over all of them. The data comes from
 * adminCenter and may therefore be a shared cached object, so the mappers only read it.
 */
import { type CsvColumn, csvFile, csvTable, quotedCsvCell } from '../../domain/csv.ts';
import type { TeamContext } from '../context.ts';
import type { RiskAlertRecord } from '../records/alerts.ts';
import type { AnnouncementRecord } from '../records/announcements.ts';
import type { ScorecardMetric } from '../scorecard/scorecard.ts';
import type { TeamWorkspace, WorkspaceDividendCenter } from '../workspace/bootstrap.ts';
import type { WorkspaceMember } from '../workspace/profiles.ts';
import { adminCenter } from './center.ts';

/**
 * The common denominator of quite different records. Values are finished display text, with units
 * and labels included, so the columns need no knowledge of the kind of row.
 */
interface ReportRow {
  kind: string;
  id: string;
  name: string;
  /** The head of the scope when absent. */
  owner?: string;
  value: string;
  status: string;
  basis: string;
  remark: string;
  /** The time of the report when absent. */
  time?: string | undefined;
}

/**
 * These rows set neither owner nor time, so the columns fill in the head of the scope and the time
 * of the report.
 */
function overviewRows({ overview }: TeamWorkspace): ReportRow[] {
  const kind = '经营概览';
  return [
    {
      kind,
      id: 'MEMBER_COUNT',
      name: '团队成员',
      value: `${overview.member_count} 人`,
      status: `${overview.active_rate}%`,
      basis: '当前递归网体成员',
      remark: `直属 ${overview.direct_member_count} 个，深度 ${overview.max_network_level} 层`,
    },
    {
      kind,
      id: 'TURNOVER_30D',
      name: '近 30 日业绩',
      value: overview.turnover_30d,
      status: '有效业绩',
      basis: '当前递归网体近 30 日有效交易额',
      remark: `${overview.order_count_30d} 笔有效订单`,
    },
    {
      kind,
      id: 'TOTAL_FUNDS',
      name: '团队资金',
      value: overview.total_funds,
      status: `冻结率 ${overview.frozen_rate}%`,
      basis: '当前递归网体资金只读汇总',
      remark: '不构成资金调整授权',
    },
  ];
}

const metricRow = (metric: ScorecardMetric): ReportRow => ({
  kind: '经营指标',
  id: metric.id,
  name: metric.name,
  value: metric.display_value,
  status: metric.status,
  basis: `${metric.formula}；${metric.definition}`,
  remark: `${metric.target_range}；${metric.decision_hint}`,
});

/**
 * Status and risk level share one cell, as in ACTIVE/HIGH. The trim removes the space that is left
 * over when the region or the city is empty.
 */
const memberRow = (member: WorkspaceMember): ReportRow => ({
  kind: '团队成员',
  id: member.member_id,
  name: member.member_name,
  owner: member.member_role,
  value: `本人业绩 ${member.month_turnover}；分支业绩 ${member.branch_turnover}`,
  status: `${member.member_status}/${member.risk_level}`,
  basis: `${member.region} ${member.city}`.trim(),
  remark: `网体 ${member.branch_member_count} 人；资金 ${member.total_balance}；冻结 ${member.frozen_balance}`,
  time: member.last_active_at,
});

/**
 * The fallback uses || so that an empty note, and not just an absent one, shows the placeholder
 * text.
 */
const alertRow = (alert: RiskAlertRecord): ReportRow => ({
  kind: '风险提醒',
  id: alert.alert_no,
  name: alert.title,
  owner: alert.member_name,
  value: alert.description,
  status: `${alert.severity}/${alert.status}`,
  basis: alert.alert_type,
  remark: alert.latest_note || '尚无处理记录',
  time: alert.updated_at,
});

const announcementRow = (announcement: AnnouncementRecord): ReportRow => ({
  kind: '团队公告',
  id: announcement.announcement_no,
  name: announcement.title,
  owner: announcement.published_by,
  value: `回执 ${announcement.read_count}/${announcement.recipient_count}`,
  status: `${announcement.priority}/${announcement.receipt_rate}%`,
  basis: announcement.category,
  remark: announcement.summary,
  time: announcement.published_at,
});

function schemeRow({ scheme, rates = [], compensation: { summary } }: WorkspaceDividendCenter): ReportRow {
  // The summary may lack these figures, and the defaults keep "undefined" out of the text.
  const { visible_payout = '0.00', upstream_reserved = '0.00', payout_ratio = 0, payout_cap_percent = 0 } = summary;
  // Without a scheme the row is still written, as V0 with a general name; its missing time then
  // falls back to that of the report.
  return {
    kind: '分账方案',
    id: `V${scheme?.scheme_version ?? 0}`,
    name: scheme?.plan_config.strategy_label ?? '当前方案',
    value: `可见奖励 ${visible_payout}`,
    status: `拨出 ${payout_ratio}%`,
    basis: rates.map(({ label, rate_percent }) => `${label} ${rate_percent}%`).join('；'),
    remark: `总拨出封顶 ${payout_cap_percent}%；上级留存 ${upstream_reserved}`,
    time: scheme?.created_at,
  };
}

/** The selected scope of the admin centre as a report; without any team, a file without lines. */
export function adminCenterCsv(team: TeamContext, scopeId?: unknown): string {
  // Goes through the cache, so the report time is the moment the centre was built, which can be
  // earlier than the export.
  const { selected, generated_at } = adminCenter(team, scopeId);
  // With no lines and no final line end, the file consists of the byte order mark alone.
  if (!selected) return csvFile([], { finalLineEnd: false });

  const { member_name: headName, member_id: headId } = selected.scope;
  // The order here is the order in the file. The second column ignores its row and repeats the
  // scope on each line, using the head's id if the name is empty.
  const columns: CsvColumn<ReportRow>[] = [
    ['记录类型', (row) => row.kind],
    ['当前网体', () => `${headName || headId}网体`],
    ['编号', (row) => row.id],
    ['名称', (row) => row.name],
    ['成员/负责人', (row) => row.owner ?? headName],
    ['当前值', (row) => row.value],
    ['状态/等级', (row) => row.status],
    ['算法/口径', (row) => row.basis],
    ['建议/说明', (row) => row.remark],
    ['更新时间', (row) => row.time ?? generated_at],
  ];
  // The scheme row is added even when the lists are empty, so a report for a selected scope has at
  // least the three overview rows and this one.
  const rows = [
    ...overviewRows(selected),
    ...selected.operating_metrics.metrics.map(metricRow),
    ...selected.members.map(memberRow),
    ...selected.alerts.map(alertRow),
    ...selected.announcements.map(announcementRow),
    schemeRow(selected.dividend_center),
  ];
  // The quoting cell writer is what puts an apostrophe before a leading "=" and replaces line
  // breaks with spaces, so the mappers can pass text on unchanged.
  return csvTable(columns, rows, { cell: quotedCsvCell });
}
