/*
 * Fills the work item dialog from the item selected in the store: facts, controls, evidence cards
 * and the two trails. It can run again while the dialog is open; the caller then passes the item
 * as shown before, and comparing it with the fields tells untouched values from edited ones.
 * Review notes are carried over separately, because the evidence markup is rebuilt each time. The
 * completion gate is evaluated after the controls are filled, and again whenever the status choice
 * changes.
 */
import { setMarkup } from '#runtime/markup.ts';
import type { WorkStatus } from '../../../../backend/db/schema/work-items.ts';
import {
  byId,
  controlValue,
  draw,
  queryAll,
  setControlValue,
  setDisabled,
  setShown,
  setText,
  setTexts,
} from '../../../shared/elements.ts';
import { number } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { facts } from '../../../shared/pieces.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import type { Administrator } from '../../frame/store.ts';
import { isTerminal, WORK_ITEM_CATEGORY, WORK_ITEM_ROLE, WORK_ITEM_SLA } from '../../frame/work-labels.ts';
import { EVIDENCE_REMEDIATION_STATUS, evidenceCards } from './evidence-card.ts';
import { REFERENCE_JUMPS } from './reference-jumps.ts';
import { drawTrail } from './trail.ts';
import { assigneeName, referenceText, type WorkItemDetail } from './work-item.ts';
import { eventEntry } from './work-item-events.ts';

type Fact = [caption: string, value: string];

/**
 * The moves offered from each status. An ended item can only be reopened, and a blocked one has to
 * return to IN_PROGRESS before it can be completed.
 */
const NEXT_STATUSES: Record<WorkStatus, readonly string[]> = {
  OPEN: ['IN_PROGRESS', 'CANCELLED'],
  IN_PROGRESS: ['OPEN', 'BLOCKED', 'COMPLETED', 'CANCELLED'],
  BLOCKED: ['IN_PROGRESS', 'CANCELLED'],
  COMPLETED: ['OPEN'],
  CANCELLED: ['OPEN'],
};

/**
 * An item without a remediation context adds no rows, so the result can be spread into the
 * overview unconditionally.
 */
function remediationFacts({ remediation_context: context }: WorkItemDetail): Fact[] {
  if (!context) return [];
  return [
    ['整改阶段', labelOf(EVIDENCE_REMEDIATION_STATUS, context.status)],
    ['原证据任务', context.source_work_no],
    ['触发核验', context.triggered_review_no],
  ];
}

function overviewOf(item: WorkItemDetail): Fact[] {
  const { evidence_count: evidence, evidence_remediation_open_count: remediations } = item;
  return [
    ['任务编号', item.work_no],
    ['负责角色', labelOf(WORK_ITEM_ROLE, item.owner_role)],
    ['优先级', item.priority],
    ['处理人', assigneeName(item.assignee)],
    ['分类', labelOf(WORK_ITEM_CATEGORY, item.category)],
    ['关联对象', referenceText(item) || '—'],
    ...remediationFacts(item),
    ['任务来源', item.auto_managed ? '业务自动同步' : '人工创建'],
    ['证据快照', `${number(evidence)} 份`],
    ['证据核验', evidence > 0 ? `${number(item.evidence_verified_count)}/${number(evidence)} 已通过` : '—'],
    ['待处理整改', remediations > 0 ? `${number(remediations)} 项` : '—'],
    ['创建人', item.created_by],
    ['首响时限', dateTime(item.response_due_at)],
    ['首次响应', dateTime(item.first_claimed_at)],
    ['SLA 状态', labelOf(WORK_ITEM_SLA, item.sla_state)],
    ['升级时间', dateTime(item.escalated_at)],
    ['截止时间', dateTime(item.due_at)],
  ];
}

/**
 * The two refusals come first and override the table. A remediation task in IN_PROGRESS offers
 * OPEN, BLOCKED and COMPLETED but not CANCELLED; once its context is RESOLVED, OPEN is refused as
 * well. The current status is otherwise selectable, so the control can display it.
 */
function isSelectable(item: WorkItemDetail, status: string): boolean {
  if (status === 'CANCELLED' && item.reference_type === 'EVIDENCE_REMEDIATION') return false;
  if (status === 'OPEN' && item.remediation_context?.status === 'RESOLVED') return false;
  return status === item.status || (NEXT_STATUSES[item.status] ?? []).includes(status);
}

/** A field that still holds the value `shown` before follows the stored one; another holds what somebody is typing. */
function refill(id: string, stored: string, shown: string | undefined): void {
  // If the field showed "a" and still reads "a", a stored "b" replaces it; if it now reads "ac",
  // it is kept. Passing undefined for `shown` forces the stored value.
  if (shown === undefined || controlValue(id).trim() === shown) setControlValue(id, stored);
}

function renderControls(item: WorkItemDetail, me: Administrator | undefined, shown: WorkItemDetail | undefined): void {
  for (const option of queryAll<HTMLOptionElement>('option', byId('work-item-status'))) {
    setDisabled(option, !isSelectable(item, option.value));
  }
  // A status picked earlier may no longer be allowed after the item changed. In that case
  // undefined is passed on, so the control returns to the stored status instead of keeping a
  // disabled choice.
  const canKeepChoice = isSelectable(item, controlValue('work-item-status'));
  refill('work-item-status', item.status, canKeepChoice ? shown?.status : undefined);
  refill('work-item-resolution', item.resolution, shown?.resolution);

  const isMine = item.assignee === me?.username;
  const jump = REFERENCE_JUMPS[item.reference_type];
  // One button both claims and releases, so it is offered for the administrator's own or unclaimed
  // items and hidden when somebody else holds the item or it has ended.
  setShown('work-item-claim-button', !isTerminal(item.status) && (isMine || !item.assignee));
  setShown('work-item-reference-button', jump !== undefined);
  setTexts({
    'work-item-claim-button': isMine ? '释放任务' : '认领任务',
    'work-item-reference-button': jump?.label ?? '打开关联业务',
    'work-item-save-button': isTerminal(item.status) ? '保存 / 重新打开' : '保存处理状态',
  });
}

/**
 * Open remediations are reported first, even where evidence is not required. This yields the
 * wording and tone alone; the save button is governed by `updateWorkItemCompletionGate`.
 */
function evidenceGate(item: WorkItemDetail): [tone: string, text: string] {
  const remediations = item.evidence_remediation_open_count;
  if (remediations > 0) return ['blocked', `${number(remediations)} 项整改尚未闭环`];
  if (!item.evidence_required) return ['optional', '核验签署将进入证据包'];
  return item.evidence_ready ? ['ready', '闭环门禁已满足'] : ['blocked', '审计任务须逐份核验后闭环'];
}

/**
 * A function and not a stored list, because the fields have to be looked up again after the markup
 * is rebuilt.
 */
const reviewNotes = () => queryAll<HTMLTextAreaElement>('[data-evidence-review-note]', byId('work-item-evidence-list'));

function renderEvidence(item: WorkItemDetail, me: Administrator | undefined, keepNotes: boolean): void {
  const [tone, text] = evidenceGate(item);
  setShown('work-item-evidence-section', item.evidence.length > 0);
  setText('work-item-evidence-count', `${number(item.evidence_verified_count)}/${number(item.evidence.length)} 已核验`);
  setText('work-item-evidence-gate', text);
  byId('work-item-evidence-gate').className = `evidence-gate ${tone}`;
  // Typed notes must be collected before the next line replaces the fields. They are keyed by
  // snapshot id, so a note finds its card even if the order changes.
  const typed = new Map(reviewNotes().map((field) => [field.dataset.evidenceReviewNote, field.value]));
  setMarkup(byId('work-item-evidence-list'), evidenceCards(item, me));
  // On a first showing the notes are not restored, so text typed for a previous item cannot land
  // here. A field that was not there before starts empty.
  if (keepNotes) for (const field of reviewNotes()) field.value = typed.get(field.dataset.evidenceReviewNote) ?? '';
}

/** An audit task cannot be completed before all of its evidence is verified. */
export function updateWorkItemCompletionGate({ store: { selectedWorkItem: item } }: AdminContext): void {
  if (!item) return;
  // Just the choice of COMPLETED is held back; with required evidence still unverified, the other
  // statuses can be saved.
  const isBlocked = controlValue('work-item-status') === 'COMPLETED' && item.evidence_required && !item.evidence_ready;
  setDisabled('work-item-save-button', isBlocked);
  byId('work-item-save-button').setAttribute('title', isBlocked ? '请先完成每份证据的有效核验' : '');
}

/** `shown` is the item as the open dialog has shown it so far; what was typed there since stays. */
export function renderWorkItemDialog(admin: AdminContext, shown?: WorkItemDetail): void {
  const { selectedWorkItem: item, me } = admin.store;
  if (!item) return;
  setText('work-item-dialog-title', item.title);
  draw('work-item-overview', facts(overviewOf(item)));
  setText('work-item-description', item.description || '未填写任务说明。');
  renderControls(item, me, shown);
  renderEvidence(item, me, shown !== undefined);
  // Has to follow `renderControls`, which may have changed the status: setting a control's value
  // from code fires no change event, so the listener would not update the save button.
  updateWorkItemCompletionGate(admin);

  // The author takes the place of the title, since a note has no heading of its own.
  const notes = item.notes.map(({ author, created_at, note }) => ({ title: author, time: created_at, note }));
  drawTrail('work-item-event', item.events.map(eventEntry), '尚无责任链轨迹');
  drawTrail('work-item-note', notes, '尚无处理记录');
}
