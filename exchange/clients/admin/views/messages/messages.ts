/*
 * Lists the messages held in the store as a filterable table with metrics above it. The filters
 * narrow the table and its count, while the metrics are computed from the whole list.
 * Announcements are treated apart throughout: they are shown as public, and they stay out of the
 * targeted, receiver and unread figures. The same render function serves the view and the filter
 * controls.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { drawMetrics, longText, pill, type Status, statusPill, twoLines } from '../../../shared/pieces.ts';
import { refillSelect } from '../../../shared/select.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { accountFilterChoices } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { Store } from '../../frame/store.ts';

type Message = Store['adminMessages'][number];

const TYPES: Record<string, Status> = {
  NEWS_ANNOUNCE: ['平台公告', ''],
  TRADE_SUCCESS: ['成交回报', 'success'],
  APPLY_MESSAGE: ['申请消息', 'pending'],
  PERSONAL_MESSAGE: ['个人消息', ''],
};

const isAnnouncement = (message: Message) => message.message_type === 'NEWS_ANNOUNCE';

/**
 * Builds a plain preview from text that may hold tags. Each tag becomes a space instead of
 * vanishing, so that two adjoining paragraphs "one" and "two" read "one two" and not "onetwo"; the
 * runs of white space this leaves are then collapsed.
 */
function contentCell({ subject, message_text }: Message): Markup {
  const preview = message_text
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  return html`<strong>${subject}</strong><small>${longText(preview)}</small>`;
}

/**
 * The announcement test comes first, so the is_read value of an announcement has no effect on its
 * pill.
 */
function readPill(message: Message): Markup {
  if (isAnnouncement(message)) return pill('公共', 'success');
  return message.is_read ? pill('已读', 'success') : pill('未读', 'pending');
}

const COLUMNS: Columns<Message> = {
  '发送时间 / 消息编号': (row) => twoLines(dateTime(row.created_at), row.message_no),
  类型: (row) => statusPill(TYPES, row.message_type, ''),
  接收对象: (row) =>
    isAnnouncement(row) ? twoLines('全部用户', '公共可见') : twoLines(row.fund_account, row.user_name || '—'),
  '标题 / 内容摘要': contentCell,
  状态: readPill,
  业务编号: (row) => row.reference_no || '—',
  发布来源: (row) => twoLines(row.published_by, row.read_at ? `读取于 ${dateTime(row.read_at)}` : '—'),
};

/**
 * Everything that is not an announcement counts as targeted, including types without an entry in
 * TYPES. Two announcements and three notices to accounts A, A and B give 5 messages, 3 targeted
 * and 2 receivers.
 */
function renderMetrics(messages: readonly Message[]): void {
  const targeted = messages.filter((message) => !isAnnouncement(message));
  const announcements = messages.length - targeted.length;
  const receivers = new Set(targeted.map((message) => message.fund_account)).size;
  const unread = targeted.filter((message) => !message.is_read).length;
  const tradeReports = targeted.filter((message) => message.message_type === 'TRADE_SUCCESS').length;
  drawMetrics('message-metric-grid', [
    { label: '累计消息', value: number(messages.length), note: `${number(announcements)} 条公共公告`, icon: '讯' },
    { label: '定向通知', value: number(targeted.length), note: `${number(receivers)} 个接收账户`, icon: '定' },
    { label: '用户未读', value: number(unread), note: '不含公共公告', icon: '未' },
    { label: '成交回报', value: number(tradeReports), note: '由交易事务自动生成', icon: '成' },
  ]);
}

/**
 * The search sees the stored type code, such as TRADE_SUCCESS, and not the label on the pill. It
 * also gets the message text with its tags, not the shortened preview.
 */
const searchedFields = (row: Message) => [
  row.message_no,
  row.message_type,
  row.fund_account,
  row.user_name,
  row.subject,
  row.message_text,
  row.reference_no,
  row.published_by,
];

function renderMessages({ store }: AdminContext): void {
  // The choices are refilled before the filtering below uses this select, so that its options are
  // in place when the account filter is applied.
  refillSelect('message-account', accountFilterChoices(store));
  const rows = filterRows(store.adminMessages, {
    search: ['message-search', searchedFields],
    selects: {
      'message-type': (row) => row.message_type,
      'message-account': (row) => row.fund_account,
      // An announcement has no reader, so it never counts as unread.
      'message-read': (row) => (isAnnouncement(row) || row.is_read ? 'read' : 'unread'),
    },
  });
  renderMetrics(store.adminMessages);
  setText('message-count', `${rows.length} 条消息`);
  drawTable('message-table', { columns: COLUMNS, rows, empty: '没有匹配的运营消息' });
}

export const messagesView: AdminView = {
  id: 'messages',
  render: renderMessages,
  bind: (admin) =>
    bindFilters(admin, ['message-search', 'message-type', 'message-account', 'message-read'], renderMessages),
};
