import { api } from '../../api/api.ts';
import type { CommerceOrder } from '../../domain/ledgers.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { entryOf } from '../../domain/tables.ts';

interface OrderAction {
  label: string;
  tone: 'secondary' | 'danger';
  task: () => Promise<unknown>;
}

const fulfilment = {
  created: { label: '确认支付', send: api.payOrder },
  paid: { label: '确认交付', send: api.deliverOrder },
  delivered: { label: '确认有效', send: api.confirmOrder },
};

function refundOfRemainder(project: Project, order: CommerceOrder): OrderAction | undefined {
  const lines = order.lines
    .map((line) => ({ orderLineId: line.id, quantity: line.quantity - line.refundedQuantity }))
    .filter(({ quantity }) => quantity > 0);
  if (lines.length === 0) return undefined;
  // The key stays the same until the order changes, so a repeated request refunds only once.
  const idempotencyKey = `runtime-refund:${order.id}:${order.updatedAt}`;
  const refund = { ...scopeOf(project), reason: '后台操作员发起剩余数量退款', idempotencyKey, lines };
  return { label: '退款剩余', tone: 'danger', task: () => api.refundOrder(order.id, refund) };
}

/** The one step that an order's state allows, if any. */
export function nextAction(project: Project, order: CommerceOrder): OrderAction | undefined {
  if (order.status === 'effective' || order.status === 'partially_refunded') return refundOfRemainder(project, order);
  const step = entryOf(fulfilment, order.status);
  return (
    step && { label: step.label, tone: 'secondary', task: () => step.send(order.id, project.tenantId, project.id) }
  );
}
