/*
 * Draws the task table, its metrics and the bulk-claim selection from the work items in the store.
 * Rows pass through the search box and select controls first and then through the chosen scope;
 * the metrics skip both and count the whole store. One rule for who may claim an item decides
 * which rows get a tick box, what "select all" covers and which selected numbers survive a redraw.
 * The selection lives in the store as a set of work numbers, so it outlasts the markup, and each
 * render prunes it to the rows that can be claimed.
 */
import { html, type MarkupValue } from '#runtime/markup.ts';
import { byId, controlValue, draw, setDisabled, setText } from '../../../shared/elements.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { attributes, drawMetrics, pill, rowButton } from '../../../shared/pieces.ts';
import { bodyRows, type Columns, headings } from '../../../shared/table.ts';
import type { AdminContext } from '../../frame/context.ts';
import type { Store } from '../../frame/store.ts';
import { isTerminal, WORK_ITEM_CATEGORY, WORK_ITEM_ROLE } from '../../frame/work-labels.ts';
import {
  assigneeName,
  priorityTag,
  referenceText,
  type WorkItem,
  workItemSlaMarkup,
  workStatusPill,
} from './work-item.ts';

const isUnclaimed = (item: WorkItem) => !item.assignee && !isTerminal(item.status);
/**
 * The level alone is not enough: an ended item can still carry a level above 0 and must not count
 * as escalated.
 */
const isEscalated = (item: WorkItem) => item.escalation_level > 0 && !isTerminal(item.status);
/**
 * Ended items pass this test too, so the MINE scope lists them, while the metrics add their own
 * check to leave them out.
 */
const isMine = (item: WorkItem, { me }: Store) => item.assignee === me?.username;

/**
 * Keyed by the value of the scope control. A value without an entry means no narrowing, which is
 * why the type is partial.
 */
const SCOPES: Partial<Record<string, (item: WorkItem, store: Store) => boolean>> = {
  MINE: isMine,
  UNASSIGNED: isUnclaimed,
  OVERDUE: (item) => item.overdue,
  ESCALATED: isEscalated,
};

/**
 * A SUPER_ADMIN may claim whatever is unclaimed; others need the item to be open to ALL or owned
 * by their own role. An item that ended or has an assignee is refused for everybody.
 */
function canClaimWorkItem({ me }: Store, item: WorkItem): boolean {
  return isUnclaimed(item) && (me?.role === 'SUPER_ADMIN' || item.owner_role === 'ALL' || item.owner_role === me?.role);
}

function titleCell(item: WorkItem): MarkupValue {
  const reference = referenceText(item);
  return [
    html`<div class="task-title"><strong>${item.title}</strong>${item.auto_managed ? pill('自动', 'active') : null}</div>`,
    html`<small>${item.work_no}</small>`,
    reference && html`<small class="reference-tag">${reference}</small>`,
  ];
}

/**
 * Zero evidence or remediations leave `false` in the list, and the filter drops it before joining.
 * Three notes and 2 of 5 snapshots verified, with no open remediation, give "3 记录 · 2/5 核验".
 */
function recordsCell(item: WorkItem): MarkupValue {
  const { evidence_count: evidence, evidence_remediation_open_count: remediations } = item;
  const counts = [
    `${number(item.note_count)} 记录`,
    evidence > 0 && `${number(item.evidence_verified_count)}/${number(evidence)} 核验`,
    remediations > 0 && `${number(remediations)} 整改`,
  ];
  return html`${number(item.event_count)} 轨迹<small>${counts.filter(Boolean).join(' · ')}</small>`;
}

/**
 * Both variants carry the same marker and open the same dialog; they differ in label and style.
 */
function openButton({ status, work_no }: WorkItem): MarkupValue {
  const marker = { 'data-open-work-item': work_no };
  return status === 'COMPLETED' ? rowButton('查看', marker) : rowButton('处理', marker, 'approve');
}

/**
 * The test is the one behind `claimableNumbers`, so the boxes on screen and the numbers that
 * "select all" covers agree. The tick comes from the store, which lets it survive a redraw.
 */
function tickBox(store: Store, item: WorkItem): MarkupValue {
  if (!canClaimWorkItem(store, item)) return null;
  return html`<input type="checkbox"${attributes({
    'data-select-work-item': item.work_no,
    'aria-label': `选择 ${item.title}`,
    checked: store.selectedWorkItemNos.has(item.work_no),
  })}>`;
}

/**
 * The keys are the heading texts and their order is the column order, for the head as well as the
 * rows.
 */
const COLUMNS: Columns<WorkItem> = {
  '任务 / 关联对象': titleCell,
  分类: (item) => labelOf(WORK_ITEM_CATEGORY, item.category),
  优先级: (item) => priorityTag(item.priority),
  负责角色: (item) => labelOf(WORK_ITEM_ROLE, item.owner_role),
  处理人: (item) => assigneeName(item.assignee),
  状态: (item) => workStatusPill(item.status),
  'SLA / 截止': workItemSlaMarkup,
  '轨迹 / 记录': recordsCell,
  操作: openButton,
};

/** The head is written once, after the tick box that the page holds. */
export function drawTaskHeadings(): void {
  // This appends, so a second call would repeat the headings; the view calls it once while
  // binding.
  byId('task-table-head').insertAdjacentHTML('beforeend', String(headings(COLUMNS)));
}

function matchingItems(store: Store): readonly WorkItem[] {
  const rows = filterRows(store.workItems, {
    search: [
      'task-search',
      (item) => [item.work_no, item.title, item.description, item.reference_type, item.reference_no, item.assignee],
    ],
    selects: {
      'task-status': (item) => item.status,
      'task-priority': (item) => item.priority,
      'task-source': (item) => (item.auto_managed ? 'AUTO' : 'MANUAL'),
    },
  });
  // The scope is applied apart from the selects because its tests may need the store, as MINE does
  // to know the current administrator.
  const isInScope = SCOPES[controlValue('task-scope')];
  return isInScope ? rows.filter((item) => isInScope(item, store)) : rows;
}

/** The numbers of the rows that have a tick box under the present filters. */
export function claimableNumbers(store: Store, rows = matchingItems(store)): string[] {
  // Called without rows, it reads the filter controls afresh; the renderer passes the rows it has
  // already matched.
  return rows.filter((item) => canClaimWorkItem(store, item)).map((item) => item.work_no);
}

function renderTaskMetrics(store: Store): void {
  const count = (test: (item: WorkItem) => boolean) => store.workItems.filter(test).length;
  const inStatus = (status: WorkItem['status']) => number(count((item) => item.status === status));
  // An item of mine that is blocked also counts here, so this number can exceed the IN_PROGRESS
  // total that it annotates.
  const mine = count((item) => isMine(item, store) && !isTerminal(item.status));
  const overdue = count((item) => item.overdue);
  const escalated = count(isEscalated);
  drawMetrics('task-metric-grid', [
    { label: '待认领', value: inStatus('OPEN'), note: '尚未进入处理流程', icon: '待' },
    { label: '处理中', value: inStatus('IN_PROGRESS'), note: `${number(mine)} 项由我负责`, icon: '办' },
    {
      label: '已逾期',
      value: number(overdue),
      note: overdue > 0 ? '需要优先处置' : '当前时效正常',
      icon: '急',
      attention: overdue > 0,
    },
    {
      label: 'SLA 升级',
      value: number(escalated),
      note: escalated > 0 ? '已通知超级管理员关注' : '没有升级事项',
      icon: '升',
    },
  ]);
}

/** Only what can be seen and claimed stays selected. */
function renderSelection(store: Store, claimable: readonly string[]): void {
  // Pruning comes first: it keeps the selected count within the claimable count, which the
  // comparisons below rely on. A tick hidden by a filter is dropped and does not return when the
  // filter is cleared.
  store.selectedWorkItemNos = new Set([...store.selectedWorkItemNos].filter((workNo) => claimable.includes(workNo)));
  const selected = store.selectedWorkItemNos.size;
  const selectAll = byId<HTMLInputElement>('task-select-all');
  // With 5 claimable rows, 5 selected tick the box, 2 make it indeterminate and 0 clear both
  // states. The check for more than zero keeps an empty list from showing as fully selected.
  selectAll.checked = selected > 0 && selected === claimable.length;
  selectAll.indeterminate = selected > 0 && selected < claimable.length;
  setDisabled(selectAll, claimable.length === 0);
  setDisabled('task-bulk-claim', selected === 0);
  setText('task-bulk-claim', selected > 0 ? `认领所选 ${number(selected)} 项` : '批量认领');
}

/**
 * The rows are matched once and shared, so selection, count and table describe the same list. The
 * tick box column is added here because it needs the store, which the shared columns do not
 * receive.
 */
export function renderWorkItems({ store }: AdminContext): void {
  const rows = matchingItems(store);
  const columns = { '': (item: WorkItem) => tickBox(store, item), ...COLUMNS };
  renderTaskMetrics(store);
  renderSelection(store, claimableNumbers(store, rows));
  setText('task-count', `${number(rows.length)} 项任务`);
  draw('task-table', bodyRows({ columns, rows, empty: '没有匹配的角色任务' }));
}
