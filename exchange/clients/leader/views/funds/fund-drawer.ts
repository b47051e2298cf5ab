/*
 * Shows one member's fund account in a drawer, and lets the leader open observations on it and
 * move them along. The account, its alerts, observations and recent movements are picked from the
 * workspace by member id. Creating and updating both go through `runCommand`, which is given a
 * callback that opens the same account again. The member id is kept in shared state when the
 * drawer opens, because an update is called with the observation number alone.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { fieldValue } from '../../../shared/elements.ts';
import { onSubmit } from '../../../shared/events.ts';
import { yuan } from '../../../shared/format.ts';
import { type Labels, labelOf } from '../../../shared/labels.ts';
import { compactYuan, formatDateTime, signedYuan, toDateTimeLocal, toIsoTime } from '../../format.ts';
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
import { cells, codeBadge, listOr, listRow, signTone, splitLine, toneOf } from '../../kit/pieces.ts';
import { hero, section, statusEntry, type TimelineEntry, timeline } from '../../kit/sections.ts';
import {
  alertTypeLabels,
  fundObservationStatusLabels,
  fundObservationTypeLabels,
  riskLabels,
  riskStatusLabels,
  statusLabels,
} from '../../labels.ts';
import { runCommand } from '../../session/commands.ts';
import { state, workspace } from '../../state.ts';
import { shownState } from '../../wording.ts';
import type { Activity, FundAccount, FundObservation, RiskAlert } from '../../workspace.ts';

const FUND_EVENTS_SHOWN = 8;

/**
 * Each entry is the target status, the button text and, optionally, a style. WATCHING as a target
 * from WATCHING records progress without a change of status.
 */
const WHILE_WATCHING: Transition[] = [
  ['WATCHING', '更新进展'],
  ['CANCELLED', '取消观察'],
  ['RESOLVED', '完成结案', 'primary'],
];
/**
 * RESOLVED and CANCELLED records share this one way back.
 */
const ONCE_CLOSED: Transition[] = [['WATCHING', '重新观察']];

/**
 * WATCHING is absent on purpose of the lookup: `updateFundObservation` falls back to a general
 * notice, for progress and for reopening alike.
 */
const CLOSING_NOTICES: Labels = { RESOLVED: '资金观察事项已结案', CANCELLED: '资金观察事项已取消' };

function accountHero(account: FundAccount): Markup {
  // An active member gets wording about the account; other statuses use the common labels.
  const status = account.member_status === 'ACTIVE' ? '账户正常' : statusLabels[account.member_status];
  return hero({
    tone: toneOf(account.risk_level),
    caption: `${account.fund_account} · ${account.region} ${account.city}`,
    tag: riskLabels[account.risk_level],
    headline: yuan(account.total_balance),
    text: '账户资金数据仅用于团队经营观察；当前团队长不能在此修改余额、冻结、交易状态或结算结果。',
    foot: `${account.member_role} · ${status}`,
  });
}

/**
 * Net flow is the one figure that can take a tone from its sign.
 */
function accountCells(account: FundAccount): Markup {
  return cells([
    ['可用资金', yuan(account.available_balance)],
    ['冻结资金', yuan(account.frozen_balance)],
    ['冻结占比', `${account.frozen_rate}%`],
    ['待结算', yuan(account.pending_settlement)],
    ['近30日净流入', signedYuan(account.net_flow_30d), signTone(account.net_flow_30d)],
    ['当前网体资金占比', `${account.scope_balance_share}%`],
  ]);
}

function alertRow(alert: RiskAlert): Markup {
  return listRow({
    className: 'risk-related-row',
    data: { 'data-open-risk': alert.alert_no },
    lead: codeBadge(riskLabels, alert.severity),
    title: alert.title,
    lines: [`${riskStatusLabels[alert.status]} · 更新 ${formatDateTime(alert.updated_at)}`],
    trail: html`<small>${labelOf(alertTypeLabels, alert.alert_type)}</small>`,
  });
}

/**
 * The owner starts out as the member whose scope is shown, and the review time is filled in
 * beforehand because it is required.
 */
function observationForm(): Markup {
  const { members, scope } = workspace();
  const fields = [
    selectField('观察类型', { name: 'observation_type' }, Object.entries(fundObservationTypeLabels)),
    dateTimeField('复核时间', { name: 'review_at', value: toDateTimeLocal(), required: true }),
    selectField('负责人', { name: 'owner_member_id' }, ownerChoices(members), scope.member_id),
    inputField('观察目标', {
      name: 'objective',
      minlength: 4,
      maxlength: 160,
      required: true,
      placeholder: '例如：核对大额流出用途与后续资金节奏',
    }),
    noteField('补充说明', { name: 'note', placeholder: '填写观察依据、需核对的材料或注意事项' }),
  ];
  return drawerForm('fund-observation-form', fields, '建立只读观察事项');
}

function conclusionBlock({ conclusion, closed_at, latest_note }: FundObservation): Markup {
  return html`<div class="record-result">
    <strong>处理结论</strong><p>${conclusion}</p><small>${formatDateTime(closed_at)} · ${latest_note}</small>
  </div>`;
}

/**
 * Several records can stand in one drawer, so the ids of the note and time fields end in the
 * observation number. `newReviewTime` and `updateFundObservation` build the same ids to read them.
 */
function updateBlock({ observation_no, status, review_at }: FundObservation): Markup {
  // A watched record offers its present review time for editing. A closed one gets a fresh
  // default, since its old time belongs to the finished round.
  const isWatched = status === 'WATCHING';
  const controls = [
    noteArea({
      id: `fund-observation-note-${observation_no}`,
      placeholder: '填写复核进展；结案、取消或重新观察时必须填写说明',
    }),
    dateTimeField(isWatched ? '下一复核时间' : '重新观察时间', {
      id: `fund-observation-review-${observation_no}`,
      value: isWatched ? toDateTimeLocal(review_at) : toDateTimeLocal(),
    }),
    transitionButtons(isWatched ? WHILE_WATCHING : ONCE_CLOSED, (target) => ({
      'data-fund-observation-status': target,
      'data-fund-observation-no': observation_no,
    })),
  ];
  return html`<div class="record-update">${controls}</div>`;
}

/**
 * The badge and the tone follow `shownState`, but `updateBlock` goes by the stored status, so the
 * buttons depend on the latter.
 */
function observationRecord(observation: FundObservation): Markup {
  const shown = shownState(observation);
  return html`<article class="record-card fund-observation-record ${toneOf(shown)}">
    ${splitLine(codeBadge(fundObservationStatusLabels, shown), fundObservationTypeLabels[observation.observation_type])}
    <h4>${observation.objective}</h4>
    <p>${observation.note || '未填写补充说明'}</p>
    ${splitLine(`负责人 ${observation.owner_name}`, `复核 ${formatDateTime(observation.review_at)}`)}
    ${observation.conclusion && conclusionBlock(observation)}
    ${updateBlock(observation)}
    ${timeline(observation.history.map((event) => statusEntry(fundObservationStatusLabels, event)))}
  </article>`;
}

function fundEventEntry({ event_type, title, amount, description, created_at }: Activity): TimelineEntry {
  return {
    tone: toneOf(event_type),
    title: `${title} · ${event_type === 'FUND_OUT' ? '−' : '+'}${compactYuan(amount)}`,
    texts: [description],
    time: created_at,
  };
}

function accountReview(account: FundAccount): MarkupValue {
  const data = workspace();
  // Works for alerts, observations and activities alike, as each carries a `member_id`.
  const isOwn = (record: { member_id: string }) => record.member_id === account.member_id;
  const alerts = data.alerts.filter(isOwn);
  const observations = data.fund_observations.filter(isOwn);
  // Activities cover more than money, so the prefix of the type picks out the fund events.
  const events = data.activities.filter((activity) => isOwn(activity) && activity.event_type.startsWith('FUND_'));
  return [
    accountHero(account),
    section('资金穿透口径', accountCells(account)),
    section('关联风险提醒', listOr(alerts, alertRow, '当前账户没有关联风险提醒'), `${alerts.length} 项`),
    section('建立资金观察事项', observationForm()),
    section(
      '连续观察台账',
      listOr(observations, observationRecord, '尚无资金观察记录，可从上方建立首次观察事项'),
      `${observations.length} 条`,
    ),
    section(
      '近期资金动态',
      timeline(events.slice(0, FUND_EVENTS_SHOWN).map(fundEventEntry), '当前账户暂无近期资金动态'),
    ),
  ];
}

/**
 * Also serves as the way back after a command, so it looks the account up afresh in the workspace
 * each time.
 */
export function openFund(memberId: string): void {
  const account = workspace().funds.find(({ member_id }) => member_id === memberId);
  // An unknown member leaves both the drawer and the remembered id as they were.
  if (!account) return;
  // Read by `updateFundObservation`, so it must be set whenever an account is shown.
  state.activeFundMemberId = memberId;
  showDrawer({
    eyebrow: 'CAPITAL ACCOUNT REVIEW',
    title: `${account.member_name} · 资金账户`,
    body: accountReview(account),
  });
  // Must follow `showDrawer`, which puts the form on the page. The member id is bound here and
  // need not be a field.
  onSubmit('fund-observation-form', (form) => createFundObservation(form, memberId));
}

function createFundObservation(form: HTMLFormElement, memberId: string): Promise<void> {
  const fields = formFields(form);
  // The converted `review_at` stands after the spread so that it replaces the local time as typed.
  return runCommand('POST /api/team/members/:memberId/fund-observations', {
    id: memberId,
    form,
    fields: { ...fields, review_at: toIsoTime(fields.review_at ?? '') },
    fallback: '资金观察事项建立失败',
    // Uses the id that was passed in, so it returns to this account even if another has been
    // opened since.
    reopen: () => openFund(memberId),
    notice: '资金观察事项已建立并进入复核台账',
  });
}

/** The field holds whole minutes, so the time that it was given must not come back as a new one. */
function newReviewTime(observationNo: string): string | null {
  const typed = fieldValue(`fund-observation-review-${observationNo}`);
  const observation = workspace().fund_observations.find(({ observation_no }) => observation_no === observationNo);
  // With a stored time of 10:30:45 the field shows 10:30, and leaving it there counts as
  // unchanged. The comparison is made only for a watched record, because the field of a closed one
  // was not filled from its stored time.
  const isUnchanged = observation?.status === 'WATCHING' && typed === toDateTimeLocal(observation.review_at);
  // An empty field and an untouched one both give null, so no new time is sent.
  return typed && !isUnchanged ? toIsoTime(typed) : null;
}

export function updateFundObservation(observationNo: string, status: string, form: Element): Promise<void> {
  // Taken before the request starts, so that the callback reopens the account in which the button
  // was pressed.
  const memberId = state.activeFundMemberId;
  // A review time goes along only if the target is WATCHING; closing sends null whatever the field
  // holds. The note is read from the field of this record.
  return runCommand('PATCH /api/team/fund-observations/:observationNo', {
    id: observationNo,
    form,
    body: {
      status,
      note: fieldValue(`fund-observation-note-${observationNo}`),
      review_at: status === 'WATCHING' ? newReviewTime(observationNo) : null,
    },
    fallback: '资金观察状态更新失败',
    reopen: () => openFund(memberId),
    notice: CLOSING_NOTICES[status] ?? '资金观察进展已更新',
  });
}
