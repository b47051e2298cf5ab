/*
 * Validates and stores user messages, publishes them for administrators and lists them. Storing
 * and announcing are separate steps: a caller inserts a message, then passes the stored row on as
 * an integration event. Publication does both inside one command, so that a repeated idempotency
 * key yields the first result. An announcement belongs to no account, while other types need an
 * existing one.
 */
import { cutText } from '#runtime/text.ts';
import { Filter } from '../db/filter.ts';
import { insertRow, queryList, queryRow } from '../db/query.ts';
import type { UserMessageRow } from '../db/schema/messages.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { booleanFlag, isBlank, toFlag, trimmed } from '../domain/input.ts';
import { type MessageType, normalizeMessageType } from '../domain/message-rules.ts';
import { type PageInput, readPage } from '../domain/paging.ts';
import { makeId } from '../domain/record-numbers.ts';
import { runCommand } from '../ledger/commands.ts';
import { announce, type IntegrationEvent } from '../ledger/outbox.ts';
import { account } from './accounts.ts';

type MessageInput = Input<'type' | 'fundAccount' | 'subject' | 'text' | 'referenceNo' | 'publishedBy'>;

interface StoredMessage extends UserMessageRow {
  /** The addressee's name; null for an announcement. */
  user_name: string | null;
}

export const MAX_SUBJECT_LENGTH = 160;
const MAX_TEXT_LENGTH = 20_000;

/**
 * The number breaks ties between messages sent in the same millisecond, which keeps the order
 * stable across pages.
 */
export const NEWEST_MESSAGES_FIRST = 'gmt_send_time DESC, message_no DESC';

/**
 * The left join keeps announcements, whose null account matches no row in `accounts`.
 */
const STORED_MESSAGES = `
  SELECT message.*, accounts.user_name FROM user_messages message LEFT JOIN accounts USING (fund_account)`;

export const isAnnouncement = (type: MessageType): boolean => type === 'NEWS_ANNOUNCE';

/**
 * Normalizes without refusing missing fields. A publication passes through here twice, first for
 * its request and again in `storeMessage`, so the result must be valid input that yields the same
 * values.
 */
function readMessage({ type, fundAccount, subject, text, referenceNo, publishedBy }: MessageInput) {
  const messageType = normalizeMessageType(type);
  return {
    type: messageType,
    fundAccount: isAnnouncement(messageType) ? null : trimmed(fundAccount),
    subject: trimmed(subject),
    text: trimmed(text),
    referenceNo: trimmed(referenceNo),
    publishedBy: trimmed(publishedBy || 'system'),
  };
}

/** Stores a message inside the caller's transaction and tells its number. Its text is HTML, stored as given. */
export function storeMessage(exchange: ExchangeContext, input: MessageInput): string {
  const { type, fundAccount, subject, text, referenceNo, publishedBy } = readMessage(input);
  // Called for its refusal alone: an unknown account stops the message before anything is written.
  if (fundAccount) account(exchange, fundAccount);
  invariant(fundAccount || isAnnouncement(type), 'MISSING_MESSAGE_ACCOUNT', '非公告消息必须指定资金账户');
  invariant(subject, 'MISSING_MESSAGE_SUBJECT', '消息标题不能为空');
  // `length` counts UTF-16 units, so a character outside the basic plane, such as an emoji, takes
  // two or more of the 160.
  invariant(subject.length <= MAX_SUBJECT_LENGTH, 'MESSAGE_SUBJECT_TOO_LONG', '消息标题不能超过 160 个字符');
  invariant(text, 'MISSING_MESSAGE_TEXT', '消息内容不能为空');
  invariant(text.length <= MAX_TEXT_LENGTH, 'MESSAGE_TEXT_TOO_LONG', '消息内容不能超过 20,000 个字符');

  const messageNo = makeId('MSG');
  // One instant serves both time columns, as epoch milliseconds and as ISO text.
  const now = new Date();
  // The reference and publisher are cut to fit rather than refused. A publisher of spaces only
  // becomes empty when trimmed, hence the second fallback to "system". Announcements start as
  // read, so they do not add to unread counts.
  insertRow<UserMessageRow>(exchange.db, 'user_messages', {
    message_no: messageNo,
    message_type: type,
    fund_account: fundAccount,
    subject,
    message_text: text,
    reference_no: cutText(referenceNo, 160),
    published_by: cutText(publishedBy, 80) || 'system',
    is_read: toFlag(isAnnouncement(type)),
    gmt_send_time: now.getTime(),
    created_at: now.toISOString(),
  });
  return messageNo;
}

/** `storeMessage` for a caller that goes on to announce the message. Neither raises an event itself. */
export const insertMessage = (exchange: ExchangeContext, input: MessageInput): StoredMessage =>
  queryRow(exchange.db, `${STORED_MESSAGES} WHERE message_no = ?`, storeMessage(exchange, input));

/**
 * The whole stored row is the payload, including the addressee's name from the join.
 */
export const messagePublished = (message: StoredMessage): IntegrationEvent => ({
  topic: 'notification.published',
  aggregateType: 'MESSAGE',
  aggregateId: message.message_no,
  payload: message,
});

/** An administrator's publication. */
export function publishMessage(
  exchange: ExchangeContext,
  input: MessageInput & Input<'idempotencyKey'>,
): StoredMessage {
  // Normalized first, so that requests differing only in outer spaces share a scope and compare
  // alike.
  const request = readMessage(input);
  // Keys are kept apart by type and addressee; an announcement gets
  // `MESSAGE_PUBLISH:NEWS_ANNOUNCE:PUBLIC`.
  const scope = `MESSAGE_PUBLISH:${request.type}:${request.fundAccount || 'PUBLIC'}`;
  return runCommand(exchange, { scope, key: input.idempotencyKey, request }, () => {
    const message = insertMessage(exchange, request);
    // Runs inside the command, so a replayed request announces nothing again.
    announce(exchange, messagePublished(message));
    return message;
  });
}

export function listAdminMessages(
  { db }: ExchangeContext,
  input: PageInput & Input<'type' | 'fundAccount' | 'unread' | 'query'> = {},
): StoredMessage[] {
  // A blank filter value adds no condition. `unread` is the reverse of the column: "no" becomes
  // `is_read = 1`. The account column is qualified because both joined tables have one.
  const filter = new Filter()
    .equals('message_type', input.type ? normalizeMessageType(input.type) : '')
    .equals('message.fund_account', trimmed(input.fundAccount))
    .when(!isBlank(input.unread), 'is_read = ?', toFlag(!booleanFlag(input.unread)))
    .search(['message_no', 'subject', 'message_text', 'reference_no', 'message.fund_account'], input.query);
  const page = readPage(input, 500, 2000);
  return queryList(db, { select: STORED_MESSAGES, filter, orderBy: NEWEST_MESSAGES_FIRST, page });
}
