/*
 * Serves messages to a member: a list by type, a single message with its text, marking as read,
 * and unread counts. Personal messages carry a fund account, while announcements are listed under
 * a null account and open to all. Account ids pass through `reader`, which fails for an unknown
 * account. Rows leave through `h5Message`, which turns them into the reply format.
 */
import { Filter } from '../db/filter.ts';
import { execute, queryAll, queryList, queryOne } from '../db/query.ts';
import type { UserMessageRow } from '../db/schema/messages.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { trimmed } from '../domain/input.ts';
import { type MessageType, normalizeMessageType, requestedMessageType } from '../domain/message-rules.ts';
import { sumOf } from '../domain/money.ts';
import { readNumberedPage } from '../domain/paging.ts';
import { account } from './accounts.ts';
import { isAnnouncement, NEWEST_MESSAGES_FIRST } from './messages.ts';

interface H5Message {
  id: string;
  type: string;
  isRead: '0' | '1';
  subject: string;
  /** Only in the detail. */
  text?: string;
  gmtSendTime: string;
  reference_no: string;
}

/**
 * A type without unread messages is absent from `by_type`, not listed with 0.
 */
interface UnreadMessageCount {
  total: number;
  by_type: Partial<Record<MessageType, number>>;
}

/**
 * Has no condition of its own: callers must append a WHERE, or it would mark the whole table.
 */
const MARK_READ = 'UPDATE user_messages SET is_read = 1, read_at = COALESCE(read_at, ?)';

/**
 * Trims the id but does not resolve platform user ids, so only a fund account is accepted.
 */
const reader = (exchange: ExchangeContext, fundAccount: unknown) =>
  account(exchange, trimmed(fundAccount)).fund_account;

const findMessage = ({ db }: ExchangeContext, messageNo: string) =>
  queryOne<UserMessageRow>(db, 'SELECT * FROM user_messages WHERE message_no = ?', messageNo);

// Another member's message is refused like a missing one, so that numbers cannot be probed.
function ensureFound(condition: unknown, messageNo: string): asserts condition {
  // As an assertion it also narrows the type, so callers can use the row afterwards without
  // another check for undefined.
  invariant(condition, 'MESSAGE_NOT_FOUND', `消息 ${messageNo} 不存在`, 404);
}

/**
 * Announcements are reported as read whatever their row says, since one shared row cannot hold a
 * state for each member.
 */
function h5Message(row: UserMessageRow, requestedType: unknown, { withText = false } = {}): H5Message {
  return {
    id: row.message_no,
    type: requestedMessageType(requestedType, row.message_type),
    isRead: row.is_read || isAnnouncement(row.message_type) ? '1' : '0',
    subject: row.subject,
    ...(withText && { text: row.message_text }),
    gmtSendTime: String(row.gmt_send_time),
    reference_no: row.reference_no,
  };
}

export function listUserMessages(
  exchange: ExchangeContext,
  input: Input<'fundAccount' | 'type' | 'pageSize' | 'currentPage'> = {},
): H5Message[] {
  const type = normalizeMessageType(input.type);
  // Announcements need no account, so the one in the input is not even looked up.
  const addressee = isAnnouncement(type) ? null : reader(exchange, input.fundAccount);
  // `IS` matches a null addressee as well as an id; with `=` the announcements would match
  // nothing.
  return queryList<UserMessageRow>(exchange.db, {
    select: 'SELECT * FROM user_messages',
    filter: new Filter().where('fund_account IS ?', addressee).equals('message_type', type),
    orderBy: NEWEST_MESSAGES_FIRST,
    page: readNumberedPage(input, 20, 100),
  }).map((row) => h5Message(row, input.type));
}

/** Reading a message does not mark it read. */
export function messageDetail(
  exchange: ExchangeContext,
  input: Input<'messageNo' | 'fundAccount' | 'type'>,
): H5Message {
  const messageNo = trimmed(input.messageNo);
  invariant(messageNo, 'MISSING_MESSAGE_ID', '消息编号不能为空');
  const type = input.type ? normalizeMessageType(input.type) : undefined;
  const row = findMessage(exchange, messageNo);
  // A message of another type than the one asked for is refused as missing. Without a type, any is
  // accepted.
  ensureFound(row && (!type || row.message_type === type), messageNo);
  // The announcement test comes first, so that reading one works without a valid account.
  ensureFound(isAnnouncement(row.message_type) || row.fund_account === reader(exchange, input.fundAccount), messageNo);
  return h5Message(row, input.type, { withText: true });
}

/** The stored time stays that of the first reading; the answer carries the time of this call. */
export function markMessageRead(
  exchange: ExchangeContext,
  input: Input<'messageNo' | 'fundAccount'>,
): H5Message & { read_at: string } {
  const fundAccount = reader(exchange, input.fundAccount);
  const messageNo = trimmed(input.messageNo);
  // A missing message gives undefined and an announcement null; neither equals the account id, so
  // both are refused.
  ensureFound(findMessage(exchange, messageNo)?.fund_account === fundAccount, messageNo);
  const now = nowIso();
  execute(exchange.db, `${MARK_READ} WHERE message_no = ?`, now, messageNo);
  // The detail is read after the update, so `isRead` is already '1' in the answer.
  return { ...messageDetail(exchange, { messageNo, fundAccount }), read_at: now };
}

export function markAllMessagesRead(exchange: ExchangeContext, input: Input<'fundAccount'>) {
  const fundAccount = reader(exchange, input.fundAccount);
  const now = nowIso();
  // Restricting to unread rows makes the count that of newly read messages: a second call straight
  // after reports 0.
  const { changes } = execute(exchange.db, `${MARK_READ} WHERE fund_account = ? AND is_read = 0`, now, fundAccount);
  return { ok: true, updated_count: Number(changes), read_at: now };
}

/**
 * Announcements are left out, because `fund_account = ?` does not match null.
 */
export function unreadMessageCount(exchange: ExchangeContext, fundAccount: unknown): UnreadMessageCount {
  const groups = queryAll<{ type: MessageType; count: number }>(
    exchange.db,
    `SELECT message_type AS type, COUNT(*) AS count FROM user_messages
     WHERE fund_account = ? AND is_read = 0 GROUP BY message_type`,
    reader(exchange, fundAccount),
  );
  // The total is summed from the same groups, so it agrees with `by_type`: groups of 2 and 3 give
  // 5.
  return {
    total: sumOf(groups, ({ count }) => count),
    by_type: Object.fromEntries(groups.map(({ type, count }) => [type, count])),
  };
}
