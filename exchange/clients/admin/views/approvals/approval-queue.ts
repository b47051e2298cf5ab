/*
 * Lists the high-risk requests from the store with their status and payload check, and leads the
 * outstanding ones into the review dialog. The button in a row and the opener registered on the
 * view both end in openApprovalReview, which looks the request up by its number. The dialog's own
 * buttons are wired once here, when the view is bound.
 */
import { html } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { labelOf } from '../../../shared/labels.ts';
import { rowButton, type Status, statusPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { AUDIT_ACTION_NAMES } from '../../frame/labels.ts';
import { type Approval, bindApprovalDialog, isOutstanding, openApprovalReview } from './approval-review.ts';

const STATUSES: Record<Approval['status'], Status> = {
  PENDING: ['待复核', 'pending'],
  APPROVED: ['已批准', 'success'],
  REJECTED: ['已驳回', 'rejected'],
  EXECUTING: ['执行中', 'pending'],
  EXECUTED: ['已执行', 'success'],
  FAILED: ['执行失败', 'rejected'],
};

/**
 * Requests that are neither PENDING nor APPROVED get a dash, since nothing is left to decide or
 * start. APPROVED ones only wait for execution, hence the other label.
 */
function reviewButton(request: Approval) {
  if (!isOutstanding(request)) return '—';
  const label = request.status === 'PENDING' ? '查看并复核' : '查看并执行';
  return rowButton(label, { 'data-review-request': request.request_no }, 'approve');
}

const COLUMNS: Columns<Approval> = {
  '申请时间 / 单号': (request) => twoLines(dateTime(request.requested_at), request.request_no),
  '动作 / 目标': (request) => twoLines(labelOf(AUDIT_ACTION_NAMES, request.action), request.target || '—'),
  '申请人 / 复核人': (request) => twoLines(request.requested_by, request.reviewed_by || '待分配'),
  状态: (request) => statusPill(STATUSES, request.status, 'pending'),
  // Ten characters of the hash keep the column narrow; the tooltip holds the whole value for
  // comparison.
  载荷校验: ({ payload_integrity, payload_hash }) =>
    html`<span title="${payload_hash}">${payload_integrity ? '哈希一致' : '载荷异常'} · ${payload_hash.slice(0, 10)}…</span>`,
  操作: reviewButton,
};

function renderApprovals({ store: { approvals } }: AdminContext): void {
  // Two PENDING, one APPROVED and four EXECUTED requests count as 3, while the table below still
  // lists all seven.
  setText('approval-count', `${approvals.filter(isOutstanding).length} 条待处理`);
  drawTable('approval-table', { columns: COLUMNS, rows: approvals, empty: '尚无高风险操作复核申请' });
}

export const approvalsView: AdminView = {
  id: 'system',
  render: renderApprovals,
  openers: { approvalReview: openApprovalReview },
  bind(admin) {
    delegateClicks('approval-table', { 'data-review-request': (requestNo) => openApprovalReview(admin, requestNo) });
    bindApprovalDialog(admin);
  },
};
