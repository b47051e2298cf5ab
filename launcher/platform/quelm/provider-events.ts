/*
 * Brings payment events into one standard shape. normalize picks values out of a provider's
 * payload along the paths of its mapping, then passes the result through readStandardEvent, so
 * translated events meet the same limits as those already in standard form. The functions keep no
 * state, and bad input ends in a thrown error.
 */
import type { AdapterMapping, StandardField } from '#quelm/lib/mappings.ts';
import type { ProviderEventType, ProviderWebhookEvent } from '#quelm/lib/webhooks.ts';
import { asBody, type Body } from '../body.ts';
import { invalid, readChoice, readText, readWhole } from './answers.ts';

export const EVENT_TYPES: ProviderEventType[] = ['authorization.approved', 'transaction.settled', 'refund.completed'];

export type StandardEvent = Omit<ProviderWebhookEvent, 'connectionId'>;

/**
 * Accepts text that Date.parse understands and answers it in UTC, so 10:00 with an offset of
 * +08:00 becomes 02:00Z. A number is refused even if it could be a timestamp.
 */
function readMoment(value: unknown): string {
  const time = typeof value === 'string' ? Date.parse(value) : Number.NaN;
  if (Number.isNaN(time)) throw invalid('发生时间不是有效的时间');
  return new Date(time).toISOString();
}

function readCurrency(value: unknown): string {
  if (typeof value !== 'string' || !/^[a-z]{3}$/i.test(value)) throw invalid('币种需要三位字母代码');
  return value.toUpperCase();
}

export function readStandardEvent(body: Body): StandardEvent {
  const transaction = asBody(body.transaction);
  return {
    externalEventId: readText(body.externalEventId, '事件唯一编号', 1, 120),
    eventType: readChoice(body.eventType, '事件类型', EVENT_TYPES),
    occurredAt: readMoment(body.occurredAt),
    transaction: {
      id: readText(transaction.id, '交易编号', 1, 120),
      amountMinor: readWhole(transaction.amountMinor, '交易金额', 1),
      currency: readCurrency(transaction.currency),
      merchantName: readText(transaction.merchantName, '商户名称', 1, 100),
    },
  };
}

/**
 * Walks one key at a time: "data.amount" reads data from the payload and then amount from that.
 * Zero and empty text count as found, while null, booleans, objects and lists are refused. Numbers
 * come back as text, so an event code 7 can match a mapped "7".
 */
function valueAt(payload: unknown, path: string): string {
  const value = path.split('.').reduce((parent, key) => asBody(parent)[key], payload);
  if (typeof value !== 'string' && typeof value !== 'number') throw invalid(`Payload中没有找到字段 ${path}`);
  return String(value);
}

/** Translates a provider's own payload into the standard event. */
export function normalize({ fieldMap, eventMap, amountUnit }: AdapterMapping, payload: unknown): StandardEvent {
  const field = (key: StandardField) => valueAt(payload, fieldMap[key]);
  const eventType = EVENT_TYPES.find((type) => eventMap[type] === field('eventType'));
  if (!eventType) throw invalid(`事件值 ${field('eventType')} 没有对应的标准事件`);
  const amount = Number(field('amount'));
  return readStandardEvent({
    externalEventId: field('externalEventId'),
    eventType,
    occurredAt: field('occurredAt'),
    transaction: {
      id: field('transactionId'),
      amountMinor: amountUnit === 'major' ? Math.round(amount * 100) : amount,
      currency: field('currency'),
      merchantName: field('merchantName'),
    },
  });
}
