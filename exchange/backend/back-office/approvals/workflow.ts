/*
 * Takes an administrator's request from filing to outcome: PENDING becomes APPROVED or REJECTED,
 * APPROVED becomes EXECUTING, and EXECUTING becomes EXECUTED or FAILED. The functions share no
 * state but the request's row. Each later step reads the row afresh, checks its status and writes
 * through advance. The approved action itself is not run here: a caller claims the request first,
 * does the work, and then reports how it went.
 */
import { cutText } from '#runtime/text.ts';
import { insertRow, updateRows } from '../../db/query.ts';
import type { AdminApprovalRequestRow } from '../../db/schema/control.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { compactDate, normalizeBusinessDate, nowIso } from '../../domain/dates.ts';
import { ensureChanged, failureOf, invariant } from '../../domain/errors.ts';
import { booleanFlag, isFields, isOneOf, textOf, upperCased } from '../../domain/input.ts';
import { stableJson } from '../../domain/json.ts';
import { makeId } from '../../domain/record-numbers.ts';
import { runCommand } from '../../ledger/commands.ts';
import { marketClock } from '../../trading/market-clock.ts';
import { cleanText } from '../input.ts';
import {
  APPROVAL_ACTIONS,
  type ApprovalAction,
  type ApprovalPayload,
  type ApprovalView,
  adminApproval,
  approvalHash,
} from './records.ts';

const TABLE = 'admin_approval_requests';

/**
 * Names what an action touches, for the stored row and its hash. A POSITION_SET for account A1 and
 * stock 600000 has the target "A1/600000"; DEMO_RESET has no payload field to name, so its target
 * is fixed.
 */
const TARGETS: Record<ApprovalAction, (payload: ApprovalPayload) => string> = {
  ACCOUNT_UPSERT: ({ fundAccount }) => textOf(fundAccount),
  POSITION_SET: ({ fundAccount, stockCode }) => `${textOf(fundAccount)}/${textOf(stockCode)}`,
  BUSINESS_DAY_CLOSE: ({ businessDate }) => textOf(businessDate),
  DEMO_RESET: () => 'demo-data',
};

/** A close is tied to its date when it is filed, so that an approval cannot be spent on a later day. */
function normalizePayload(exchange: ExchangeContext, action: ApprovalAction, payload: unknown): ApprovalPayload {
  invariant(isFields(payload), 'APPROVAL_PAYLOAD_INVALID', '复核申请载荷必须是对象');
  if (action !== 'BUSINESS_DAY_CLOSE') return payload;
  // An absent or empty date becomes the market clock's date. The spellings 2026-03-02 and 20260302
  // both normalize to one date, so target and hash do not depend on how it was typed.
  const businessDate = normalizeBusinessDate(payload.businessDate || marketClock(exchange).date);
  return { ...payload, businessDate: compactDate(businessDate) };
}

function readActor(value: unknown, code: string, message: string): string {
  // The cleaned text is tested, not the raw one, so a name that cleans to nothing is refused.
  // Applicant, reviewer and executor all pass through here, which makes their names comparable.
  const actor = cleanText(value, 80);
  invariant(actor, code, message);
  return actor;
}

function ensureStatus(approval: ApprovalView, status: ApprovalView['status'], code: string): void {
  // The code comes from the caller, so each step reports a wrong status in its own terms, while
  // the message names the status found.
  invariant(approval.status === status, code, `复核申请当前状态为 ${approval.status}`, 409);
}

function ensureIntact(approval: ApprovalView): void {
  // Checked before a decision and again before execution, because the payload could change between
  // the two.
  invariant(approval.payload_integrity, 'APPROVAL_PAYLOAD_TAMPERED', '复核申请载荷哈希不一致', 409);
}

/** Changes a request only while it is in the status in which it was read, and tells whether it was. */
function advance({ db }: ExchangeContext, approval: ApprovalView, changes: Partial<AdminApprovalRequestRow>): number {
  // The status read earlier is part of the condition. Of two calls that both read APPROVED, the
  // first changes one row and the second finds no match and gets 0.
  const { request_no, status } = approval;
  return updateRows<AdminApprovalRequestRow>(db, TABLE, changes, { request_no, status });
}

export function requestAdminApproval(
  exchange: ExchangeContext,
  input: Input<'action' | 'payload' | 'requestedBy' | 'requestKey'>,
): ApprovalView {
  // These defaults replace only undefined; a null requestedBy goes on to readActor as it is.
  const { payload: givenPayload = {}, requestedBy = 'local-admin' } = input;
  const action = upperCased(input.action);
  invariant(
    isOneOf(APPROVAL_ACTIONS, action),
    'APPROVAL_ACTION_UNSUPPORTED',
    `操作 ${action || '(empty)'} 不支持双人复核`,
  );
  // Payload, actor and target are settled before runCommand, so bad input is refused before a
  // command starts, and the request passed along with the key holds the normalized values.
  const payload = normalizePayload(exchange, action, givenPayload);
  const actor = readActor(requestedBy, 'MISSING_ADMIN_ACTOR', '申请人不能为空');
  const target = TARGETS[action](payload);
  const request = { action, target, payload, actor };

  return runCommand(exchange, { scope: 'ADMIN_APPROVAL', key: input.requestKey, request }, () => {
    const requestNo = makeId('APR');
    // The hash takes in action, target and payload but not the status, so it stays valid while the
    // request moves on.
    insertRow<AdminApprovalRequestRow>(exchange.db, TABLE, {
      request_no: requestNo,
      action,
      target,
      payload_json: stableJson(payload),
      payload_hash: approvalHash(action, target, payload),
      status: 'PENDING',
      requested_by: actor,
      requested_at: nowIso(),
    });
    return adminApproval(exchange, requestNo);
  });
}

export function decideAdminApproval(
  exchange: ExchangeContext,
  input: Input<'requestNo' | 'reviewedBy' | 'approved' | 'note'>,
): ApprovalView {
  // One transaction holds the read, the checks and the update, so a refused check leaves the
  // request undecided.
  return inTransaction(exchange.db, () => {
    const approval = adminApproval(exchange, input.requestNo);
    const reviewer = readActor(input.reviewedBy, 'MISSING_REVIEWER', '复核人不能为空');
    ensureStatus(approval, 'PENDING', 'APPROVAL_ALREADY_DECIDED');
    // The applicant's name was stored through the same readActor, so both sides are compared in
    // the same cleaned form.
    invariant(reviewer !== approval.requested_by, 'FOUR_EYES_REQUIRED', '申请人与复核人必须是不同操作员', 409);
    ensureIntact(approval);
    // The fallback is false, so a decision that leaves out the flag rejects. No function here
    // leads on from REJECTED.
    advance(exchange, approval, {
      status: booleanFlag(input.approved, false) ? 'APPROVED' : 'REJECTED',
      reviewed_by: reviewer,
      review_note: cutText(textOf(input.note), 500),
      reviewed_at: nowIso(),
    });
    return adminApproval(exchange, approval.request_no);
  });
}

/** Commits before the command runs, so that a second executor finds the request taken. */
export function beginAdminApprovalExecution(
  exchange: ExchangeContext,
  input: Input<'requestNo' | 'executedBy'>,
): ApprovalView {
  return inTransaction(exchange.db, () => {
    const approval = adminApproval(exchange, input.requestNo);
    const executor = readActor(input.executedBy, 'MISSING_ADMIN_ACTOR', '执行人不能为空');
    ensureStatus(approval, 'APPROVED', 'APPROVAL_NOT_EXECUTABLE');
    ensureIntact(approval);
    const changed = advance(exchange, approval, {
      status: 'EXECUTING',
      executed_by: executor,
      execution_started_at: nowIso(),
    });
    // A count of 0 means that the status moved on after the read, and it must stop this executor:
    // returning normally would let the action run twice.
    ensureChanged(changed, 'APPROVAL_NOT_EXECUTABLE', '复核申请已被其他操作员执行');
    return adminApproval(exchange, approval.request_no);
  });
}

export function completeAdminApprovalExecution(
  exchange: ExchangeContext,
  { requestNo, success, error }: Input<'requestNo' | 'error'> & { success: boolean },
): ApprovalView {
  const approval = adminApproval(exchange, requestNo);
  // Only a claimed request can be finished, so a second report for the same request is refused.
  ensureStatus(approval, 'EXECUTING', 'APPROVAL_NOT_EXECUTING');
  const { code = 'EXECUTION_FAILED', message = '复核操作执行失败' } = failureOf(error);
  // A success clears both error columns, even if an error was passed in.
  advance(exchange, approval, {
    status: success ? 'EXECUTED' : 'FAILED',
    error_code: success ? null : cutText(code, 100),
    error_message: success ? null : cutText(message, 500),
    executed_at: nowIso(),
  });
  return adminApproval(exchange, approval.request_no);
}
