import type { EntrustRow } from '../db/schema/trading.ts';
import { stableHash } from '../domain/hashing.ts';
import { sumOf } from '../domain/money.ts';
import type { Side } from '../domain/sides.ts';

export const PLAN_VERSION = 1;

interface PlannedFill {
  entrust_no: string;
  price: number;
  fill_amount: number;
}

/** Everything that decides what a sweep fills. */
export interface SweepPlan {
  fundAccount: string;
  stockCode: string;
  side: Side;
  amount: number;
  /** The worst price that the taker accepts; 0 for none. */
  boundaryPrice: number;
  fills: readonly PlannedFill[];
}

export interface PlanStep extends PlannedFill {
  listing: EntrustRow;
}

export const listedQuantity = (listings: readonly EntrustRow[]): number =>
  sumOf(listings, (listing) => listing.remaining_amount);

/** Walks the listings in their order until the quantity is filled or the book ends. */
export function planSweep(listings: readonly EntrustRow[], quantity: number): PlanStep[] {
  const steps: PlanStep[] = [];
  let wanted = quantity;
  for (const listing of listings) {
    if (wanted <= 0) break;
    const taken = Math.min(wanted, listing.remaining_amount);
    steps.push({ listing, entrust_no: listing.entrust_no, price: listing.price, fill_amount: taken });
    wanted -= taken;
  }
  return steps;
}

/** The record that is hashed. Stored batches are verified against it, so its names and types must not change. */
export function canonicalPlan(plan: SweepPlan) {
  return {
    plan_version: PLAN_VERSION,
    fund_account: plan.fundAccount.trim(),
    stock_code: plan.stockCode.trim().toLowerCase(),
    side: plan.side,
    amount: plan.amount,
    boundary_price: plan.boundaryPrice,
    fills: plan.fills.map(({ entrust_no, price, fill_amount }) => ({ entrust_no, price, fill_amount })),
  };
}

export const continuousPlanHash = (plan: SweepPlan): string => stableHash(canonicalPlan(plan));
