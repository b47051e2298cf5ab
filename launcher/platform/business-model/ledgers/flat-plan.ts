import type { PlanVersion } from '#business-model/domain/rollouts.ts';
import { share } from '../frame/figures.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { uplineOf } from '../network/relationships.ts';
import { type Earning, earning } from './earnings.ts';
import { netAmountOf } from './orders.ts';
import type { Order } from './tables.ts';

const SPONSOR_RATE_BPS = 800;

/** The plan under which the demo's past months were settled: a flat rate to each direct sponsor. */
export const FLAT_PLAN: PlanVersion = { id: 'plan_legacy', version: 1, name: '现行直推制度', status: 'active' };

export function flatEarnings(records: ProjectRecords, sold: Order[]): Earning[] {
  return sold.flatMap((order) => {
    const [sponsor] = uplineOf(records, order.volumeOwnerPartyId);
    return sponsor ? earning(sponsor, 'DIRECT_SPONSOR', share(netAmountOf(order), SPONSOR_RATE_BPS)) : [];
  });
}
