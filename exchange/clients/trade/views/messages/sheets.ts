/*
 * Opens one message in a sheet and offers to mark the whole inbox as read. Opening fetches the
 * text first, then reports an unread account message as read, changes its entry in state.messages,
 * refreshes state.unread and redraws the page. Announcements use another endpoint and skip the
 * read step.
 */
import { html } from '#runtime/markup.ts';
import { asNumber } from '../../../shared/numbers.ts';
import type { Message } from '../../answers.ts';
import { own, post } from '../../api.ts';
import { loadMessages } from '../../data/services.ts';
import { runMutation } from '../../frame/mutation.ts';
import { render } from '../../frame/render.ts';
import { loadThenOpen, openSheet } from '../../frame/sheet.ts';
import { toastFailure } from '../../frame/toast.ts';
import { plainMessage, rows, warning } from '../../kit/blocks.ts';
import { dateTime } from '../../kit/dates.ts';
import { messageMeta } from '../../kit/vocabulary.ts';
import { state } from '../../state.ts';
import { isAnnouncement } from './view.ts';

async function markRead(message: Message): Promise<void> {
  // The post has to succeed before the local flag changes. If it throws, the entry keeps isRead
  // '0' and opening the message again repeats the attempt.
  await post('/310962.htm', own({ id: message.id }));
  message.isRead = '1';
  const { unread_count, count } = await post('/310963.htm', own());
  // The total may come under either name. The ?? keeps an unread_count of 0 and turns to count
  // only when the first is null or undefined.
  state.unread = asNumber(unread_count ?? count);
  render();
}

export function openMessage(id: string, type: string): Promise<void> {
  return loadThenOpen(async () => {
    // The text comes first: a message that could not be shown stays unread.
    const detail = await post(isAnnouncement(type) ? '/310965.htm' : '/310961.htm', own({ id, type }));
    const listed = state.messages.find((message) => message.id === id);
    // A failed read report ends in toastFailure, so the sheet still opens with the text already
    // fetched.
    if (!isAnnouncement(type) && listed?.isRead === '0') await markRead(listed).catch(toastFailure);
    return {
      kicker: `${messageMeta(type).label}详情`,
      title: detail.subject || listed?.subject || '平台通知',
      body: html`
        <div class="split">
          <small>${dateTime(detail.gmtSendTime || listed?.gmtSendTime)}</small>
          <small>${detail.reference_no || listed?.reference_no || '拍卖交易系统'}</small>
        </div>
        <p class="message-text">${plainMessage(detail.text)}</p>`,
      confirm: '知道了',
      tone: 'green',
    };
  });
}

export function confirmReadAll(): void {
  // With nothing unread, no sheet opens and no request is sent.
  if (state.unread === 0) return;
  openSheet({
    kicker: '消息管理',
    title: '全部标记为已读',
    body: html`
      ${rows([
        ['资金账号', state.account],
        ['当前未读', `${state.unread} 条`],
      ])}
      ${warning('将把账户消息、成交回报和申请进度全部标记为已读，平台公告不计入未读数量。')}`,
    confirm: '全部已读',
    onConfirm: () => runMutation(() => post('/313021.htm', own()), '消息已全部标记为已读', { reloadOwn: loadMessages }),
  });
}
