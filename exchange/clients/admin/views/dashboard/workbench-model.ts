/** What the workbench shows, and the part of it that is the same for every role. */

import type { Metric } from '../../../shared/pieces.ts';
import type { FormType } from '../../forms/catalogue.ts';
import { dateTime } from '../../frame/format.ts';
import type { ViewId } from '../../frame/roles.ts';
import type { Administrator, Store } from '../../frame/store.ts';
import { isTerminal } from '../../frame/work-labels.ts';

/**
 * Each name must have an entry in the command table of workbench.ts; a click on a name without one
 * does nothing.
 */
export type WorkbenchCommand = 'health' | 'backup' | 'export';

/** Where a button leads. Each field becomes the button's `data-workbench-…` attribute of that name. */
export type Destination =
  | { task: string }
  | { approval: string }
  | { action: FormType }
  | { command: WorkbenchCommand }
  | { view: ViewId; anchor?: string };

export interface WorkbenchTask {
  /**
   * Also written as a CSS class on the task button, so a new tone needs a matching style.
   */
  tone: 'high' | 'medium' | 'success';
  title: string;
  detail: string;
  to: Destination;
}

export interface WorkbenchAction {
  label: string;
  note: string;
  to: Destination;
}

export interface WorkbenchModel {
  kicker: string;
  title: string;
  subtitle: string;
  stats: Metric[];
  /**
   * The array order is the display order, and its length is the task count shown in the workbench
   * heading.
   */
  tasks: WorkbenchTask[];
  actions: WorkbenchAction[];
}

export const HANDOVER_ACTION: WorkbenchAction = {
  label: '进入交接班',
  note: '交班快照与接班确认',
  to: { view: 'handovers' },
};

function urgencyOf({ priority, overdue }: Store['workItems'][number]): WorkbenchTask['tone'] {
  // Being overdue outranks the priority: an overdue P3 item is high, while a P1 item that is still
  // on time is medium.
  if (priority === 'P0' || overdue) return 'high';
  return priority === 'P1' ? 'medium' : 'success';
}

function workItemTasks({ workItems }: Store): WorkbenchTask[] {
  // Finished items are dropped before the cut, so they never use up one of the three places.
  return workItems
    .filter((item) => !isTerminal(item.status))
    .slice(0, 3)
    .map((item) => ({
      tone: urgencyOf(item),
      title: item.title,
      detail: `${item.work_no} · ${item.assignee || '待认领'}${item.overdue ? ' · 已逾期' : ''}`,
      to: { task: item.work_no },
    }));
}

/**
 * A super administrator sees whichever current shift comes first in the store, anybody's; others
 * see only a shift assigned to them. A shift in handover is raised to high because it waits for
 * someone to act.
 */
function shiftTasks({ shiftSchedules }: Store, me: Administrator): WorkbenchTask[] {
  return shiftSchedules
    .filter(({ status }) => status === 'ACTIVE' || status === 'HANDOVER')
    .filter(({ assignee }) => me.role === 'SUPER_ADMIN' || assignee === me.username)
    .slice(0, 1)
    .map(({ status, shift_label, assignee, start_at, end_at }) => ({
      tone: status === 'HANDOVER' ? 'high' : 'success',
      title: status === 'HANDOVER' ? `班次待交接：${shift_label}` : `当前值班：${shift_label}`,
      detail: `${assignee} · ${dateTime(start_at)} 至 ${dateTime(end_at)}`,
      to: { view: 'handovers' },
    }));
}

/**
 * Sheets the user can accept are worded as waiting for confirmation. A super administrator also
 * sees open sheets that only others can accept, worded as merely open. One overdue or escalated
 * task in the sheet is enough to make it high.
 */
function handoverTasks({ shiftHandovers }: Store, me: Administrator): WorkbenchTask[] {
  return shiftHandovers
    .filter((sheet) => sheet.status === 'OPEN' && (sheet.can_accept || me.role === 'SUPER_ADMIN'))
    .slice(0, 2)
    .map((sheet) => ({
      tone: sheet.overdue_task_count || sheet.escalated_task_count ? 'high' : 'medium',
      title: sheet.can_accept ? `待确认交接：${sheet.shift_label}` : `开放交接：${sheet.shift_label}`,
      detail: `${sheet.from_user} → ${sheet.to_user || '同角色接班人'} · ${sheet.open_task_count} 项任务`,
      to: { view: 'handovers' },
    }));
}

/** The tasks that head every role's list. */
export function commonTasks(store: Store, me: Administrator): WorkbenchTask[] {
  // Work items come first, then the shift, then handovers. With the caps above this adds at most 3
  // + 1 + 2 = 6 tasks ahead of a role's own.
  return [...workItemTasks(store), ...shiftTasks(store, me), ...handoverTasks(store, me)];
}
