/*
 * Joins the read and workflow functions for approval requests into one object;
 * waitingAdminApprovals stays outside it.
 */
import { adminApproval, listAdminApprovals } from './records.ts';
import {
  beginAdminApprovalExecution,
  completeAdminApprovalExecution,
  decideAdminApproval,
  requestAdminApproval,
} from './workflow.ts';

export const approvalOperations = {
  adminApproval,
  listAdminApprovals,
  requestAdminApproval,
  decideAdminApproval,
  beginAdminApprovalExecution,
  completeAdminApprovalExecution,
};
