/** Order statuses that are still on the book: listed and partly filled. */
export const ACTIVE_STATUSES: readonly number[] = [2, 7];

export const ACCOUNT_TRADING_STATUSES = ['ACTIVE', 'BUY_ONLY', 'SELL_ONLY', 'SUSPENDED'] as const;
export type AccountTradingStatus = (typeof ACCOUNT_TRADING_STATUSES)[number];

/**
 * `as const` keeps the literal texts, from which the type below is drawn. The same array serves
 * `isOneOf` at run time, so check and type change together.
 */
export const PICKUP_STATUSES = ['PENDING', 'REVOKED', 'APPROVED', 'COMPLETED', 'REJECTED'] as const;
export type PickupStatus = (typeof PICKUP_STATUSES)[number];

export const LOGISTICS_STATUSES = [
  'PREPARING',
  'SHIPPED',
  'IN_TRANSIT',
  'DELIVERING',
  'DELIVERED',
  'EXCEPTION',
] as const;
export type LogisticsStatus = (typeof LOGISTICS_STATUSES)[number];
