/*
 * Answers the legacy message endpoints: lists, details, unread counts and marking as read. Lists
 * and details come from factories that hold a default type, so several paths share one
 * implementation and differ only in the type used when the body names none.
 */
import { jsonText } from '../json-text.ts';
import { jsonDataUnlessEmpty, success } from './envelope.ts';
import type { CompatRoutes, MemberCall } from './member-call.ts';

const MESSAGE_NO = ['id', 'message_id', 'message_no'];

/**
 * A type in the body outranks the default, so the path alone does not fix which messages are
 * listed.
 */
function messageList(defaultType: string) {
  return ({ service, fundAccount, field }: MemberCall) =>
    jsonDataUnlessEmpty(
      service.listUserMessages({
        fundAccount,
        type: field('type') ?? defaultType,
        pageSize: field('page_size', 'request_num'),
        currentPage: field('current_page', 'page_no'),
      }),
    );
}

/**
 * Without a default, an absent type reaches the service as undefined.
 */
function messageDetail(defaultType?: string) {
  return ({ service, fundAccount, field }: MemberCall) =>
    success(
      service.messageDetail({ fundAccount, messageNo: field(...MESSAGE_NO), type: field('type') ?? defaultType }),
    );
}

function unreadCount({ service, fundAccount }: MemberCall) {
  const { total, by_type } = service.unreadMessageCount(fundAccount);
  const count = String(total);
  // With 3 unread, the four envelope fields hold the text 3 and the row in data holds the number
  // 3.
  return success({
    count,
    unread_count: count,
    unReadCount: count,
    unreadNum: count,
    data: jsonText([{ count: total, ...by_type }]),
  });
}

export const messageRoutes = {
  '/310960.htm': messageList('PERSONAL_MESSAGE'),
  '/310964.htm': messageList('NEWS_ANNOUNCE'),
  '/310998.htm': messageList('JS_NEWS_ANNOUNCE'),
  '/310961.htm': messageDetail(),
  '/310965.htm': messageDetail('NEWS_ANNOUNCE'),

  '/310962.htm': ({ service, fundAccount, field }) => {
    const { id, read_at } = service.markMessageRead({ fundAccount, messageNo: field(...MESSAGE_NO) });
    // isRead can be constant because a failed marking throws before this line.
    return success({ id, isRead: '1', read_at });
  },

  '/310963.htm': unreadCount,
  '/313020.htm': unreadCount,

  '/313021.htm': ({ service, fundAccount }) => {
    const { updated_count, read_at } = service.markAllMessagesRead({ fundAccount });
    return success({ updated_count: String(updated_count), read_at });
  },
} satisfies CompatRoutes;
