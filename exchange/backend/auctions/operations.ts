/*
 * Collects the auction functions of five sibling modules into one object that callers can use as a
 * single set of operations.
 */
import {
  auctionActivity,
  listAuctionActivities,
  setAuctionActivityEnabled,
  upsertAuctionActivity,
} from './activities.ts';
import {
  auctionEligibility,
  deleteAuctionEligibility,
  listAuctionEligibility,
  upsertAuctionEligibility,
} from './eligibility.ts';
import { auctionInventoryAudit } from './inventory-audit.ts';
import { listPreAuctionOrders, preAuctionOrder, preAuctionOrdersCsv } from './orders.ts';
import { cancelPreAuction, cancelPreAuctionForAccount, createPreAuction } from './reservations.ts';

/**
 * Shorthand keys make the function names the operation names, so renaming a function also renames
 * the operation. Helpers such as eligibilityOf are not exposed here.
 */
export const auctionOperations = {
  auctionActivity,
  listAuctionActivities,
  upsertAuctionActivity,
  setAuctionActivityEnabled,
  auctionEligibility,
  listAuctionEligibility,
  upsertAuctionEligibility,
  deleteAuctionEligibility,
  preAuctionOrder,
  listPreAuctionOrders,
  preAuctionOrdersCsv,
  createPreAuction,
  cancelPreAuction,
  cancelPreAuctionForAccount,
  auctionInventoryAudit,
};
