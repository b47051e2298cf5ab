/*
 * Supplies two ready-made starting points for the studio, one for a nested webhook and one for a
 * flat payload. Each pairs a complete mapping with a synthetic sample that fits it, so the two
 * must be changed together: renaming a field in the sample without its path would break the match.
 */
import { indentedJson } from '../../../lib/format.ts';
import type { AdapterMapping } from '../../../lib/mappings.ts';

export interface MappingTemplate {
  mapping: AdapterMapping;
  /** A synthetic payload, as the text that the editor starts with. */
  sample: string;
}

/**
 * Dots in a path step into nested objects: `data.amount` leads to 12800, which in minor units is
 * 128.00 USD. The sample's type, `payment.captured`, is the raw value listed for
 * `transaction.settled`.
 */
export const nestedWebhookTemplate: MappingTemplate = {
  mapping: {
    name: 'Nested Webhook Adapter',
    amountUnit: 'minor',
    fieldMap: {
      externalEventId: 'id',
      eventType: 'type',
      occurredAt: 'created_at',
      transactionId: 'data.transaction_id',
      amount: 'data.amount',
      currency: 'data.currency',
      merchantName: 'data.merchant',
    },
    eventMap: {
      'authorization.approved': 'payment.authorized',
      'transaction.settled': 'payment.captured',
      'refund.completed': 'refund.completed',
    },
  },
  sample: indentedJson({
    id: 'evt_synthetic_1001',
    type: 'payment.captured',
    created_at: '2026-08-20T08:30:00.000Z',
    data: { transaction_id: 'txn_synthetic_1001', amount: 12800, currency: 'USD', merchant: 'PAMU Synthetic Store' },
  }),
};

/**
 * Describes a sale of the same size in another shape: the amount is the string "128.00" in major
 * units, the keys all lie at the top level, and the event type is read from `status`, where
 * "SETTLED" stands for `transaction.settled`.
 */
export const flatPayloadTemplate: MappingTemplate = {
  mapping: {
    name: 'Flat Payload Adapter',
    amountUnit: 'major',
    fieldMap: {
      externalEventId: 'event_id',
      eventType: 'status',
      occurredAt: 'timestamp',
      transactionId: 'transaction_id',
      amount: 'amount',
      currency: 'currency',
      merchantName: 'merchant_name',
    },
    eventMap: {
      'authorization.approved': 'AUTHORIZED',
      'transaction.settled': 'SETTLED',
      'refund.completed': 'REFUNDED',
    },
  },
  sample: indentedJson({
    event_id: 'evt_synthetic_2001',
    status: 'SETTLED',
    timestamp: '2026-08-20T08:30:00.000Z',
    transaction_id: 'txn_synthetic_2001',
    amount: '128.00',
    currency: 'USD',
    merchant_name: 'PAMU Synthetic Store',
  }),
};
