/** The ways from a work item to the business record that it refers to. */

import { api } from '../../frame/api.ts';
import type { AdminContext } from '../../frame/context.ts';
import { openRecord, scrollToCard, switchView } from '../../frame/navigation.ts';
import { OPENED_DIALOG, showNewest } from '../../frame/newest.ts';
import { putRecord } from '../../frame/records.ts';
import { redraw, showSearch } from '../../frame/render.ts';
import { attempt, toast, toastError } from '../../frame/toast.ts';
import { isOutstanding } from '../approvals/approval-review.ts';
import { openAdminAuditReceipt } from '../audit/receipt-dialog.ts';
import type { WorkItemDetail } from './work-item.ts';

/**
 * The dialog's reference button closes the dialog and then calls the jump without using its
 * result, so a jump has to report its own failures.
 */
type Jump = (admin: AdminContext, item: WorkItemDetail) => unknown;

/** A reference to a part of a record reads "<record number>/<part>". */
const recordNumberOf = (item: WorkItemDetail) => item.reference_no.split('/')[0];

/**
 * The source number in the remediation context wins; the reference is the fallback, where "W7/3"
 * gives "W7". An empty reference, or one that starts with a slash, gives an empty string and ends
 * in the error toast.
 */
const toSourceTask: Jump = (admin, item) => {
  const workNo = item.remediation_context?.source_work_no || recordNumberOf(item);
  return workNo ? openRecord(admin, 'workItem', workNo) : toastError('原证据任务编号无效');
};

/**
 * The number is checked before the view changes, so an invalid reference leaves the administrator
 * where they are.
 */
const toShift: Jump = (admin, item) => {
  const scheduleNo = recordNumberOf(item);
  if (!scheduleNo) return toastError('关联巡检班次编号无效');
  switchView(admin, 'handovers');
  return openRecord(admin, 'shiftSchedule', scheduleNo);
};

const toApproval: Jump = (admin, { reference_no }) => {
  switchView(admin, 'system');
  // The whole reference is compared here, without cutting it at a slash.
  const request = admin.store.approvals.find(({ request_no }) => request_no === reference_no);
  // An approval that is still outstanding opens for review. Otherwise the jump stops at the table
  // and a toast says why no dialog appeared.
  if (request && isOutstanding(request)) return openRecord(admin, 'approvalReview', reference_no);
  scrollToCard('approval-table');
  return toast('关联申请已结束，已定位到复核记录');
};

const toAlerts: Jump = (admin) => {
  switchView(admin, 'system');
  scrollToCard('operational-alert-table');
};

/** The receipt may lie beyond the audit centre's loaded page, so it is read and put into that page. */
const toAuditReceipt: Jump = (admin, { reference_no }) => {
  // The view changes at once, before the server has answered; the row and the dialog follow when
  // the read completes.
  switchView(admin, 'system');
  return attempt(() => {
    const read = api(admin, 'GET /api/admin/audit-events/:id/verify', { params: [reference_no] });
    return showNewest(admin, OPENED_DIALOG, read, ({ event, hashValid, chainValid }) => {
      // Throwing here leaves the store and the table untouched when the answer holds no event.
      if (!event) throw new Error('断点回执不存在');
      putRecord(
        admin.store.auditCenter?.events ?? [],
        { ...event, hash_valid: hashValid, chain_valid: chainValid },
        'id',
      );
      // The record is already in the loaded page at this point, so the redraw can include its row
      // before the scroll. The receipt dialog is given just the id, which is why it comes last.
      redraw(admin, 'system');
      scrollToCard('operation-audit-table');
      openAdminAuditReceipt(admin, event.id);
    });
  });
};

/**
 * Builds a jump for one of the two tables in the pickups view. The reference number goes into that
 * table's search box, so the list is narrowed to it instead of a dialog being opened.
 */
function toDelivery(searchBox: string, table: string): Jump {
  return (admin, { reference_no }) => {
    showSearch(admin, 'pickups', searchBox, reference_no);
    scrollToCard(table);
  };
}

/** By reference type. An item of any other type has no reference button. */
export const REFERENCE_JUMPS: Partial<Record<string, { label: string; follow: Jump }>> = {
  EVIDENCE_REMEDIATION: { label: '返回原证据任务', follow: toSourceTask },
  SHIFT_CHECKLIST: { label: '返回巡检班次', follow: toShift },
  APPROVAL: { label: '打开复核申请', follow: toApproval },
  ALERT: { label: '打开运行告警', follow: toAlerts },
  AUDIT_CHAIN: { label: '验签断点回执', follow: toAuditReceipt },
  EXECUTION_BATCH: {
    label: '打开批次证据',
    // The complete reference serves as the record number, unlike the task and shift jumps, which
    // cut it at the slash.
    follow: (admin, item) => openRecord(admin, 'executionBatch', item.reference_no),
  },
  PICKUP: { label: '打开交割业务', follow: toDelivery('pickup-search', 'pickup-table') },
  LOGISTICS: { label: '打开交割业务', follow: toDelivery('logistics-search', 'logistics-table') },
};
