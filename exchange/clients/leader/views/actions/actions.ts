/*
 * Draws the view of team tasks: summary cards, goals, the load of the task owners and a board with
 * one column per status. `renderActions` fills all of it from the loaded workspace, taking the
 * totals as served in `action_center`. The board alone depends on the search box and the selects,
 * which `actionMatches` reads from the page on each call, so `renderBoard` can run by itself after
 * a filter changes.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { controlValue, draw, setText } from '../../../shared/elements.ts';
import { matchesKeyword } from '../../../shared/filters.ts';
import { labelOf } from '../../../shared/labels.ts';
import { shareOfLargest } from '../../../shared/numbers.ts';
import { bar, twoLines } from '../../../shared/pieces.ts';
import { passesSelect } from '../../kit/controls.ts';
import {
  avatar,
  badge,
  codeBadge,
  drawCards,
  listOr,
  listRow,
  person,
  type SummaryCard,
  splitLine,
  toned,
  toneOf,
  warningIf,
} from '../../kit/pieces.ts';
import { actionPriorityLabels, actionStatusLabels, goalLabels } from '../../labels.ts';
import { workspace } from '../../state.ts';
import { actionDueLabel, actionSourceKey, actionSourceLabel, goalDisplay } from '../../wording.ts';
import type { ActionTask, Goal } from '../../workspace.ts';

const OWNERS_SHOWN = 6;

/**
 * Ties each status to the elements of its column. A status without an entry would still be counted
 * in the board's total but shown in no column.
 */
const BOARD = [
  { status: 'TODO', countId: 'action-todo-count', listId: 'action-todo-list' },
  { status: 'IN_PROGRESS', countId: 'action-progress-count', listId: 'action-progress-list' },
  { status: 'COMPLETED', countId: 'action-completed-count', listId: 'action-completed-list' },
] as const;

function summaryCards(): SummaryCard[] {
  const { active, todo, in_progress, due_soon, overdue, completion_rate, completed, total } = workspace().action_center;
  const overdueNote = overdue > 0 ? '需优先升级跟进' : '当前没有逾期任务';
  return [
    { mark: '行', label: '当前行动', value: active, unit: '项', note: `${todo} 项待启动`, tone: 'primary' },
    { mark: '进', label: '进行中', value: in_progress, unit: '项', note: `${due_soon} 项两日内到期` },
    { mark: '期', label: '已逾期', value: overdue, unit: '项', note: overdueNote, tone: warningIf(overdue) },
    { mark: '成', label: '任务完成率', value: completion_rate, unit: '%', note: `${completed}/${total} 项已留痕` },
  ];
}

function goalGapRow(goal: Goal): Markup {
  // A goal that is passed leaves no negative gap: with a target of 100 and a current value of 130,
  // the difference of -30 becomes 0. The progress shown beside it is the served figure and is not
  // derived from this gap.
  const gap = Math.max(0, goal.target_value - goal.current_value);
  return listRow({
    title: labelOf(goalLabels, goal.goal_type),
    lines: [`${goal.period_label} · 尚差 ${goalDisplay(goal, gap)}`],
    trail: html`<strong>${goal.progress}%</strong>`,
    foot: bar(goal.progress),
  });
}

/**
 * Bars compare the owners' active tasks with each other. The scale and the count are taken from
 * the full list, before it is cut to the first six in served order, so the count may exceed the
 * rows on show.
 */
function renderOwnerLoad(): void {
  const { owners } = workspace().action_center;
  const share = shareOfLargest(owners, (owner) => owner.active);
  const ownerRow = (owner: (typeof owners)[number]) =>
    listRow({
      lead: avatar(owner),
      title: owner.member_name,
      lines: [owner.member_role],
      trail: twoLines(`${owner.active} 进行中`, `${owner.completed} 已完成`),
      foot: bar(share(owner), 'success'),
    });
  setText('action-owner-count', `${owners.length} 位责任人`);
  draw('action-owner-list', listOr(owners.slice(0, OWNERS_SHOWN), ownerRow, '当前范围暂无责任人任务'));
}

/**
 * A task must pass the keyword and both selects. The keyword looks at the title, description,
 * owner, scope and source label, but not at the task's id.
 */
function actionMatches(task: ActionTask): boolean {
  const searched = [task.title, task.description, task.owner_name, task.scope_name, actionSourceLabel(task)];
  return (
    matchesKeyword(controlValue('action-search'), searched) &&
    passesSelect('action-priority-filter', task.priority) &&
    passesSelect('action-source-filter', actionSourceKey(task))
  );
}

/**
 * Overdue is tested first, so a task that carries both flags gets only the overdue tone.
 */
function urgencyTone(task: ActionTask): string {
  if (task.is_overdue) return 'overdue';
  return task.is_due_soon ? 'due-soon' : '';
}

function actionTaskCard(task: ActionTask): Markup {
  const tones = `${toneOf(task.priority)} ${urgencyTone(task)}`;
  const source = badge(actionSourceLabel(task), `source-chip ${toneOf(actionSourceKey(task))}`);
  const due = actionDueLabel(task);
  return html`<button type="button" class="tile action-task-card ${tones}" data-action-task-id="${task.task_id}">
    ${splitLine(source, codeBadge(actionPriorityLabels, task.priority))}
    <h4>${task.title}</h4>
    <p>${task.description}</p>
    ${person({ member_name: task.owner_name }, `${task.scope_name}网体 · ${task.owner_role}`)}
    ${splitLine(task.task_id, task.is_overdue ? toned(due, 'late') : due)}
  </button>`;
}

/**
 * Filters once, then splits the result by status, so the column counts add up to the total below.
 * With 2 to do, 1 in progress and 4 completed after filtering, the total reads 7.
 */
function renderBoard(): void {
  const matching = workspace().actions.filter(actionMatches);
  for (const { status, countId, listId } of BOARD) {
    const tasks = matching.filter((task) => task.status === status);
    setText(countId, String(tasks.length));
    draw(listId, listOr(tasks, actionTaskCard, `当前筛选下暂无${actionStatusLabels[status]}任务`));
  }
  setText('action-filter-count', `共 ${matching.length} 项任务`);
}

/**
 * The chip and the cards use the served totals, which stay the same whatever the board's filters
 * hide.
 */
export function renderActions(): void {
  const { action_center, goals } = workspace();
  setText('action-summary-chip', `${action_center.active} 项待推进 · ${action_center.overdue} 项逾期`);
  drawCards('action-summary', summaryCards());
  draw('action-goal-list', goals.map(goalGapRow));
  renderOwnerLoad();
  renderBoard();
}
