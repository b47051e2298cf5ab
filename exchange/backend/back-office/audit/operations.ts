/*
 * Gathers the functions that write, list, check, summarize and export audit records into one
 * object; each takes the exchange context first.
 */
import { adminAuditCenter, adminAuditCsv } from './center.ts';
import { listAdminAudit, recordAdminAudit } from './records.ts';
import { adminAuditIntegrity, inspectAdminAuditChain, verifyAdminAuditEvent } from './verification.ts';

export const adminAuditOperations = {
  recordAdminAudit,
  listAdminAudit,
  inspectAdminAuditChain,
  adminAuditIntegrity,
  verifyAdminAuditEvent,
  adminAuditCenter,
  adminAuditCsv,
};
