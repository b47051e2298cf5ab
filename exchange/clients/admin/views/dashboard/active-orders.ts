import { isActive } from '../../frame/records.ts';
import type { State } from '../../frame/store.ts';

/** The orders that can still trade, and how many of them are on each side. */
export function activeOrders({ entrusts }: State) {
  const orders = entrusts.filter(isActive);
  const buys = orders.filter((order) => order.side === 'BUY').length;
  return { orders, buys, sells: orders.length - buys };
}
