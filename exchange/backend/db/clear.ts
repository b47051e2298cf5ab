import type { DatabaseSync } from '../system/node-services/database.ts';
import { inTransaction } from './transaction.ts';

/** Tables that refer to others come before those they refer to. */
export const BUSINESS_TABLES = [
  'integration_outbox',
  'price_alerts',
  'watchlist_entries',
  'venue_appointments',
  'venue_goods',
  'venue_sections',
  'venue_sessions',
  'exhibition_halls',
  'venues',
  'customer_addresses',
  'customer_profiles',
  'user_messages',
  'fund_transfers',
  'pre_auction_orders',
  'auction_activity_eligibility',
  'auction_activities',
  'logistics_events',
  'logistics_shipments',
  'pickup_applications',
  'settlement_statements',
  'business_day_settlements',
  'daily_reconciliations',
  'asset_ledger_entries',
  'idempotency_records',
  'risk_events',
  'quote_points',
  'trade_returns',
  'trades',
  'trade_execution_batches',
  'entrusts',
  'positions',
  'instruments',
  'accounts',
];

/** Empties the business tables, all or none. The market's configuration and the back office's records stay. */
export function clearBusinessData(db: DatabaseSync): void {
  inTransaction(db, () => db.exec(BUSINESS_TABLES.map((table) => `DELETE FROM ${table};`).join('\n')));
}
