import { clearBusinessData } from '../../db/clear.ts';
import { queryNumber } from '../../db/query.ts';
import { inJoinedTransaction } from '../../db/transaction.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { seedAuctionActivities } from './auctions.ts';
import { hasRows } from './common.ts';
import { seedCustomers, seedMessages } from './customers.ts';
import { seedLogistics, seedPickupApplication, seedTradeReturn } from './deliveries.ts';
import { LAST_INSTRUMENT, MEMBER, seedAccounts, seedInstruments, seedOrdersAndFills, seedPositions } from './market.ts';
import { seedVenueCenter } from './venues.ts';

// The pickup comes before the fills and the return after them; the member's balances depend on that order.
const FULL_SEEDING = [
  seedAccounts,
  seedCustomers,
  seedInstruments,
  seedPositions,
  seedAuctionActivities,
  seedVenueCenter,
  seedPickupApplication,
  seedMessages,
  seedLogistics,
  seedOrdersAndFills,
  seedTradeReturn,
];

/** Each of these writes only where it finds nothing. */
const TOP_UP = [
  seedAuctionActivities,
  seedVenueCenter,
  seedPickupApplication,
  seedMessages,
  seedCustomers,
  seedLogistics,
  seedTradeReturn,
];

/** The instruments were written in order, and none is ever removed: with the last there are all. */
function holdsDemoData({ db }: ExchangeService): boolean {
  const sql = `
    SELECT EXISTS (SELECT 1 FROM accounts WHERE fund_account = ?)
       AND EXISTS (SELECT 1 FROM instruments WHERE stock_code = ? COLLATE NOCASE)`;
  return queryNumber(db, sql, MEMBER, LAST_INSTRUMENT) === 1;
}

/**
 * Writes the demo data through the services, so that ledger, outbox and messages come out as for a real member.
 * Tells whether it seeded in full, which it does for an empty store or, after clearing it, with `force`.
 */
export function seedDemoData(service: ExchangeService, { force = false } = {}): boolean {
  const { db } = service;
  if (force) clearBusinessData(db);
  // All or nothing: after a seeding that was cut off, the next start finds an empty store, and seeds it.
  return inJoinedTransaction(db, () => {
    const isEmpty = !hasRows(service, 'accounts');
    if (!isEmpty && !holdsDemoData(service)) return false;
    for (const step of isEmpty ? FULL_SEEDING : TOP_UP) step(service);
    return isEmpty;
  });
}
