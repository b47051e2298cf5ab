import type { ProviderEventType } from './webhooks.ts';

/** The fields of the standard event that a mapping fills, in display order. */
export const standardEventFields = [
  { key: 'externalEventId', label: '事件唯一编号', path: 'externalEventId' },
  { key: 'eventType', label: '事件类型', path: 'eventType' },
  { key: 'occurredAt', label: '发生时间', path: 'occurredAt' },
  { key: 'transactionId', label: '交易编号', path: 'transaction.id' },
  { key: 'amount', label: '交易金额', path: 'transaction.amountMinor' },
  { key: 'currency', label: '币种', path: 'transaction.currency' },
  { key: 'merchantName', label: '商户名称', path: 'transaction.merchantName' },
] as const;

export type StandardField = (typeof standardEventFields)[number]['key'];

/** How a provider's own payload translates into the standard event. */
export interface AdapterMapping {
  name: string;
  amountUnit: 'minor' | 'major';
  /** Each field's path in the provider's JSON: keys joined by dots. */
  fieldMap: Record<StandardField, string>;
  /** The provider's own value for each event type. */
  eventMap: Record<ProviderEventType, string>;
}

export interface PublishedMapping extends AdapterMapping {
  version: number;
  mappingCoverage: number;
}

/** The share of the ten items that is filled, in percent. */
export function mappingCompleteness({ fieldMap, eventMap }: AdapterMapping): number {
  const items = [...Object.values(fieldMap), ...Object.values(eventMap)];
  return Math.round((100 * items.filter(Boolean).length) / items.length);
}
