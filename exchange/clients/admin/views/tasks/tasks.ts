/*
 * Wires the task list and the work item dialog to their commands and registers both as the tasks
 * view. List events change the filters or the selection in the store and end in a redraw of the
 * list. Dialog buttons act on the store's selected item, while clicks inside the table and the
 * evidence list are told apart by data attributes. Binding also writes the table head, so it
 * should run once.
 */
import { closeDialog } from '../../../shared/elements.ts';
import { delegateClicks, on, onClick, onDismiss } from '../../../shared/events.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { bindFilters } from '../../frame/render.ts';
import {
  addWorkItemNote,
  bulkClaimWorkItems,
  claimOrReleaseWorkItem,
  downloadWorkItemEvidence,
  openWorkItem,
  reviewWorkItemEvidence,
  saveWorkItemStatus,
} from './commands.ts';
import { REFERENCE_JUMPS } from './reference-jumps.ts';
import { claimableNumbers, drawTaskHeadings, renderWorkItems } from './task-list.ts';
import type { WorkItemDetail } from './work-item.ts';
import { updateWorkItemCompletionGate } from './work-item-dialog.ts';

const DIALOG = 'work-item-dialog';
const FILTERS = ['task-search', 'task-status', 'task-priority', 'task-scope', 'task-source'];

/**
 * The dialog closes first, because the jump may open another record's dialog. A type without an
 * entry then does nothing more.
 */
function openWorkItemReference(admin: AdminContext, item: WorkItemDetail): void {
  closeDialog(DIALOG);
  REFERENCE_JUMPS[item.reference_type]?.follow(admin, item);
}

/** By button, what it does with the item that the dialog shows. */
const DIALOG_BUTTONS: Record<string, (admin: AdminContext, item: WorkItemDetail) => unknown> = {
  'work-item-claim-button': claimOrReleaseWorkItem,
  'work-item-save-button': saveWorkItemStatus,
  'work-item-note-button': addWorkItemNote,
  'work-item-reference-button': openWorkItemReference,
  'work-item-evidence-export': downloadWorkItemEvidence,
};

/**
 * All numbers are applied before the single redraw, which prunes the selection and updates the
 * "select all" box and the bulk button.
 */
function select(admin: AdminContext, workNos: readonly string[], isTicked: boolean): void {
  for (const workNo of workNos) {
    if (isTicked) admin.store.selectedWorkItemNos.add(workNo);
    else admin.store.selectedWorkItemNos.delete(workNo);
  }
  renderWorkItems(admin);
}

function bindList(admin: AdminContext): void {
  drawTaskHeadings();
  bindFilters(admin, FILTERS, renderWorkItems);
  onClick('task-bulk-claim', () => bulkClaimWorkItems(admin));
  on('task-select-all', 'change', ({ target }) => {
    // The numbers are computed at the time of the change, so ticking reaches only rows that match
    // the present filters.
    select(admin, claimableNumbers(admin.store), (target as HTMLInputElement).checked);
  });
  // One listener on the table serves all rows, including those drawn later. The attribute check
  // passes over changes from other controls.
  on('task-table', 'change', ({ target }) => {
    const { dataset, checked } = target as HTMLInputElement;
    if (dataset.selectWorkItem) select(admin, [dataset.selectWorkItem], checked);
  });
  delegateClicks('task-table', { 'data-open-work-item': (workNo) => openWorkItem(admin, workNo) });
}

function bindDialog(admin: AdminContext): void {
  onDismiss(DIALOG, ['work-item-dialog-close']);
  for (const [id, action] of Object.entries(DIALOG_BUTTONS)) {
    // The item is read at the click and not at binding, so the command gets the one now shown;
    // without a selected item nothing runs.
    onClick(id, () => admin.store.selectedWorkItem && action(admin, admin.store.selectedWorkItem));
  }
  on('work-item-status', 'change', () => updateWorkItemCompletionGate(admin));
  delegateClicks('work-item-evidence-list', {
    'data-open-remediation': (workNo) => {
      // A remediation is itself a work item and uses this same dialog, so the current one is
      // closed before the other opens.
      closeDialog(DIALOG);
      openWorkItem(admin, workNo);
    },
    'data-review-evidence': (id, button) => reviewWorkItemEvidence(admin, Number(id), button.dataset.reviewDecision),
  });
}

export const tasksView: AdminView = {
  id: 'tasks',
  render: renderWorkItems,
  openers: { workItem: openWorkItem },
  bind(admin) {
    bindList(admin);
    bindDialog(admin);
  },
};
