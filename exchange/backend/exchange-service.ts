/*
 * Builds the exchange's service object out of groups of operations, each a function that takes the
 * context first. `createExchangeService` makes the context from the database and the optional bus,
 * sets up the ledger baseline on it, and binds it to every operation, so that callers pass only
 * the remaining arguments.
 */
import { accountOperations } from './accounts/operations.ts';
import { auctionOperations } from './auctions/operations.ts';
import { approvalOperations } from './back-office/approvals/operations.ts';
import { adminAuditOperations } from './back-office/audit/operations.ts';
import { reportOperations } from './back-office/reports/operations.ts';
import { settlementOperations } from './back-office/settlement/operations.ts';
import type { ExchangeContext } from './domain/context.ts';
import { type Bound, bindOperations } from './domain/operations.ts';
import { fundOperations } from './funds/operations.ts';
import { initializeLedgerBaseline } from './ledger/asset-ledger.ts';
import { ledgerOperations } from './ledger/operations.ts';
import { pickupOperations } from './pickup/operations.ts';
import { recordOperations } from './records/operations.ts';
import type { ExchangeEventBus } from './system/event-bus.ts';
import type { DatabaseSync } from './system/node-services/database.ts';
import { tradingOperations } from './trading/operations.ts';
import { venueOperations } from './venues/operations.ts';

/**
 * The groups merge into one flat record, so a name used in two groups would keep only the later
 * function.
 */
const operations = {
  ...accountOperations,
  ...fundOperations,
  ...ledgerOperations,
  ...approvalOperations,
  ...adminAuditOperations,
  ...venueOperations,
  ...auctionOperations,
  ...pickupOperations,
  ...tradingOperations,
  ...recordOperations,
  ...settlementOperations,
  ...reportOperations,
};

/** Every business operation of the exchange, bound to one database and one bus. */
export type ExchangeService = ExchangeContext & Bound<typeof operations>;

export function createExchangeService(db: DatabaseSync, eventBus?: ExchangeEventBus): ExchangeService {
  const exchange: ExchangeContext = { db, eventBus };
  // This runs before the service is returned; if it throws, the caller gets no service.
  initializeLedgerBaseline(exchange);
  // The operations hold `exchange` itself, so replacing `db` on the returned object would not
  // reach them.
  return { ...exchange, ...bindOperations(exchange, operations) };
}
