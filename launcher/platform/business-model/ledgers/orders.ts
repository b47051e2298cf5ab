/*
 * Takes an order from creation to confirmation and refund, and keeps its volume ledger in step.
 * Nothing is booked until confirmation, which posts volume for each line; refunds then book
 * negative volume and add a reversal. Status, updatedAt and the refund totals are changed on the
 * stored order itself, so the order in which they are set matters to the entries written from
 * them. Settlement code reads the outcome through effectiveOrders and netAmountOf.
 */
import type { NewCommerceOrder, OrderRefund } from '#business-model/api/operations/ledgers.ts';
import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import type { OrderStatus } from '#business-model/domain/ledgers.ts';
import { ensure } from '../../refusal.ts';
import { total, within } from '../frame/figures.ts';
import type { Unscoped } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { parties, positions } from '../network/tables.ts';
import { type Order, orders, reversals, volumeEntries } from './tables.ts';

/**
 * Checks come before the insert, so a refused order leaves no record. The gross amount is derived
 * from the lines: 2 units at 20,000 and 1 at 5,000 give 45,000.
 */
export function createOrder(records: ProjectRecords, fields: Unscoped<NewCommerceOrder>): Order {
  const { store, project } = records;
  records.find(parties, fields.buyerPartyId);
  records.find(parties, fields.volumeOwnerPartyId);
  ensure(/^[A-Z]{3}$/.test(fields.currency), '币种必须是三位大写字母', 400);
  ensure(!records.has(orders, { orderNo: fields.orderNo }), '订单号已存在');
  // Only this model ties volume to a position, which must belong to the same party that owns the
  // volume.
  if (project.modelType === 'binary_network') {
    const position = records.find(positions, fields.volumeOwnerPositionId ?? '');
    ensure(position.ownerPartyId === fields.volumeOwnerPartyId, '经营位置不属于业绩主体');
  }
  return records.add(orders, {
    ...fields,
    lines: fields.lines.map((line) => ({ ...line, id: store.stamp('line').id, refundedQuantity: 0 })),
    grossAmountMinor: total(fields.lines, (line) => line.quantity * line.unitPriceMinor),
    refundedMinor: 0,
    status: 'created',
    updatedAt: store.now(),
  });
}

/**
 * Moves an order one step, and only from the status the caller names, so a repeated or skipped
 * step is refused.
 */
export function advanceOrder(records: ProjectRecords, id: string, from: OrderStatus, status: OrderStatus): Order {
  const order = records.find(orders, id);
  ensure(order.status === from, '订单当前状态不允许该操作');
  return Object.assign(order, { status, updatedAt: records.store.now() });
}

/** A negative quantity reverses volume. */
function bookVolumes(records: ProjectRecords, order: Order, line: Order['lines'][number], quantity: number): void {
  // The direction is part of the key below, which keeps a line's posting apart from its reversals.
  const direction = quantity > 0 ? 'POST' : 'REVERSAL';
  for (const [volumeType, unitVolume] of Object.entries(line.unitVolumes)) {
    records.add(volumeEntries, {
      partyId: order.volumeOwnerPartyId,
      positionId: order.volumeOwnerPositionId,
      orderId: order.id,
      orderLineId: line.id,
      volumeType,
      direction,
      amount: unitVolume * quantity,
      idempotencyKey: `${line.id}:${volumeType}:${direction}:${line.refundedQuantity}`,
      effectiveAt: order.updatedAt,
    });
  }
}

export function confirmOrder(records: ProjectRecords, id: string, effectiveAt = records.store.now()): Order {
  // The order's updatedAt is overwritten with effectiveAt before any volume is booked, because
  // bookVolumes dates its entries by updatedAt.
  const order = Object.assign(advanceOrder(records, id, 'delivered', 'effective'), {
    effectiveAt,
    updatedAt: effectiveAt,
  });
  for (const line of order.lines) bookVolumes(records, order, line, line.quantity);
  return order;
}

/**
 * Refunds quantities of order lines, in one or several calls, and returns the order with its new
 * status.
 */
export function refundOrder(records: ProjectRecords, id: string, refund: Unscoped<OrderRefund>): Order {
  const { reason, idempotencyKey } = refund;
  const order = records.find(orders, id);
  // A repeated key for the same order returns the order as it stands, so a retried request books
  // nothing twice.
  if (records.has(reversals, { orderId: id, idempotencyKey })) return order;
  ensure(order.effectiveAt, '只有已生效的订单可以退款');
  // Every line is checked before the first one is changed, so a refusal leaves the order
  // untouched.
  const returned = refund.lines.map(({ orderLineId, quantity }) => {
    const line = order.lines.find((candidate) => candidate.id === orderLineId);
    ensure(line && line.refundedQuantity + quantity <= line.quantity, '退款数量超过订单行的剩余数量');
    return { line, quantity };
  });

  // Set before the loop, since the reversing volume entries take their date from it.
  order.updatedAt = records.store.now();
  for (const { line, quantity } of returned) {
    // Raised before booking because the volume key ends in this quantity: two refunds of 1 unit on
    // a line get keys ending in 1 and 2, not the same key twice.
    line.refundedQuantity += quantity;
    bookVolumes(records, order, line, -quantity);
  }
  const amountMinor = total(returned, ({ line, quantity }) => line.unitPriceMinor * quantity);
  records.add(reversals, { orderId: id, reason, idempotencyKey, amountMinor });
  order.refundedMinor += amountMinor;
  // One line with any quantity left keeps the whole order partially refunded.
  order.status = order.lines.every((line) => line.refundedQuantity === line.quantity)
    ? 'refunded'
    : 'partially_refunded';
  return order;
}

/** The orders that became effective in a period. */
export function effectiveOrders(records: ProjectRecords, period: PeriodBounds): Order[] {
  // Selection goes by the effective date and not by status, so orders refunded later stay in their
  // period and count with their net amount.
  return records.all(orders).filter(({ effectiveAt }) => effectiveAt && within(period, effectiveAt));
}

export const netAmountOf = (order: Order) => order.grossAmountMinor - order.refundedMinor;

/** The volume of these orders, net of refunds. It is counted in whole currency units. */
export function volumeOf(records: ProjectRecords, sold: readonly Order[], volumeType: string): number {
  const entries = sold.flatMap(({ id }) => records.where(volumeEntries, { orderId: id, volumeType }));
  return total(entries, (entry) => entry.amount);
}
