/*
 * Exercises messages through the service of a fresh test exchange: publishing with an idempotency
 * key, who may read a message, read marks and the refusals of bad input. Each test builds its own
 * exchange, so no message carries over from one to the next.
 */
import { expect, test } from 'vitest';
import { BUYER, createTestExchange, refusalOf, SELLER } from '../testing/exchange-fixture.ts';

const MESSAGE = { fundAccount: BUYER, subject: '标题', text: '<p>内容</p>' };

test('an announcement is published once, to nobody in particular, and counts as read', () => {
  const { service, events, countRows } = createTestExchange();
  // The buyer's account is still passed in here, yet an announcement drops it.
  const publish = () => service.publishMessage({ ...MESSAGE, type: 'news_announce', idempotencyKey: 'key' });
  const message = publish();

  // Repeating the key returns the first message, and the counts below prove that neither a second
  // event nor a second outbox row arose.
  expect(publish()).toEqual(message);
  expect(message).toMatchObject({ fund_account: null, user_name: null, published_by: 'system' });
  expect([events.length, countRows('integration_outbox')]).toEqual([1, 1]);
  expect(service.listUserMessages({ type: 'js_news_announce' })).toMatchObject([
    { type: 'JS_NEWS_ANNOUNCE', isRead: '1' },
  ]);
  expect(service.messageDetail({ messageNo: message.message_no }).text).toBe(MESSAGE.text);
});

test('a personal message is for its addressee alone', () => {
  const { service } = createTestExchange();
  const messageNo = service.insertMessage(MESSAGE).message_no;
  const attempts = [
    () => service.messageDetail({ messageNo, fundAccount: SELLER }),
    () => service.messageDetail({ messageNo, fundAccount: BUYER, type: 'TRADE_SUCCESS' }),
    () => service.markMessageRead({ messageNo, fundAccount: SELLER }),
  ];
  // A wrong account and a wrong type get the same code as a message that does not exist, so the
  // answer does not reveal it.
  for (const attempt of attempts) expect(refusalOf(attempt).code).toBe('MESSAGE_NOT_FOUND');
  expect(service.listUserMessages({ fundAccount: SELLER })).toEqual([]);
});

test('read marks keep the time of the first reading', () => {
  const { db, service } = createTestExchange();
  const messageNo = service.insertMessage(MESSAGE).message_no;
  service.insertMessage({ ...MESSAGE, type: 'TRADE_SUCCESS' });
  expect(service.unreadMessageCount(BUYER)).toEqual({ total: 2, by_type: { PERSONAL_MESSAGE: 1, TRADE_SUCCESS: 1 } });

  expect(service.markMessageRead({ messageNo, fundAccount: BUYER }).isRead).toBe('1');
  // A recognisable time replaces the real one; a second marking that wrote the time again would
  // erase it.
  db.exec("UPDATE user_messages SET read_at = '2020' WHERE is_read = 1");
  service.markMessageRead({ messageNo, fundAccount: BUYER });
  expect(service.listAdminMessages({ unread: 'no', query: '内容' })).toMatchObject([
    { read_at: '2020', user_name: '买家' },
  ]);
  // Only the trade message is still unread, hence one update.
  expect(service.markAllMessagesRead({ fundAccount: BUYER }).updated_count).toBe(1);
  expect(service.unreadMessageCount(BUYER)).toEqual({ total: 0, by_type: {} });
});

// Some cases break two rules at once and so fix the order of the checks: account before subject,
// subject before text. The lengths are one above the limits of 160 and 20,000.
test.each([
  ['INVALID_MESSAGE_TYPE', { type: ' ' }],
  ['ACCOUNT_NOT_FOUND', { fundAccount: 'NOBODY' }],
  ['MISSING_MESSAGE_ACCOUNT', { fundAccount: '', subject: '' }],
  ['MESSAGE_SUBJECT_TOO_LONG', { subject: '题'.repeat(161), text: '' }],
  ['MESSAGE_TEXT_TOO_LONG', { text: '文'.repeat(20_001) }],
])('publishing is refused with %s', (code, input) => {
  const { service } = createTestExchange();
  expect(refusalOf(() => service.publishMessage({ ...MESSAGE, ...input })).code).toBe(code);
});
