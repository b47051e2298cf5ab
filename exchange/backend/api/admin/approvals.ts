import { executeApproval } from './approval-execution.ts';
import { type AdminRoutes, type AuditTarget, audited, firstInBody, inBody, inPath, read } from './route-kinds.ts';

/** A high-risk route only files a request: a second administrator must approve it before it can be executed. */
function createApproval(action: string, target: AuditTarget) {
  return audited('REQUEST_HIGH_RISK', 'APPROVAL_REQUEST', target, ({ service, reply, actor, requestKey }) => {
    // The body as it was sent, so that one that is no record is refused and not filed as an empty request.
    const payload = action === 'DEMO_RESET' ? {} : reply.request.body;
    const approval = service.requestAdminApproval({ action, payload, requestedBy: actor, requestKey });
    reply.code(202);
    return approval;
  });
}

function review(approved: boolean) {
  return audited('REVIEW_HIGH_RISK', 'APPROVAL_REVIEW', inPath('requestNo'), ({ service, param, actor, body }) =>
    service.decideAdminApproval({ requestNo: param('requestNo'), reviewedBy: actor, approved, note: body.note }),
  );
}

export const approvalRoutes = {
  'POST /api/admin/reset': createApproval('DEMO_RESET', 'demo-data'),
  'POST /api/admin/accounts': createApproval('ACCOUNT_UPSERT', inBody('fundAccount')),
  'POST /api/admin/positions': createApproval('POSITION_SET', inBody('fundAccount', 'stockCode')),
  'POST /api/admin/settlements/close': createApproval(
    'BUSINESS_DAY_CLOSE',
    firstInBody(['businessDate'], 'current-day-close'),
  ),

  'GET /api/admin/approvals': read(({ service, paged }) => service.listAdminApprovals(paged('status'))),
  'POST /api/admin/approvals/:requestNo/approve': review(true),
  'POST /api/admin/approvals/:requestNo/reject': review(false),
  'POST /api/admin/approvals/:requestNo/execute': audited(
    'EXECUTE_HIGH_RISK',
    'APPROVAL_EXECUTE',
    inPath('requestNo'),
    ({ service, reply, param, actor }) => executeApproval(service, reply.request.log, param('requestNo'), actor),
  ),
} satisfies AdminRoutes;
