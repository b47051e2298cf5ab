/*
 * Draws the role workbench and carries out its buttons. The model built for the signed-in
 * administrator gives the texts, figures, tasks and actions, and each destination in it is written
 * onto its button as data attributes. One set of click handlers, keyed by those same attribute
 * names, turns them back into opening a record, a form or a view, or running a command. The
 * attribute names are thus the contract between drawing and clicking.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { draw, findById, setTexts } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { labelOf } from '../../../shared/labels.ts';
import { drawMetrics, emptyBlock, pill, twoLines } from '../../../shared/pieces.ts';
import { timeOfDay } from '../../../shared/time.ts';
import type { FormType } from '../../forms/catalogue.ts';
import { openNewForm } from '../../forms/form-dialog.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { exportCurrentData } from '../../frame/exports.ts';
import { PERMISSION_LABELS } from '../../frame/labels.ts';
import { openRecord, scrollToCard, switchView } from '../../frame/navigation.ts';
import type { ViewId } from '../../frame/roles.ts';
import type { Administrator } from '../../frame/store.ts';
import { createBackup, runHealthCheck } from '../system/commands.ts';
import { roleWorkbenchModel } from './role-desks.ts';
import type { Destination, WorkbenchAction, WorkbenchTask } from './workbench-model.ts';

/** Lets the new view reach the host before it is asked to scroll there. */
const ANCHOR_DELAY_MS = 80;

/**
 * Keyed by plain string because the name comes back from a DOM attribute. The optional call in the
 * click handler lets an unknown name pass without effect.
 */
const COMMANDS: Partial<Record<string, (admin: AdminContext) => unknown>> = {
  health: runHealthCheck,
  backup: createBackup,
  export: exportCurrentData,
};

function markersOf(destination: Destination): MarkupValue {
  // The leading space separates the attribute from the quote before it. A destination with view
  // system and anchor admin-user-table yields two attributes, data-workbench-view and
  // data-workbench-anchor.
  return Object.entries(destination).map(([kind, value]) => html` data-workbench-${kind}="${value}"`);
}

function taskButton({ tone, title, detail, to }: WorkbenchTask): Markup {
  return html`
    <button type="button" class="workbench-task ${tone}"${markersOf(to)}>
      <span>${twoLines(title, detail)}</span><b>处理 →</b>
    </button>`;
}

function actionButton({ label, note, to }: WorkbenchAction): Markup {
  return html`<button type="button" class="workbench-action"${markersOf(to)}>${twoLines(label, note)}</button>`;
}

function permissionChips({ permissions }: Administrator): MarkupValue {
  const codes: readonly string[] = permissions;
  // The wildcard covers all other codes, so it is shown as a single chip in place of the full
  // list.
  return (codes.includes('*') ? ['*'] : codes).map((code) => pill(labelOf(PERMISSION_LABELS, code)));
}

export function renderRoleWorkbench({ store }: AdminContext): void {
  // The model needs an administrator for the role and permissions, so until one is known nothing
  // is redrawn.
  if (!store.me) return;
  const { kicker, title, subtitle, stats, tasks, actions } = roleWorkbenchModel(store, store.me);
  setTexts({
    'workbench-kicker': kicker,
    'workbench-title': title,
    'workbench-subtitle': subtitle,
    'workbench-updated': `更新于 ${timeOfDay()}`,
    'workbench-task-count': `${tasks.length} 项`,
  });
  drawMetrics('workbench-stats', stats);
  draw('workbench-tasks', tasks.length > 0 ? tasks.map(taskButton) : emptyBlock('当前没有紧急待办，可以继续例行巡检'));
  draw('workbench-actions', actions.map(actionButton));
  draw('workbench-scope', html`<small>当前权限范围</small>${permissionChips(store.me)}`);
}

function followViewLink(admin: AdminContext, view: ViewId, anchor: string | undefined): void {
  switchView(admin, view);
  if (!anchor) return;
  // The element is looked up inside the timer, not before it, because the target may exist only
  // once the new view has been drawn. If it is still not there, the view change stands and no
  // scrolling happens.
  setTimeout(() => {
    const element = findById(anchor.replace(/^#/, ''));
    if (element) scrollToCard(element);
  }, ANCHOR_DELAY_MS);
}

export const workbenchView: AdminView = {
  id: 'dashboard',
  render: renderRoleWorkbench,
  // The keys must match what markersOf writes for each kind of destination. The anchor has no
  // handler of its own: it only accompanies a view, whose handler reads it from the clicked
  // button. The casts trust that the values were written from a typed Destination.
  bind(admin) {
    delegateClicks('role-workbench', {
      'data-workbench-task': (workNo) => openRecord(admin, 'workItem', workNo),
      'data-workbench-approval': (requestNo) => openRecord(admin, 'approvalReview', requestNo),
      'data-workbench-action': (type) => openNewForm(admin, type as FormType),
      'data-workbench-view': (view, button) => followViewLink(admin, view as ViewId, button.dataset.workbenchAnchor),
      'data-workbench-command': (command) => COMMANDS[command]?.(admin),
    });
  },
};
