/*
 * Exposes work items, shift schedules and shift handovers to administrators. Handlers are thin:
 * they take numbers from the path and filters from the query, and pass the body on whole together
 * with `caller`. Changes need `TASK_WORK`, except creating a work item, which needs `TASK_CREATE`.
 * Routes are tried in table order, so a fixed path must stand before a pattern that would match
 * it.
 */
import type { RouteRequest } from '../../system/http.ts';
import { refreshWorkItems } from '../maintenance.ts';
import { bodyOf } from '../request-fields.ts';
import { type AdminCall, type AdminRoutes, attachment, audited, firstInBody, inPath, read } from './route-kinds.ts';

/**
 * The audit target for creating both a schedule and a handover, since neither has a number when
 * the request arrives. A body without `shiftLabel` is recorded as `role-shift`.
 */
const shiftLabel = firstInBody(['shiftLabel'], 'role-shift');

/**
 * Audit target of the bulk claim: a count in place of a list of numbers. It tells how many items
 * were asked for, not how many were claimed, and a number sent twice counts twice. Three entries
 * give `3-items`.
 */
function claimedCount(request: RouteRequest): string {
  const { workNos } = bodyOf(request);
  // The body may have any shape here, so the array check comes first. Without it a missing
  // `workNos` would throw, and the text `abc` would be recorded as `3-items` instead of `0-items`.
  return `${Array.isArray(workNos) ? workNos.length : 0}-items`;
}

/**
 * Listing does more than read: it triggers a refresh of the work items first. The detail route
 * does not, so it shows an item as it was last stored.
 */
function currentWorkItems(call: AdminCall) {
  // Must come before the list call; the other way round, the answer would show the items as they
  // stood before the refresh. The whole call can be passed because `AdminCall` extends `Backend`.
  refreshWorkItems(call);
  return call.adminWorkItems.list(call.paged('status', 'priority', 'scope', 'query'), call.caller);
}

function evidenceFile({ adminWorkItems, param, caller, reply }: AdminCall) {
  const workNo = param('workNo');
  // Turned into text before `attachment` is called, which takes finished content. If the service
  // refuses the caller or the package cannot be serialized, the error leaves while the reply has
  // no file headers yet. The indent of 2 keeps the downloaded file readable.
  const evidence = JSON.stringify(adminWorkItems.evidencePackage(workNo, caller), null, 2);
  return attachment(reply, `work-item-evidence-${workNo}.json`, 'application/json', evidence);
}

/** Work items, duty schedules and handovers. The services decide from the caller what may be seen and done. */
export const workRoutes = {
  'GET /api/admin/work-items': read(currentWorkItems),
  'GET /api/admin/work-items/:workNo/evidence.json': audited(
    'TASK_WORK',
    'WORK_ITEM_EVIDENCE_EXPORT',
    inPath('workNo'),
    evidenceFile,
  ),
  'GET /api/admin/work-items/:workNo': read(({ adminWorkItems, param, caller }) =>
    adminWorkItems.detail(param('workNo'), caller),
  ),
  'POST /api/admin/work-items': audited(
    'TASK_CREATE',
    'WORK_ITEM_CREATE',
    firstInBody(['title'], 'role-task'),
    ({ adminWorkItems, body, caller }) => adminWorkItems.create(body, caller),
  ),
  'POST /api/admin/work-items/bulk-claim': audited(
    'TASK_WORK',
    'WORK_ITEM_BULK_CLAIM',
    claimedCount,
    ({ adminWorkItems, body, caller }) => adminWorkItems.bulkClaim(body, caller),
  ),
  'PATCH /api/admin/work-items/:workNo': audited(
    'TASK_WORK',
    'WORK_ITEM_UPDATE',
    inPath('workNo'),
    ({ adminWorkItems, param, body, caller }) => adminWorkItems.update(param('workNo'), body, caller),
  ),
  'POST /api/admin/work-items/:workNo/notes': audited(
    'TASK_WORK',
    'WORK_ITEM_NOTE',
    inPath('workNo'),
    ({ adminWorkItems, param, body, caller }) => adminWorkItems.addNote(param('workNo'), body, caller),
  ),
  'POST /api/admin/work-items/:workNo/evidence/:evidenceId/reviews': audited(
    'TASK_WORK',
    'WORK_ITEM_EVIDENCE_REVIEW',
    inPath('workNo', 'evidenceId'),
    ({ adminWorkItems, param, body, caller }) =>
      adminWorkItems.reviewEvidence(param('workNo'), param('evidenceId'), body, caller),
  ),

  'GET /api/admin/shift-schedules': read(({ shiftSchedules, paged, caller }) =>
    shiftSchedules.list(paged('status', 'role', 'query', 'startDate', 'endDate'), caller),
  ),
  // Before the route with a number, or "members" would be taken for one; likewise "receivers" below.
  'GET /api/admin/shift-schedules/members': read(({ shiftSchedules, query, caller }) =>
    shiftSchedules.members(query('role').role, caller),
  ),
  'GET /api/admin/shift-schedules/:scheduleNo': read(({ shiftSchedules, param, caller }) =>
    shiftSchedules.detail(param('scheduleNo'), caller),
  ),
  'POST /api/admin/shift-schedules': audited(
    'TASK_WORK',
    'SHIFT_SCHEDULE_CREATE',
    shiftLabel,
    ({ shiftSchedules, body, caller }) => shiftSchedules.create(body, caller),
  ),
  'POST /api/admin/shift-schedules/:scheduleNo/status': audited(
    'TASK_WORK',
    'SHIFT_SCHEDULE_STATUS',
    inPath('scheduleNo'),
    ({ shiftSchedules, param, body, caller }) => shiftSchedules.transition(param('scheduleNo'), body, caller),
  ),
  'POST /api/admin/shift-schedules/:scheduleNo/checklist/:itemId': audited(
    'TASK_WORK',
    'SHIFT_CHECKLIST_UPDATE',
    inPath('scheduleNo', 'itemId'),
    ({ shiftSchedules, param, body, caller }) =>
      shiftSchedules.updateChecklist(param('scheduleNo'), param('itemId'), body, caller),
  ),

  'GET /api/admin/shift-handovers': read(({ shiftHandovers, paged, caller }) =>
    shiftHandovers.list(paged('status', 'role', 'query'), caller),
  ),
  'GET /api/admin/shift-handovers/receivers': read(({ shiftHandovers, query, caller }) =>
    shiftHandovers.receivers(query('role').role, caller),
  ),
  'GET /api/admin/shift-handovers/:handoverNo': read(({ shiftHandovers, param, caller }) =>
    shiftHandovers.detail(param('handoverNo'), caller),
  ),
  'POST /api/admin/shift-handovers': audited(
    'TASK_WORK',
    'SHIFT_HANDOVER_CREATE',
    shiftLabel,
    ({ shiftHandovers, body, caller }) => shiftHandovers.create(body, caller),
  ),
  'POST /api/admin/shift-handovers/:handoverNo/accept': audited(
    'TASK_WORK',
    'SHIFT_HANDOVER_ACCEPT',
    inPath('handoverNo'),
    ({ shiftHandovers, param, body, caller }) => shiftHandovers.accept(param('handoverNo'), body, caller),
  ),
  'POST /api/admin/shift-handovers/:handoverNo/cancel': audited(
    'TASK_WORK',
    'SHIFT_HANDOVER_CANCEL',
    inPath('handoverNo'),
    ({ shiftHandovers, param, body, caller }) => shiftHandovers.cancel(param('handoverNo'), body, caller),
  ),
} satisfies AdminRoutes;
