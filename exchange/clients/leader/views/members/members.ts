import { html, type Markup } from '#runtime/markup.ts';
import { controlValue, draw, setText } from '../../../shared/elements.ts';
import { matchesKeyword } from '../../../shared/filters.ts';
import { twoDigits, yuan } from '../../../shared/format.ts';
import { twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { compactYuan, formatDateTime, signedPercent } from '../../format.ts';
import { passesSelect } from '../../kit/controls.ts';
import {
  badge,
  codeBadge,
  drawCards,
  listOr,
  listRow,
  mark,
  openButton,
  person,
  type SummaryCard,
  toneOf,
  warningIf,
} from '../../kit/pieces.ts';
import { followupStatusLabels, kycLabels, statusLabels, talentSegmentLabels } from '../../labels.ts';
import { workspace } from '../../state.ts';
import type { Member } from '../../workspace.ts';

const SEGMENT_MARKS = { CORE: '核', GROWTH: '长', STABLE: '稳', REACTIVATE: '唤', ATTENTION: '险' };
const PIPELINE_LENGTH = 8;

/** Whether a member passes the filter controls as they stand. The table and the export both ask this. */
export function memberMatches(member: Member): boolean {
  const searched = [member.member_name, member.member_id, member.region, member.city, member.fund_account];
  return (
    matchesKeyword(controlValue('member-search'), searched) &&
    passesSelect('member-segment-filter', member.talent_segment) &&
    passesSelect('member-status-filter', member.member_status) &&
    passesSelect('member-followup-filter', member.followup_state) &&
    passesSelect('member-level-filter', member.network_level)
  );
}

const nameAndSegment = (member: Member) => `${member.member_name} · ${talentSegmentLabels[member.talent_segment]}`;

function pipelineRow(member: Member, index: number): Markup {
  return listRow({
    className: `talent-row ${toneOf(member.talent_segment)}`,
    data: { 'data-people-member-id': member.member_id },
    lead: mark(member.talent_segment === 'CORE' ? twoDigits(index + 1) : '↗'),
    title: nameAndSegment(member),
    lines: [`${member.member_role} · ${member.region} ${member.city} · ${member.talent_reason}`],
    trail: twoLines(compactYuan(member.month_turnover), signedPercent(member.momentum_growth)),
  });
}

function attentionRow(member: Member): Markup {
  const isRisk = member.talent_segment === 'ATTENTION';
  return listRow({
    className: `attention-row ${toneOf(member.talent_segment)}`,
    data: { 'data-people-member-id': member.member_id },
    lead: mark(isRisk ? '!' : '↻'),
    title: nameAndSegment(member),
    lines: [member.talent_reason],
    trail: badge(isRisk ? '优先复核' : '跟进唤醒'),
  });
}

function renderPeopleInsights(): void {
  const { segments, core_members, growth_members, attention_members } = workspace().people_insights;
  const pipeline = [...core_members, ...growth_members].slice(0, PIPELINE_LENGTH);
  const segmentCards = segments.map(({ segment, count, rate, turnover }) => ({
    mark: SEGMENT_MARKS[segment],
    label: talentSegmentLabels[segment],
    value: count,
    unit: `人 · ${rate}%`,
    note: `近 30 日贡献 ${compactYuan(turnover)}`,
    tone: toneOf(segment),
  }));

  drawCards('people-segment-board', segmentCards, 'segment-card');
  setText('talent-pipeline-count', `${pipeline.length} 位重点成员`);
  draw('talent-pipeline-list', listOr(pipeline, pipelineRow, '当前网体暂无核心或成长成员'));
  setText('member-attention-count', `${attention_members.length} 位需关注`);
  draw('member-attention-list', listOr(attention_members, attentionRow, '当前网体没有人员关注项'));
}

function followupCards(): SummaryCard[] {
  const { planned, due_today, overdue, completed_30d, coverage_30d, uncovered_members } = workspace().followup_center;
  const overdueNote = overdue > 0 ? '需要负责人优先处理' : '当前没有逾期跟进';
  return [
    { mark: '跟', label: '待执行跟进', value: planned, unit: '项', note: `${due_today} 项今日安排`, tone: 'primary' },
    { mark: '期', label: '已经逾期', value: overdue, unit: '项', note: overdueNote, tone: warningIf(overdue) },
    { mark: '成', label: '近30日已完成', value: completed_30d, unit: '次', note: '结果已沉淀到成员档案' },
    { mark: '覆', label: '近30日覆盖率', value: coverage_30d, unit: '%', note: `${uncovered_members} 位成员尚未覆盖` },
  ];
}

function followupNote(member: Member): string {
  if (member.next_followup_at) return `${formatDateTime(member.next_followup_at)} · ${member.next_followup_objective}`;
  return member.last_followup_at ? `上次 ${formatDateTime(member.last_followup_at)}` : '尚无跟进记录';
}

function followupCell(member: Member): Markup {
  const note = followupNote(member);
  return html`${codeBadge(followupStatusLabels, member.followup_state)}<small title="${note}">${note}</small>`;
}

const COLUMNS: Columns<Member> = {
  成员: (member) => person(member, `${member.member_id} · ${member.mobile_masked}`),
  网体归属: ({ network_level, region, city }) =>
    twoLines(network_level === 0 ? '核心团队' : `${network_level} 级成员`, `${region} / ${city}`),
  人员分层: (member) => codeBadge(talentSegmentLabels, member.talent_segment),
  状态: ({ member_status, kyc_status }) => [
    codeBadge(statusLabels, member_status),
    badge(kycLabels[kyc_status], `small ${toneOf(kyc_status)}`),
  ],
  资金余额: (member) => yuan(member.total_balance),
  近30日业绩: ({ month_turnover, month_orders, momentum_growth }) =>
    twoLines(compactYuan(month_turnover), `${month_orders} 笔 · 动能 ${signedPercent(momentum_growth)}`),
  跟进状态: followupCell,
  下级规模: (member) => twoLines(`${member.branch_member_count - 1} 人`, `直属 ${member.direct_count} 人`),
  最后活跃: (member) => formatDateTime(member.last_active_at),
  '': (member) => openButton(`查看${member.member_name}成员档案`, { 'data-member-id': member.member_id }),
};

export function renderMembers(): void {
  const rows = workspace().members.filter(memberMatches);
  renderPeopleInsights();
  drawCards('followup-summary', followupCards(), 'followup-summary-card');
  setText('member-filter-count', `共 ${rows.length} 位成员`);
  drawTable('member-table', { columns: COLUMNS, rows, empty: '没有符合当前条件的成员' });
}
