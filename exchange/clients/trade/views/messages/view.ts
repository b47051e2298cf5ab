/*
 * Builds the message centre as markup from state.messages, state.unread and state.messageTab,
 * changing none of them. The chosen tab filters the list, the remaining messages become cards, and
 * these or an empty notice stand below the summary and the tabs. Cards carry the message id and
 * type in data attributes, the two values openMessage takes.
 */
import { html, type Markup } from '#runtime/markup.ts';
import type { Message } from '../../answers.ts';
import { type Choice, cardsOr, emptyState, mark, tabs } from '../../kit/blocks.ts';
import { dateTime } from '../../kit/dates.ts';
import { servicePage } from '../../kit/shell.ts';
import { messageMeta } from '../../kit/vocabulary.ts';
import { state } from '../../state.ts';

const TABS: Choice[] = [
  ['ALL', '全部'],
  ['NEWS', '公告'],
  ['TRADE_SUCCESS', '成交'],
  ['APPLY_MESSAGE', '申请'],
  ['PERSONAL_MESSAGE', '账户'],
];

export const isAnnouncement = (type: string) => type === 'NEWS_ANNOUNCE' || type === 'JS_NEWS_ANNOUNCE';

/**
 * Tab keys double as message types, with two exceptions: ALL admits everything and NEWS covers
 * both announcement types. A TRADE_SUCCESS message therefore passes under ALL and under its own
 * tab, but not under NEWS.
 */
function isInTab({ type }: Message): boolean {
  const tab = state.messageTab;
  return tab === 'NEWS' ? isAnnouncement(type) : tab === 'ALL' || tab === type;
}

function summary(): Markup {
  return html`
    <section class="hero list-row message-summary">
      <div><small>未读通知</small><strong class="headline">${state.unread}</strong><small>成交、申请与账户消息</small></div>
      <button data-read-all ${state.unread === 0 && 'disabled'}>全部已读</button>
    </section>`;
}

/**
 * isRead is compared with the string '0', so a message without the flag gets no unread class.
 */
function messageCard(message: Message): Markup {
  const meta = messageMeta(message.type);
  return html`
    <button class="card list-row message-card ${message.isRead === '0' && 'unread'}" data-message-id="${message.id}"
      data-message-type="${message.type}">
      ${mark(meta.mark, meta.tone)}
      <div>
        <div class="split"><small>${meta.label}</small><small>${dateTime(message.gmtSendTime)}</small></div>
        <strong>${message.subject}</strong>
        <small>${message.reference_no || '平台通知'}</small>
      </div>
      <span class="muted">›</span>
    </button>`;
}

export function renderMessages(): Markup {
  const cards = state.messages.filter(isInTab).map(messageCard);
  return servicePage(
    '消息中心',
    html`
      ${summary()}
      ${tabs('data-message-tab', TABS, state.messageTab)}
      ${cardsOr(cards, emptyState('信', '暂无此类消息', '新的通知将在这里展示'))}`,
  );
}
