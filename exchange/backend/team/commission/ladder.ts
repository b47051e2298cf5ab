import { ratePercent, share } from '../figures.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import type { LevelRateColumns } from '../schema/performance.ts';
import type { Scope } from '../scope.ts';
import { levelRate } from './plan.ts';

/** What stands for the members above a scope, who are never named to its viewer. */
export const UPSTREAM_NAME = '范围外上级留存';

export interface StepRates {
  downstream_rate_bp: number;
  recipient_rate_bp: number;
  differential_rate_bp: number;
}

export type ShareType = 'PERSONAL' | 'DIFFERENTIAL';

/** One member's rung on the chain from a seller up to the root. */
export interface LadderStep {
  type: ShareType;
  recipient: TeamMemberRow;
  /** The member one rung lower; absent on the seller's own rung. */
  downstream: TeamMemberRow | undefined;
  inScope: boolean;
  rates: StepRates;
}

/** The seller earns its level's rate, and each member above the positive difference to the rate one rung lower. */
export function ladderOf(scope: Scope, scheme: LevelRateColumns, seller: TeamMemberRow): LadderStep[] {
  return [seller, ...scope.network.ancestors(seller)].map((recipient, rung, chain) => {
    const downstream = chain[rung - 1];
    const below = downstream ? levelRate(scheme, downstream.network_level) : 0;
    const own = levelRate(scheme, recipient.network_level);
    return {
      type: downstream ? 'DIFFERENTIAL' : 'PERSONAL',
      recipient,
      downstream,
      inScope: scope.has(recipient),
      rates: { downstream_rate_bp: below, recipient_rate_bp: own, differential_rate_bp: Math.max(0, own - below) },
    };
  });
}

export function stepAmount(step: LadderStep, turnover: number): number {
  return share(turnover, step.rates.differential_rate_bp);
}

export interface StepPercents {
  downstream_rate_percent: number;
  recipient_rate_percent: number;
  differential_rate_percent: number;
}

export function stepPercents(rates: StepRates): StepPercents {
  return {
    downstream_rate_percent: ratePercent(rates.downstream_rate_bp),
    recipient_rate_percent: ratePercent(rates.recipient_rate_bp),
    differential_rate_percent: ratePercent(rates.differential_rate_bp),
  };
}

/** What one rung earns of one seller's turnover, already rounded. */
export interface LadderShare {
  step: LadderStep;
  seller: TeamMemberRow;
  turnover: number;
  amount: number;
}

export function sharesOf(ladder: LadderStep[], seller: TeamMemberRow, turnover: number): LadderShare[] {
  return ladder.map((step) => ({ step, seller, turnover, amount: stepAmount(step, turnover) }));
}

export interface LadderTotals {
  personal: number;
  /** Earned by members of the scope; what falls to those above it is `upstream`. */
  differential: number;
  visible: number;
  upstream: number;
  fullPool: number;
}

export function ladderTotals(shares: readonly LadderShare[]): LadderTotals {
  const totals = { personal: 0, differential: 0, upstream: 0, fullPool: 0 };
  for (const { step, amount } of shares) {
    totals.fullPool += amount;
    if (!step.inScope) totals.upstream += amount;
    else if (step.type === 'PERSONAL') totals.personal += amount;
    else totals.differential += amount;
  }
  return { ...totals, visible: totals.personal + totals.differential };
}
