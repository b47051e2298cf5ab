/*
 * Builds demo ledgers by running invented orders through the same functions that serve real calls,
 * so volumes, earnings and wallet entries agree with each other. Orders for three months come
 * first, because the runs for the two past months are computed from the orders already stored.
 */
import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import { share, total } from '../frame/figures.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { parties, positions } from '../network/tables.ts';
import { FLAT_PLAN, flatEarnings } from './flat-plan.ts';
import { confirmOrder, createOrder, effectiveOrders, netAmountOf } from './orders.ts';
import { postRun, recordRun } from './settlements.ts';
import { orders } from './tables.ts';

const CURRENCY = 'USD';
const BUDGET_BPS = 1000;

/**
 * Gives the UTC calendar month at an offset from the store's current time. Date.UTC carries month
 * overflow, so offset -2 in January yields November of the previous year. The end is the first
 * instant of the following month.
 */
function monthOf(records: ProjectRecords, offset: number): PeriodBounds {
  const now = new Date(records.store.now());
  const start = (months: number) => new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + months)).toISOString();
  return { periodStart: start(offset), periodEnd: start(offset + 1) };
}

function seedOrder(records: ProjectRecords, partyId: string, quantity: number, effectiveAt: string): void {
  // The order number counts the stored orders, so the first is SO-1001 and each later one is one
  // higher. The buyer is also the volume owner.
  const order = createOrder(records, {
    orderNo: `SO-${1001 + records.all(orders).length}`,
    buyerPartyId: partyId,
    volumeOwnerPartyId: partyId,
    volumeOwnerPositionId: records.where(positions, { ownerPartyId: partyId })[0]?.id,
    currency: CURRENCY,
    lines: [{ sku: 'KIT-01', quantity, unitPriceMinor: 20_000, unitVolumes: { RV: 200, PV: 200, BV: 200 } }],
  });
  // Jumps over payment and delivery, since confirmOrder accepts nothing but a delivered order.
  Object.assign(order, { status: 'delivered', createdAt: effectiveAt });
  confirmOrder(records, order.id, effectiveAt);
}

/**
 * The pool budget is 10% of the net sales, while the flat plan pays 8% to direct sponsors: sales
 * of 100,000 give a budget of 10,000 and at most 8,000 in earnings.
 */
function seedRun(records: ProjectRecords, period: PeriodBounds) {
  const sold = effectiveOrders(records, period);
  const budget = { poolBudgetMinor: share(total(sold, netAmountOf), BUDGET_BPS), periodCapLossMinor: 0 };
  return recordRun(
    records,
    { ...period, ...budget, planVersionId: FLAT_PLAN.id, currency: CURRENCY },
    flatEarnings(records, sold),
  );
}

/** Three months of growing orders: the first is settled and posted, the second waits for review, this one is open. */
export function seedLedgers(records: ProjectRecords): void {
  const people = records.where(parties, { type: 'individual' });
  // Without individuals there are no orders, and so no runs either.
  if (people.length === 0) return;
  for (const offset of [-2, -1, 0]) {
    // This month's are of today, the day with which a new plan's sandbox starts.
    const effectiveAt = offset < 0 ? monthOf(records, offset).periodStart : records.store.now();
    // Quantities run from 1 to 5: the first person buys 1, 2 and 3 units over the three months,
    // the third person 3, 4 and 5.
    for (const [index, { id }] of people.entries()) seedOrder(records, id, 3 + offset + (index % 3), effectiveAt);
  }
  postRun(records, seedRun(records, monthOf(records, -2)).id);
  seedRun(records, monthOf(records, -1));
}
