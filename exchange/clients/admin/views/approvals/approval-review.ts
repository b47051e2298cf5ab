/** The second pair of eyes on a high-risk request. Who may act is the backend's decision. */

import {
  byId,
  closeDialog,
  controlValue,
  draw,
  openDialog,
  setControlValue,
  setDisabled,
  setShown,
  setTexts,
} from '../../../shared/elements.ts';
import { onClick, onDismiss } from '../../../shared/events.ts';
import { facts } from '../../../shared/pieces.ts';
import { api } from '../../frame/api.ts';
import { runCommand } from '../../frame/commands.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { approvalActionName } from '../../frame/labels.ts';
import type { Store } from '../../frame/store.ts';
import { toastError } from '../../frame/toast.ts';

export type Approval = Store['approvals'][number];
/**
 * Picks the calls sendDecision makes: one for reject, approve and execute, two in a row for
 * approve-execute.
 */
type Mode = 'reject' | 'approve' | 'approve-execute' | 'execute';

const DIALOG = 'approval-dialog';
const REJECT = 'approval-reject-button';
const APPROVE = 'approval-approve-button';
const EXECUTE = 'approval-execute-button';

/**
 * The keys double as the list of outstanding statuses, so adding a stage here also makes
 * isOutstanding accept it.
 */
const STAGES = {
  PENDING: { verb: '复核', state: '待复核', executeLabel: '批准并执行', mode: 'approve-execute' },
  APPROVED: { verb: '执行', state: '已批准待执行', executeLabel: '执行已批准操作', mode: 'execute' },
} as const;

/** Whether the request still waits for a decision or for its execution. */
export const isOutstanding = (request: Approval): boolean => request.status in STAGES;

function enableButtons(request: Approval | undefined, isBusy: boolean): void {
  setDisabled(REJECT, isBusy);
  // A failed payload check, or no request at all, blocks approving and executing. Rejecting stays
  // possible, so a damaged request can still be turned down.
  for (const id of [APPROVE, EXECUTE]) setDisabled(id, isBusy || !request?.payload_integrity);
}

function fillDialog(request: Approval): void {
  const isPending = request.status === 'PENDING';
  // Treats whatever is not PENDING as APPROVED, which holds because openApprovalReview lets only
  // outstanding requests through.
  const stage = isPending ? STAGES.PENDING : STAGES.APPROVED;
  setTexts({
    'approval-dialog-title': `${stage.verb} · ${approvalActionName(request.action)}`,
    'approval-integrity': request.payload_integrity ? '✓ 载荷哈希一致' : '✕ 载荷完整性异常',
    'approval-payload': JSON.stringify(request.payload ?? {}, null, 2),
    [EXECUTE]: stage.executeLabel,
  });
  draw(
    'approval-evidence',
    facts([
      ['申请单号', request.request_no],
      ['申请人', request.requested_by],
      ['申请时间', dateTime(request.requested_at)],
      ['目标对象', request.target || '—'],
      ['当前状态', stage.state],
      ['载荷指纹', `${request.payload_hash.slice(0, 16)}…`],
    ]),
  );
  byId('approval-integrity').classList.toggle('integrity-error', !request.payload_integrity);
  setControlValue('approval-note', request.review_note ?? '');
  // Cleared on each opening, so a tick given for one request never counts for the next.
  byId<HTMLInputElement>('approval-confirm').checked = false;
  setShown(REJECT, isPending);
  setShown(APPROVE, isPending);
  // The one execute button serves both stages; its click handler reads the mode back from this
  // attribute.
  byId(EXECUTE).setAttribute('data-mode', stage.mode);
  enableButtons(request, false);
}

export function openApprovalReview({ store }: AdminContext, requestNo: string): void {
  const request = store.approvals.find(({ request_no }) => request_no === requestNo);
  if (!request) {
    toastError('该复核申请已变化，请刷新后重试');
  } else if (!isOutstanding(request)) {
    toastError(`该申请当前状态为 ${request.status}，无需继续处理`);
  } else {
    // submitApprovalDecision takes the request from here, so it must be set before the dialog can
    // be used.
    store.selectedApproval = request;
    fillDialog(request);
    openDialog(DIALOG);
  }
}

function executeApproval(admin: AdminContext, requestNo: string) {
  return api(admin, 'POST /api/admin/approvals/:requestNo/execute', { params: [requestNo], body: {} });
}

/** Answers the text of its success. */
async function sendDecision(admin: AdminContext, requestNo: string, mode: Mode, note: string): Promise<string> {
  const params = [requestNo];
  if (mode === 'reject') {
    await api(admin, 'POST /api/admin/approvals/:requestNo/reject', { params, body: { note } });
    return '复核申请已驳回并记录意见';
  }
  // With approve-execute the approval goes first and the execution follows below. If the approval
  // fails, the await throws and nothing is executed. With execute the approval already exists and
  // this step is skipped.
  if (mode !== 'execute') {
    await api(admin, 'POST /api/admin/approvals/:requestNo/approve', {
      params,
      body: { note: note || '证据核验通过' },
    });
  }
  if (mode === 'approve') return '复核申请已批准，等待执行';
  await executeApproval(admin, requestNo);
  return '高风险操作已复核并执行成功';
}

async function submitApprovalDecision(admin: AdminContext, mode: Mode): Promise<void> {
  const request = admin.store.selectedApproval;
  if (!request) return;
  // Trimmed, so a note of nothing but spaces counts as missing when rejecting. An approval without
  // a note gets a default text in sendDecision.
  const note = controlValue('approval-note').trim();
  if (!byId<HTMLInputElement>('approval-confirm').checked) return toastError('请先确认已完成四项复核检查');
  if (mode === 'reject' && !note) return toastError('驳回申请必须填写复核原因');

  // Locks all three buttons while the command runs, so that a second click cannot send the
  // decision twice.
  enableButtons(request, true);
  await runCommand(admin, async () => {
    const success = await sendDecision(admin, request.request_no, mode, note);
    // Reached only once the calls have succeeded; after a failure the dialog stays open with the
    // note intact.
    closeDialog(DIALOG);
    return success;
  });
  // Reads the selection afresh, as it may have changed during the wait, and sets the buttons by
  // that request's integrity.
  enableButtons(admin.store.selectedApproval, false);
}

export function bindApprovalDialog(admin: AdminContext): void {
  onDismiss(DIALOG, ['approval-dialog-close']);
  onClick(REJECT, () => submitApprovalDecision(admin, 'reject'));
  onClick(APPROVE, () => submitApprovalDecision(admin, 'approve'));
  onClick(EXECUTE, () => submitApprovalDecision(admin, byId(EXECUTE).dataset.mode as Mode));
}
