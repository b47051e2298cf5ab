import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import type { Relationship } from '#business-model/domain/party.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { effectiveOrders } from '../ledgers/orders.ts';
import type { Order } from '../ledgers/tables.ts';
import { inForce } from '../network/relationships.ts';
import { relationships } from '../network/tables.ts';

const ATTRIBUTION = 'CUSTOMER_ATTRIBUTION';

/** The attribution that held for the buyer when the order was created. */
export function attributionOf(records: ProjectRecords, { buyerPartyId, createdAt }: Order): Relationship | undefined {
  return records
    .where(relationships, { type: ATTRIBUTION, fromPartyId: buyerPartyId })
    .findLast(({ startsAt, endsAt }) => startsAt <= createdAt && (!endsAt || createdAt < endsAt));
}

/** Of the customers attributed to one party, or to anyone, those who bought in the period are retained. */
export function retentionOf(records: ProjectRecords, period: PeriodBounds, toPartyId?: string) {
  const customers = new Set(inForce(records, { type: ATTRIBUTION, toPartyId }).map(({ fromPartyId }) => fromPartyId));
  const buyers = new Set(effectiveOrders(records, period).map(({ buyerPartyId }) => buyerPartyId));
  return { eligible: customers.size, retained: [...customers].filter((id) => buyers.has(id)).length };
}
