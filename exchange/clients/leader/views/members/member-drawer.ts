/*
 * Builds the profile drawer of one member and handles the two changes it offers: planning a new
 * follow-up and ending a planned one. openMember records the member in state.activeMemberId, draws
 * the profile and attaches the planning form. Creating a plan returns to the member whose id was
 * passed in, while ending one knows just the follow-up number and finds its way back through
 * activeMemberId. In both cases openMember reads the member from the workspace again.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { fieldValue } from '../../../shared/elements.ts';
import { onSubmit } from '../../../shared/events.ts';
import { yuan } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { compactYuan, formatDateTime, signedPercent, toDateTimeLocal } from '../../format.ts';
import { showDrawer } from '../../frame/drawer.ts';
import { formFields } from '../../kit/controls.ts';
import {
  dateTimeField,
  drawerForm,
  inputField,
  noteArea,
  noteField,
  ownerChoices,
  selectField,
  type Transition,
  transitionButtons,
} from '../../kit/fields.ts';
import { badge, cells, codeBadge, listOr, person, splitLine, toneOf } from '../../kit/pieces.ts';
import { note, section, type TimelineEntry, timeline } from '../../kit/sections.ts';
import {
  followupStatusLabels,
  followupTypeLabels,
  kycLabels,
  riskLabels,
  statusLabels,
  talentSegmentLabels,
} from '../../labels.ts';
import { runCommand } from '../../session/commands.ts';
import { state, workspace } from '../../state.ts';
import { levelName, shownState } from '../../wording.ts';
import type { Activity, Followup, Member } from '../../workspace.ts';

/**
 * Applied after the activities have been narrowed to this member, so other members' entries do not
 * use up places. The order is that of the workspace.
 */
const ACTIVITIES_SHOWN = 6;

/**
 * The two ways a planned follow-up can end. The first item of each pair is the status code placed
 * on the button and later sent by updateMemberFollowup, the second is the button text.
 */
const ENDINGS: Transition[] = [
  ['CANCELLED', '取消计划'],
  ['COMPLETED', '完成并留痕', 'primary'],
];

function identityCells(member: Member): Markup {
  return cells([
    ['成员状态', `${statusLabels[member.member_status]} · ${kycLabels[member.kyc_status]}`],
    ['网体层级', levelName(member.network_level)],
    ['资金账号', member.fund_account],
    ['联系手机', member.mobile_masked],
    ['直属成员', `${member.direct_count} 人`],
    ['完整分支', `${member.branch_member_count} 人`],
  ]);
}

function talentCard(member: Member): Markup {
  const momentum = `近 15 日动能 ${signedPercent(member.momentum_growth)}`;
  return html`<div class="record-card">
    ${splitLine(codeBadge(talentSegmentLabels, member.talent_segment), momentum)}
    <p>${member.talent_reason}</p>
    <small>${member.talent_action}</small>
  </div>`;
}

/**
 * Both dates may be missing. They are tested before formatting so that a member without follow-ups
 * shows a phrase in place of a date.
 */
function followupCells({ followup_state, followup_count, next_followup_at, last_followup_at }: Member): Markup {
  return cells([
    ['当前跟进状态', codeBadge(followupStatusLabels, followup_state)],
    ['累计跟进记录', `${followup_count} 次`],
    ['下一次安排', next_followup_at ? formatDateTime(next_followup_at) : '尚未安排'],
    ['最近完成', last_followup_at ? formatDateTime(last_followup_at) : '尚无记录'],
  ]);
}

function businessCells(member: Member): Markup {
  return cells([
    ['资金总额', yuan(member.total_balance)],
    ['冻结资金', yuan(member.frozen_balance)],
    ['近30日交易', yuan(member.month_turnover)],
    ['近30日佣金', yuan(member.month_commission)],
    ['分支交易额', yuan(member.branch_turnover)],
    ['订单数量', `${member.month_orders} 笔`],
  ]);
}

/**
 * The form does not say which member it is about; createMemberFollowup supplies that id with the
 * request. The owner starts as the viewer, not the member on display, and can be changed to
 * another choice built from the workspace members. The inputs have names because they are
 * collected through formFields.
 */
function planForm(): Markup {
  const { members, viewer } = workspace();
  const fields = [
    selectField('跟进类型', { name: 'followup_type' }, Object.entries(followupTypeLabels)),
    dateTimeField('计划时间', { name: 'scheduled_at', value: toDateTimeLocal(), required: true }),
    selectField('负责人', { name: 'owner_member_id' }, ownerChoices(members), viewer.member_id),
    inputField('跟进目标', {
      name: 'objective',
      maxlength: 160,
      required: true,
      placeholder: '例如：确认近期未活跃原因与下一次参与计划',
    }),
    noteField('补充说明', { name: 'note', placeholder: '填写沟通背景、需要准备的材料或注意事项' }),
  ];
  return drawerForm('followup-plan-form', fields, '建立跟进计划');
}

function resultBlock({ result, next_followup_at }: Followup): Markup {
  return html`<div class="record-result">
    <strong>跟进结果</strong>
    <p>${result}</p>
    ${next_followup_at && html`<small>下一次安排 ${formatDateTime(next_followup_at)}</small>`}
  </div>`;
}

/**
 * Several planned follow-ups can be open in the same drawer, so the number is part of each id: for
 * F12 the fields are followup-result-F12 and followup-next-F12. updateMemberFollowup builds the
 * same ids to read them, so both places must change together.
 */
function completionBlock({ followup_no }: Followup): Markup {
  return html`<div class="record-update">
    ${noteArea({ id: `followup-result-${followup_no}`, placeholder: '完成时填写本次沟通结果' })}
    ${dateTimeField('下一次跟进（可选）', { id: `followup-next-${followup_no}` })}
    ${transitionButtons(ENDINGS, (status) => ({ 'data-followup-status': status, 'data-followup-no': followup_no }))}
  </div>`;
}

function followupCard(followup: Followup): Markup {
  // The colour and badge use the state worked out by shownState, but the completion fields depend
  // on the raw status. A follow-up still stored as PLANNED keeps its buttons even where the shown
  // state differs.
  const shown = shownState(followup);
  return html`<article class="record-card followup-record ${toneOf(shown)}">
    ${splitLine(codeBadge(followupStatusLabels, shown), labelOf(followupTypeLabels, followup.followup_type))}
    <h4>${followup.objective}</h4>
    <p>${followup.note || '未填写补充说明'}</p>
    ${splitLine(`负责人 ${followup.owner_name}`, `计划 ${formatDateTime(followup.scheduled_at)}`)}
    ${followup.result && resultBlock(followup)}
    ${followup.status === 'PLANNED' && completionBlock(followup)}
  </article>`;
}

/** The planned ones first, then the most recently changed. */
function followupsOf({ member_id }: Member): Followup[] {
  // Planned entries rank 0 and the rest 1, so comparing a planned one with a finished one gives -1
  // and puts it first. Equal ranks give 0, which lets || move on to the dates, where other minus
  // one puts the later change on top.
  const rank = (followup: Followup) => (followup.status === 'PLANNED' ? 0 : 1);
  // filter returns a new array, so the sort that follows leaves the workspace's own order
  // untouched.
  return workspace()
    .followups.filter((followup) => followup.member_id === member_id)
    .sort((one, other) => rank(one) - rank(other) || Date.parse(other.updated_at) - Date.parse(one.updated_at));
}

/**
 * The amount joins the title only when has_amount is set, and without a sign, so the direction has
 * to be clear from the title itself.
 */
function activityEntry({ event_type, title, has_amount, amount, description, created_at }: Activity): TimelineEntry {
  return {
    tone: toneOf(event_type),
    title: has_amount ? `${title} · ${compactYuan(amount)}` : title,
    texts: [description],
    time: created_at,
  };
}

function memberProfile(member: Member): MarkupValue {
  const followups = followupsOf(member);
  const activities = workspace().activities.filter((activity) => activity.member_id === member.member_id);
  const place = `${member.member_role} · ${member.member_id} · ${member.region} ${member.city}`;
  // The first ten characters of joined_at are its date part when the string starts in the form
  // YYYY-MM-DD. They are cut from the text as it stands, with no time zone conversion.
  const dates = `最后活跃于 ${formatDateTime(member.last_active_at)}，加入团队时间 ${member.joined_at.slice(0, 10)}`;
  // The follow-ups are listed in full and their count matches the list, whereas the activities are
  // cut to the limit. The tags are mapped through an arrow function so that badge does not receive
  // the index as its second argument.
  return [
    html`<div class="profile-head">${person(member, place)}</div>`,
    section('身份与组织', identityCells(member)),
    section('人员经营', talentCard(member)),
    section('跟进概览', followupCells(member)),
    section('新建跟进计划', planForm()),
    section(
      '连续跟进记录',
      listOr(followups, followupCard, '尚无跟进记录，可从上方建立首次跟进计划'),
      `${followups.length} 条`,
    ),
    section('资金与业绩', businessCells(member)),
    section('成员标签', html`<div class="tag-list">${member.tags.map((tag) => badge(tag))}</div>`),
    section('近期动态', timeline(activities.slice(0, ACTIVITIES_SHOWN).map(activityEntry), '暂无近期动态')),
    note(`风险等级：${riskLabels[member.risk_level]}。${dates}。`),
  ];
}

export function openMember(memberId: string): void {
  const member = workspace().members.find(({ member_id }) => member_id === memberId);
  if (!member) return;
  // Set after the lookup has succeeded, so an unknown id leaves the previous member active along
  // with the drawer that shows it.
  state.activeMemberId = memberId;
  showDrawer({ eyebrow: 'MEMBER PROFILE', title: member.member_name, body: memberProfile(member) });
  // The form comes into being with showDrawer, so this has to follow it. The handler keeps
  // memberId for its request instead of reading the shared state.
  onSubmit('followup-plan-form', (form) => createMemberFollowup(form, memberId));
}

function createMemberFollowup(form: HTMLFormElement, memberId: string): Promise<void> {
  return runCommand('POST /api/team/members/:memberId/followups', {
    id: memberId,
    form,
    fields: formFields(form),
    fallback: '跟进计划建立失败',
    reopen: () => openMember(memberId),
    notice: '成员跟进计划已建立',
  });
}

/**
 * Both endings send the same body, so a result typed before cancelling goes along too. A next date
 * left blank reads as an empty string and is sent as null. The notice treats a status other than
 * COMPLETED as a cancellation, which fits the two codes in ENDINGS; a third would need its own
 * text.
 */
export function updateMemberFollowup(followupNo: string, status: string, form: Element): Promise<void> {
  return runCommand('PATCH /api/team/followups/:followupNo', {
    id: followupNo,
    form,
    body: {
      status,
      result: fieldValue(`followup-result-${followupNo}`),
      next_followup_at: fieldValue(`followup-next-${followupNo}`) || null,
    },
    fallback: '跟进状态更新失败',
    // activeMemberId is read when the callback runs, not when the command is sent, so the drawer
    // returns to whichever member is active by then.
    reopen: () => openMember(state.activeMemberId),
    notice: status === 'COMPLETED' ? '跟进结果已留痕' : '跟进计划已取消',
  });
}
