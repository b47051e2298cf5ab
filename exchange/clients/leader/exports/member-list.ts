/*
 * Exports the members that pass the filters of the member list as a CSV file. COLUMNS supplies
 * both the heading row and the cells, csvCell quotes every one of them, and handOver saves the
 * file and reports the result.
 */
import { BYTE_ORDER_MARK, defuse, quote } from '../../../shared/csv-text.ts';
import { fileDate } from '../../shared/download.ts';
import { followupStatusLabels, kycLabels, statusLabels, talentSegmentLabels } from '../labels.ts';
import { workspace } from '../state.ts';
import { memberMatches } from '../views/members/members.ts';
import type { Member } from '../workspace.ts';
import { handOver } from './hand-over.ts';

type CellValue = string | number | null;

/** Free text is defused, so that no spreadsheet runs it; a figure keeps its sign. */
const COLUMNS: Record<string, (member: Member) => CellValue> = {
  // Key order is column order, for headings and cells alike. A key that is a plain whole number
  // would jump to the front, as JavaScript sorts such keys first.
  成员编号: (member) => defuse(member.member_id),
  姓名: (member) => defuse(member.member_name),
  角色: (member) => defuse(member.member_role),
  层级: (member) => member.network_level,
  人员分层: (member) => talentSegmentLabels[member.talent_segment],
  '15日动能': (member) => `${member.momentum_growth}%`,
  分层依据: (member) => defuse(member.talent_reason),
  地区: (member) => defuse(member.region),
  城市: (member) => defuse(member.city),
  资金账号: (member) => defuse(member.fund_account),
  成员状态: (member) => statusLabels[member.member_status],
  实名状态: (member) => kycLabels[member.kyc_status],
  资金总额: (member) => member.total_balance,
  近30日交易额: (member) => member.month_turnover,
  跟进状态: (member) => followupStatusLabels[member.followup_state],
  下一次跟进: (member) => member.next_followup_at,
  跟进目标: (member) => defuse(member.next_followup_objective),
  累计跟进: (member) => member.followup_count,
  // The branch count includes the member, so one is taken off: a branch of 5 has 4 below the
  // member.
  下级规模: (member) => member.branch_member_count - 1,
};

/**
 * `??` blanks only null and undefined, so a figure of 0 is still written as 0.
 */
const csvCell = (value: CellValue) => quote(String(value ?? ''));

export function exportMembers(): void {
  const members = workspace().members.filter(memberMatches);
  const rows = members.map((member) => Object.values(COLUMNS).map((cell) => cell(member)));
  const lines = [Object.keys(COLUMNS), ...rows].map((row) => row.map(csvCell).join(','));
  // The byte order mark has to come first; spreadsheet programs use it to recognise UTF-8, without
  // which the Chinese text may be garbled.
  const file = new Blob([BYTE_ORDER_MARK + lines.join('\n')], { type: 'text/csv;charset=utf-8' });
  handOver(`团队成员名单-${fileDate()}.csv`, file, `已导出 ${members.length} 位成员`);
}
