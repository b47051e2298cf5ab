/** A command on one work item merges the backend's answer into the store, in place of a full load. */

import {
  byId,
  controlValue,
  openDialog,
  queryAll,
  setControlValue,
  setDisabled,
  whileDisabled,
} from '../../../shared/elements.ts';
import { api } from '../../frame/api.ts';
import { attemptCommand, runCommand } from '../../frame/commands.ts';
import type { AdminContext } from '../../frame/context.ts';
import { downloadFile } from '../../frame/exports.ts';
import { keepFromLoads, OPENED_DIALOG, showNewest } from '../../frame/newest.ts';
import { putRecord } from '../../frame/records.ts';
import { attempt, toast, toastError } from '../../frame/toast.ts';
import { renderRoleWorkbench } from '../dashboard/workbench.ts';
import { renderWorkItems } from './task-list.ts';
import { type WorkItemDetail, workStatusName } from './work-item.ts';
import { renderWorkItemDialog, updateWorkItemCompletionGate } from './work-item-dialog.ts';

const NOTE = 'work-item-note';
/**
 * The same number is written into the message shown when a review note is too short, so both must
 * change together.
 */
const MIN_REVIEW_NOTE_LENGTH = 2;

/**
 * Reads the full item before showing anything. The read is passed as a promise to showNewest along
 * with the callback that displays it.
 */
export function openWorkItem(admin: AdminContext, workNo: string): Promise<boolean> {
  return attempt(() => {
    const read = api(admin, 'GET /api/admin/work-items/:workNo', { params: [workNo] });
    return showNewest(admin, OPENED_DIALOG, read, (item) => {
      // The item must be in the store before the dialog is rendered, because the renderer is given
      // only the context. The note field is emptied so that a draft for another item does not
      // carry over.
      admin.store.selectedWorkItem = item;
      setControlValue(NOTE, '');
      renderWorkItemDialog(admin);
      openDialog('work-item-dialog');
    });
  });
}

/** The dialog follows only if it still shows the item. */
function mergeWorkItem(admin: AdminContext, item: WorkItemDetail): void {
  const { store } = admin;
  // The store's list holds items without their notes and events, so these are removed before the
  // record is put back by its `work_no`. The complete item is kept only as the selected one.
  const { notes: _notes, events: _events, ...listed } = item;
  putRecord(store.workItems, listed, 'work_no');
  keepFromLoads(admin, 'workItems');
  renderWorkItems(admin);
  renderRoleWorkbench(admin);

  // The earlier item is held here because the store is overwritten before the dialog is drawn, and
  // the renderer receives it as well as the new one.
  const shown = store.selectedWorkItem;
  if (shown?.work_no !== item.work_no) return;
  store.selectedWorkItem = item;
  renderWorkItemDialog(admin, shown);
}

/**
 * The shared path for claiming, releasing and changing status. The message is a function of the
 * saved item, so it can report what the backend stored and not what was asked for.
 */
function changeWorkItem(admin: AdminContext, workNo: string, body: object, success: (saved: WorkItemDetail) => string) {
  return attemptCommand(async () => {
    const saved = await api(admin, 'PATCH /api/admin/work-items/:workNo', { params: [workNo], body });
    mergeWorkItem(admin, saved);
    toast(success(saved));
  });
}

export function claimOrReleaseWorkItem(admin: AdminContext, { work_no, assignee, status }: WorkItemDetail) {
  // Anyone but the current holder claims, including when the item has no assignee or belongs to
  // somebody else.
  if (assignee !== admin.store.me?.username) {
    return changeWorkItem(admin, work_no, { claim: true }, () => '任务已认领并进入处理中');
  }
  // Releasing work in progress returns it to OPEN, as nobody is working on it any more. Any other
  // status is sent back unchanged.
  const release = { assignee: '', status: status === 'IN_PROGRESS' ? 'OPEN' : status };
  return changeWorkItem(admin, work_no, release, () => '任务已释放');
}

export async function saveWorkItemStatus(admin: AdminContext, item: WorkItemDetail): Promise<void> {
  const body = { status: controlValue('work-item-status'), resolution: controlValue('work-item-resolution').trim() };
  setDisabled('work-item-save-button', true);
  await changeWorkItem(admin, item.work_no, body, (saved) => `任务状态已更新为“${workStatusName(saved.status)}”`);
  // The button is not simply enabled again after the attempt; its state is left to the completion
  // gate.
  updateWorkItemCompletionGate(admin);
}

export async function addWorkItemNote(admin: AdminContext, item: WorkItemDetail): Promise<void> {
  const note = controlValue(NOTE).trim();
  // A note of nothing but spaces is empty after trimming and is refused before any request.
  if (!note) return toastError('请输入处理记录');
  await attemptCommand(async () => {
    const saved = await whileDisabled('work-item-note-button', () =>
      api(admin, 'POST /api/admin/work-items/:workNo/notes', { params: [item.work_no], body: { note } }),
    );
    // Clears the field only if it still holds the note that was sent. Text typed while the request
    // was running, such as a second sentence, is kept.
    if (controlValue(NOTE).trim() === note) setControlValue(NOTE, '');
    mergeWorkItem(admin, saved);
    toast('处理记录已添加');
  });
}

/**
 * The decision is sent as given; only VERIFIED selects the approval message, and anything else is
 * announced as an abnormal finding.
 */
export async function reviewWorkItemEvidence(admin: AdminContext, evidenceId: number, decision = ''): Promise<void> {
  // The item is taken once, before the request, so the review goes to the item shown at the click
  // even if another is opened meanwhile.
  const item = admin.store.selectedWorkItem;
  if (!item || !Number.isInteger(evidenceId)) return;
  const list = byId('work-item-evidence-list');
  const [field] = queryAll<HTMLTextAreaElement>(`[data-evidence-review-note="${evidenceId}"]`, list);
  // A missing field counts as an empty note and so fails the length check below.
  const note = field?.value.trim() ?? '';
  if (note.length < MIN_REVIEW_NOTE_LENGTH) return toastError('请填写至少 2 个字符的核验意见');

  // A button that is blocked already stays so.
  const buttons = queryAll(`[data-review-evidence="${evidenceId}"]:not([disabled])`, list);
  // All the evidence's available buttons are blocked together, so that two different decisions
  // cannot be clicked during one request.
  for (const button of buttons) setDisabled(button, true);
  await attemptCommand(async () => {
    const saved = await api(admin, 'POST /api/admin/work-items/:workNo/evidence/:evidenceId/reviews', {
      params: [item.work_no, evidenceId],
      body: { decision, note },
    });
    // Emptied before the merge, which may draw the dialog again. After a failed request this line
    // is not reached and the note stays for another try.
    if (field) field.value = '';
    mergeWorkItem(admin, saved);
    toast(decision === 'VERIFIED' ? '证据已核验通过并完成签署' : '证据已标记异常，P0 整改任务已自动创建');
  });
  for (const button of buttons) setDisabled(button, false);
}

/**
 * The work number goes into both the route and the file name, so exports of different items are
 * told apart.
 */
export function downloadWorkItemEvidence(admin: AdminContext, { work_no }: WorkItemDetail): Promise<boolean> {
  return downloadFile(admin, {
    button: 'work-item-evidence-export',
    route: 'GET /api/admin/work-items/:workNo/evidence.json',
    params: [work_no],
    fileName: `任务证据-${work_no}.json`,
    success: '任务证据包已导出，清单哈希可用于离线核对',
  });
}

export async function bulkClaimWorkItems(admin: AdminContext): Promise<void> {
  // Copies the selection into an array, since a Set would be serialised to JSON as an empty
  // object. The copy also fixes what is sent, whatever is selected later.
  const workNos = [...admin.store.selectedWorkItemNos];
  if (workNos.length === 0) return;
  setDisabled('task-bulk-claim', true);
  await runCommand(admin, async () => {
    const claimed = await api(admin, 'POST /api/admin/work-items/bulk-claim', { body: { workNos } });
    // Reached only after the request succeeds, so a failed claim leaves the selection in place.
    admin.store.selectedWorkItemNos.clear();
    return `已批量认领 ${claimed.length} 项任务`;
  });
  // The list is drawn after the command to reflect the current selection, whether it was cleared
  // or kept.
  renderWorkItems(admin);
}
