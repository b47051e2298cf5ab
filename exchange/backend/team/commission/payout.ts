import { descending, indexBy, sorted } from '../../../shared/lists.ts';
import { sumOf } from '../../domain/money.ts';
import { percentage, share } from '../figures.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { hasActiveStatus } from '../scope.ts';
import { type Allocation, allocate } from './dividend-center.ts';
import { type CommissionMonth, type Qualification, qualify } from './month.ts';
import type { DividendScheme } from './schemes.ts';

type BonusType = 'GENERATION' | 'INCREMENTAL';

export interface Bonus {
  type: BonusType;
  recipient: TeamMemberRow;
  source: TeamMemberRow;
  /** 1 to 3; 0 for an incremental bonus. */
  generation: number;
  rateBp: number;
  /** The source's turnover, or the growth of the recipient's branch. */
  basis: number;
  amount: number;
}

/** The recommended payout of a scope and month, in cents: the ladder, and the bonuses that fit under the cap. */
export interface Payout extends Allocation {
  qualification: Qualification;
  rawBonuses: Bonus[];
  bonuses: Bonus[];
  cap: number;
  fullPayout: number;
  /** The full payout in percent of the scope's turnover. */
  ratio: number;
  /** What each member of the scope receives in all, by member id. */
  recommended: Map<string, number>;
}

export const bonusTotal = (bonuses: readonly Bonus[], type?: BonusType) =>
  sumOf(bonuses, (bonus) => (!type || bonus.type === type ? bonus.amount : 0));

/** One bonus per rate for each seller's nearest ancestors that count; the others use up no generation. */
export function generationBonuses(
  { scope, current }: CommissionMonth,
  ratesBp: readonly number[],
  counts: (ancestor: TeamMemberRow) => boolean = () => true,
): Bonus[] {
  return scope.members.flatMap((source) => {
    const basis = current.own(source).turnover;
    const recipients = basis > 0 ? scope.network.ancestors(source).filter(counts) : [];
    return ratesBp.flatMap((rateBp, index): Bonus[] => {
      const recipient = recipients[index];
      if (!recipient) return [];
      const amount = share(basis, rateBp);
      return [{ type: 'GENERATION', recipient, source, generation: index + 1, rateBp, basis, amount }];
    });
  });
}

function incrementalBonuses(
  { current, previous }: CommissionMonth,
  managers: TeamMemberRow[],
  rateBp: number,
): Bonus[] {
  const bonuses = managers.map((manager): Bonus => {
    const basis = Math.max(0, current.branch(manager).turnover - previous.branch(manager).turnover);
    const amount = share(basis, rateBp);
    return { type: 'INCREMENTAL', recipient: manager, source: manager, generation: 0, rateBp, basis, amount };
  });
  return bonuses.filter(({ amount }) => amount > 0);
}

/** Scales bonuses down together to fit `room`; the largest takes up what rounding leaves over. */
export function scaleToFit<Item extends { amount: number }>(bonuses: Item[], room: number): Item[] {
  const raw = sumOf(bonuses, ({ amount }) => amount);
  const allowed = Math.max(0, Math.min(raw, room));
  if (allowed === raw) return bonuses;

  const scale = (bonus: Item) => ({ ...bonus, amount: Math.round(bonus.amount * (allowed / raw)) });
  const scaled = bonuses.map(scale);
  const remainder = allowed - sumOf(scaled, ({ amount }) => amount);
  if (remainder === 0) return scaled;
  return sorted(
    bonuses,
    descending(({ amount }) => amount),
  )
    .map(scale)
    .map((bonus, index) => (index === 0 ? { ...bonus, amount: bonus.amount + remainder } : bonus));
}

export function computePayout(month: CommissionMonth, scheme: DividendScheme): Payout {
  const { scope, current } = month;
  const plan = scheme.plan_config;
  const allocation = allocate(month, scheme);
  const qualification = qualify(scope, current, plan);
  // The turnover of a member above the scope is not known here, so only its standing is tested.
  const isManager = (member: TeamMemberRow) =>
    scope.network.children(member).length > 0 &&
    (scope.has(member) ? qualification.isActive(member) : hasActiveStatus(member));

  const rawBonuses = [
    ...generationBonuses(month, plan.generation_rates_bp, isManager),
    ...incrementalBonuses(month, scope.members.filter(isManager), plan.incremental_rate_bp),
  ];
  const cap = share(current.total.turnover, plan.payout_cap_bp);
  // The ladder is never cut, even when it alone passes the cap.
  const bonuses = scaleToFit(rawBonuses, cap - allocation.totals.fullPool);
  const fullPayout = allocation.totals.fullPool + bonusTotal(bonuses);

  const bonusesOf = indexBy(bonuses, ({ recipient }) => recipient.member_id);
  const recommended = new Map(
    allocation.earnings.map(({ member: { member_id }, totals }) => [
      member_id,
      totals.visible + bonusTotal(bonusesOf(member_id)),
    ]),
  );
  const ratio = percentage(fullPayout, current.total.turnover);
  return { ...allocation, qualification, rawBonuses, bonuses, cap, fullPayout, ratio, recommended };
}

/** The payout under the month's own scheme, if it has one. */
export function payoutInForce(month: CommissionMonth): Payout | undefined {
  return month.scheme && computePayout(month, month.scheme);
}
