/*
 * Gathers accounts, customers, auctions, pickups, positions, orders and trades into one object for
 * a caller that wants the whole picture at once. Most parts come from the list functions of their
 * own modules, while positions, entrusts and trades are read here with plain SQL. Nothing is
 * written, and the parts are read one after another in the order of the properties.
 */
import { allAccounts } from '../../accounts/accounts.ts';
import { listDeliveryAddresses } from '../../accounts/addresses.ts';
import { listInstruments } from '../../accounts/instruments.ts';
import { listCustomerProfiles } from '../../accounts/profiles.ts';
import { regionCatalog } from '../../accounts/regions.ts';
import { listAuctionActivities } from '../../auctions/activities.ts';
import { listAuctionEligibility } from '../../auctions/eligibility.ts';
import { listPreAuctionOrders } from '../../auctions/orders.ts';
import { queryAll } from '../../db/query.ts';
import type { PositionRow } from '../../db/schema/instruments.ts';
import type { EntrustRow, TradeRow } from '../../db/schema/trading.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { listPickupApplications } from '../../pickup/pickups.ts';
import { listLogisticsShipments } from '../../pickup/shipments.ts';
import { listTradeReturns, returnEligibility } from '../../records/return-views.ts';

/** A raw snapshot of the main tables, with money in minor units. The core tables are whole, the lists capped. */
export function state(exchange: ExchangeContext) {
  const { db } = exchange;
  // Read once and used twice: as a part of the answer, and to drive the return eligibility, which
  // is asked per account. The limit of 1000 there goes with each of those calls, so two accounts
  // may bring up to 2000 entries together.
  const accounts = allAccounts(exchange);
  return {
    accounts,
    customerProfiles: listCustomerProfiles(exchange, { limit: 2000 }),
    customerAddresses: listDeliveryAddresses(exchange, { limit: 2000 }),
    regions: regionCatalog(),
    instruments: listInstruments(exchange),
    auctionActivities: listAuctionActivities(exchange, { limit: 1000 }),
    auctionEligibility: listAuctionEligibility(exchange, { limit: 1000 }),
    preAuctionOrders: listPreAuctionOrders(exchange, { limit: 1000 }),
    pickupApplications: listPickupApplications(exchange, { limit: 1000 }),
    logisticsShipments: listLogisticsShipments(exchange, { limit: 1000 }),
    positions: queryAll<PositionRow>(db, 'SELECT * FROM positions ORDER BY fund_account, stock_code'),
    entrusts: queryAll<EntrustRow>(db, 'SELECT * FROM entrusts ORDER BY created_at'),
    trades: queryAll<TradeRow>(db, 'SELECT * FROM trades ORDER BY created_at'),
    tradeReturns: listTradeReturns(exchange, { limit: 1000 }),
    returnEligibility: accounts.flatMap(({ fund_account: fundAccount }) =>
      returnEligibility(exchange, { fundAccount, limit: 1000 }),
    ),
  };
}
