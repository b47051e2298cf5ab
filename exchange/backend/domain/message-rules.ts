import { invariant } from './errors.ts';
import { isOneOf, textOf, upperCased } from './input.ts';

export const MESSAGE_TYPES = ['NEWS_ANNOUNCE', 'TRADE_SUCCESS', 'APPLY_MESSAGE', 'PERSONAL_MESSAGE'] as const;
export type MessageType = (typeof MESSAGE_TYPES)[number];

export function normalizeMessageType(value?: unknown): MessageType {
  const type = upperCased(value || 'PERSONAL_MESSAGE').replace(/^JS_/, '');
  invariant(isOneOf(MESSAGE_TYPES, type), 'INVALID_MESSAGE_TYPE', '消息类型必须为公告、成交、申请或个人消息');
  return type;
}

/** The legacy pages put "JS_" before a type and expect to get it back. */
export const requestedMessageType = (value: unknown, type: MessageType): string =>
  upperCased(value).startsWith('JS_') ? `JS_${type}` : type;

/** Message texts are HTML, so every value put into one goes through here. */
export function escapeMessageHtml(value: unknown): string {
  return textOf(value)
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&#039;');
}
