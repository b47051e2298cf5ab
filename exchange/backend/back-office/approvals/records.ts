/*
 * Reads approval requests and turns stored rows into views with a parsed payload and an integrity
 * flag. The flag compares a fresh hash of action, target and payload with the one stored in the
 * row. Lists tolerate a damaged payload, while the lookup of a single request refuses one that
 * cannot be parsed.
 */
import { Filter } from '../../db/filter.ts';
import { queryList, queryOne } from '../../db/query.ts';
import type { AdminApprovalRequestRow } from '../../db/schema/control.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { invariant } from '../../domain/errors.ts';
import { stableHash } from '../../domain/hashing.ts';
import { textOf, upperCased } from '../../domain/input.ts';
import { parseStoredJson } from '../../domain/json.ts';
import { type PageInput, readPage } from '../../domain/paging.ts';

/**
 * The action type is derived from this list, so a new entry extends both.
 */
export const APPROVAL_ACTIONS = ['ACCOUNT_UPSERT', 'POSITION_SET', 'DEMO_RESET', 'BUSINESS_DAY_CLOSE'] as const;
export type ApprovalAction = (typeof APPROVAL_ACTIONS)[number];

/** The request body as it was filed; the approved command checks it when it runs. */
export type ApprovalPayload = Input<
  'fundAccount' | 'userName' | 'balance' | 'stockCode' | 'amount' | 'costPrice' | 'businessDate'
>;

export interface ApprovalView extends AdminApprovalRequestRow {
  payload: ApprovalPayload;
  payload_integrity: boolean;
}

const SELECT = 'SELECT * FROM admin_approval_requests';
/**
 * The request number settles the order of requests filed at the same moment.
 */
const NEWEST_FIRST = 'requested_at DESC, request_no DESC';

/**
 * Covers action, target and payload, so a change to any of them after filing shows up. Status and
 * reviewer are outside it and may change as the request moves on.
 */
export const approvalHash = (action: string, target: string, payload: ApprovalPayload): string =>
  stableHash({ action, target, payload });

/**
 * undefined stands for text that cannot be parsed, which keeps it distinct from a stored empty
 * object.
 */
const storedPayload = (row: AdminApprovalRequestRow) =>
  parseStoredJson<ApprovalPayload | undefined>(row.payload_json, undefined);

/** An unreadable payload shows as empty and not intact, so that one bad row does not take a whole list down. */
function approvalView(row: AdminApprovalRequestRow): ApprovalView {
  const payload = storedPayload(row);
  return {
    ...row,
    payload: payload ?? {},
    payload_integrity: payload !== undefined && approvalHash(row.action, row.target, payload) === row.payload_hash,
  };
}

export function adminApproval({ db }: ExchangeContext, requestNo: unknown): ApprovalView {
  const number = textOf(requestNo);
  const row = queryOne<AdminApprovalRequestRow>(db, `${SELECT} WHERE request_no = ?`, number);
  invariant(row, 'APPROVAL_NOT_FOUND', `复核申请 ${number} 不存在`, 404);
  // Stops at unparseable text only. A payload that parses but fails its hash is still returned,
  // with payload_integrity false, so callers must look at the flag before acting on it.
  invariant(storedPayload(row) !== undefined, 'APPROVAL_PAYLOAD_INVALID', `复核申请 ${number} 的载荷无法解析`, 409);
  return approvalView(row);
}

export function listAdminApprovals({ db }: ExchangeContext, input: PageInput & Input<'status'> = {}): ApprovalView[] {
  // The status is upper-cased first, so "pending" finds PENDING requests.
  return queryList<AdminApprovalRequestRow>(db, {
    select: SELECT,
    filter: new Filter().equals('status', upperCased(input.status)),
    orderBy: NEWEST_FIRST,
    page: readPage(input, 100, 500),
  }).map(approvalView);
}

/** Every request that still waits for a reviewer or an executor, however old. */
export function waitingAdminApprovals({ db }: ExchangeContext): ApprovalView[] {
  // No page is passed below, because a cut after the newest rows would hide the requests that have
  // waited longest.
  const filter = new Filter().oneOf('status', ['PENDING', 'APPROVED']);
  return queryList<AdminApprovalRequestRow>(db, { select: SELECT, filter, orderBy: NEWEST_FIRST }).map(approvalView);
}
