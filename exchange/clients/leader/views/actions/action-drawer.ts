/*
 * Builds the drawer of one task and sends the status changes made in it. `openAction` looks the
 * task up in the loaded document and hands the markup of `taskWorkflow` to the drawer.
 * `updateActionStatus` goes through `runCommand`, which reloads the document and then calls
 * `openAction` again, so the drawer shows the served task and not a local edit.
 */
import type { MarkupValue } from '#runtime/markup.ts';
import { fieldValue } from '../../../shared/elements.ts';
import { labelOf } from '../../../shared/labels.ts';
import { showDrawer } from '../../frame/drawer.ts';
import { noteArea, type Transition, transitionButtons } from '../../kit/fields.ts';
import { cells, toneOf } from '../../kit/pieces.ts';
import { hero, section, statusEntry, timeline } from '../../kit/sections.ts';
import { actionPriorityLabels, actionStatusLabels } from '../../labels.ts';
import { runCommand } from '../../session/commands.ts';
import { workspace } from '../../state.ts';
import { actionDueLabel, actionSourceLabel } from '../../wording.ts';
import type { ActionTask } from '../../workspace.ts';

const COMPLETE: Transition = ['COMPLETED', '标记完成', 'primary'];

const TRANSITIONS: Record<ActionTask['status'], Transition[]> = {
  TODO: [['IN_PROGRESS', '开始处理'], COMPLETE],
  IN_PROGRESS: [['TODO', '退回待办'], COMPLETE],
  COMPLETED: [['TODO', '重新打开']],
};

/**
 * The tone follows the spread, so it replaces any tone that `statusEntry` may bring.
 */
function taskWorkflow(task: ActionTask): MarkupValue {
  const history = task.history.map((event) => ({
    ...statusEntry(actionStatusLabels, event),
    tone: event.to_status === 'COMPLETED' ? 'complete' : '',
  }));
  return [
    hero({
      tone: toneOf(task.priority),
      caption: actionSourceLabel(task),
      tag: actionPriorityLabels[task.priority],
      headline: task.title,
      text: task.description,
      foot: `${task.task_id} · ${task.scope_name}网体`,
    }),
    section(
      '责任与时限',
      cells([
        ['当前状态', actionStatusLabels[task.status]],
        ['完成时限', actionDueLabel(task), task.is_overdue ? 'danger' : ''],
        ['责任人', task.owner_name],
        ['责任角色', task.owner_role],
        ['任务来源', actionSourceLabel(task)],
        ['来源编号', task.source_ref || '—'],
      ]),
    ),
    section('处理记录', [
      noteArea({ id: 'action-note', placeholder: '填写本次进展；标记完成时必须填写处理结果' }),
      transitionButtons(TRANSITIONS[task.status], (status) => ({
        'data-action-status': status,
        'data-action-id': task.task_id,
      })),
    ]),
    section('状态历史', timeline(history, '暂无处理记录')),
  ];
}

/**
 * An id that the loaded document does not hold opens nothing.
 */
export function openAction(taskId: string): void {
  const task = workspace().actions.find(({ task_id }) => task_id === taskId);
  if (task) showDrawer({ eyebrow: 'ACTION WORKFLOW', title: task.title, body: taskWorkflow(task) });
}

/**
 * The note is read by element id when the command starts, so that id must stay the same as the one
 * given to `noteArea`. `form` is not a source of values here: the body holds only the scope's id,
 * the status and the note.
 */
export function updateActionStatus(taskId: string, status: string, form: Element): Promise<void> {
  return runCommand('PATCH /api/team/actions/:taskId', {
    id: taskId,
    form,
    body: { status, note: fieldValue('action-note') },
    fallback: '任务状态更新失败',
    reopen: () => openAction(taskId),
    notice: `任务已更新为${labelOf(actionStatusLabels, status)}`,
  });
}
