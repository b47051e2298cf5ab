/*
 * Computes what one plan would pay out for one period. Effective orders in the plan's currency are
 * summed up the placement tree, matched per position into pairing rewards, and those rewards then
 * feed the sponsors' rewards. All amounts go through caps before the total is held against the
 * volume sold. The steps share a sandbox of records, plan and orders, and nothing here writes to
 * the records.
 */
import type { BinaryPlanTerms } from '#business-model/domain/binary-plans.ts';
import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import type { Side } from '#business-model/domain/party.ts';
import { amountOf, share, total } from '../frame/figures.ts';
import type { ProjectRecords } from '../frame/store.ts';
import type { Earning } from '../ledgers/earnings.ts';
import { capped, earning } from '../ledgers/earnings.ts';
import { effectiveOrders, volumeOf } from '../ledgers/orders.ts';
import type { Order } from '../ledgers/tables.ts';
import { inForce, uplineOf } from '../network/relationships.ts';
import { placements, positions } from '../network/tables.ts';
import { payoutGate } from '../plans/payout-gate.ts';

/** One period of one plan. Nothing is carried over from earlier periods. */
interface Sandbox {
  records: ProjectRecords;
  plan: BinaryPlanTerms;
  sold: Order[];
}

function personalPv({ records, sold }: Sandbox, partyId: string): number {
  return volumeOf(
    records,
    sold.filter((order) => order.volumeOwnerPartyId === partyId),
    'PV',
  );
}

/**
 * Sums the volume of each position placed on this side and of everything below it. The recursion
 * ends where no placement is found, so it relies on the placements forming a tree without cycles.
 */
function legVolume(sandbox: Sandbox, parentPositionId: string, side: Side): number {
  const { records, sold } = sandbox;
  return total(records.where(placements, { parentPositionId, side }), ({ positionId }) => {
    const own = volumeOf(
      records,
      sold.filter((order) => order.volumeOwnerPositionId === positionId),
      'BV',
    );
    return own + legVolume(sandbox, positionId, 'LEFT') + legVolume(sandbox, positionId, 'RIGHT');
  });
}

function pairingOf(sandbox: Sandbox, position: { id: string; ownerPartyId: string }) {
  const { leftRatioUnits: left, rightRatioUnits: right, pairUnitVolume: unit, ...plan } = sandbox.plan;
  // Each leg is divided by its ratio, so the weaker one limits the match. With ratio 1:2, unit 100
  // and legs of 250 and 420, the match is min(250, 210) = 210, floored to 200 paired. The basis is
  // 200 × 1 and the consumed volume 200 × 3 = 600. At 1000 bps the reward is 10% of 20,000 minor
  // units, that is 2,000.
  const matched = Math.min(
    legVolume(sandbox, position.id, 'LEFT') / left,
    legVolume(sandbox, position.id, 'RIGHT') / right,
  );
  const qualified = plan.pairingRateBps > 0 && personalPv(sandbox, position.ownerPartyId) >= plan.personalPvMin;
  const pairedBv = qualified ? Math.floor(matched / unit) * unit : 0;
  const basis = pairedBv * Math.min(left, right);
  const reward = earning(position.ownerPartyId, 'PAIRING', share(basis * 100, plan.pairingRateBps));
  return { basis, consumedBv: pairedBv * (left + right), lines: capped([reward], plan.positionPeriodCapMinor) };
}

/**
 * Takes the last listed rank whose three thresholds are all met, so ranks must be listed from
 * lowest to highest. Team pairing counts rewards of parties that have this one in their upline,
 * not its own.
 */
function managementRates(sandbox: Sandbox, partyId: string, pairings: Earning[]): number[] {
  const { records, plan } = sandbox;
  const directs = inForce(records, { type: 'SPONSOR', fromPartyId: partyId });
  const qualified = directs.filter(({ toPartyId }) => personalPv(sandbox, toPartyId) >= plan.sponsorPersonalPvMin);
  const team = pairings.filter((line) => uplineOf(records, line.beneficiaryPartyId).includes(partyId));
  const rank = plan.managementRanks.findLast(
    ({ personalPvMin, directQualifiedMin, teamPairingMinorMin }) =>
      personalPv(sandbox, partyId) >= personalPvMin &&
      qualified.length >= directQualifiedMin &&
      amountOf(team) >= teamPairingMinorMin,
  );
  return rank?.managementGenerationRatesBps ?? [];
}

/** What the sponsors of a party earn on its pairing reward. Generations are not compressed. */
function sponsorRewards(sandbox: Sandbox, source: Earning, pairings: Earning[]): Earning[] {
  const { records, plan } = sandbox;
  // The index counts unqualified sponsors too: if the one at index 0 earns nothing, the next still
  // gets the rate at index 1. The direct rate is a list of one, so it pays at index 0 only.
  return uplineOf(records, source.beneficiaryPartyId).flatMap((sponsor, generation) => {
    if (personalPv(sandbox, sponsor) < plan.sponsorPersonalPvMin) return [];
    const ladders = {
      DIRECT_SPONSOR: [plan.directSponsorRateBps],
      CULTIVATION: plan.cultivationGenerationRatesBps,
      MANAGEMENT: managementRates(sandbox, sponsor, pairings),
    };
    return Object.entries(ladders).map(([code, rates]) =>
      earning(sponsor, code, share(source.amountMinor, rates[generation] ?? 0)),
    );
  });
}

export function simulateBinaryPlan(records: ProjectRecords, plan: BinaryPlanTerms, period: PeriodBounds) {
  // Volumes are summed from this list, so orders in another currency affect neither qualification
  // nor payout.
  const sold = effectiveOrders(records, period).filter(({ currency }) => currency === plan.currency);
  const sandbox = { records, plan, sold };
  const matches = records.all(positions).map((position) => pairingOf(sandbox, position));
  const pairings = matches.flatMap(({ lines }) => lines);
  // Needs the complete list of pairings, because a sponsor's rank depends on the whole team's
  // rewards.
  const rewards = pairings.flatMap((source) => sponsorRewards(sandbox, source, pairings));
  // Sponsor rewards were taken from pairing lines already capped per position; this second cap
  // covers both kinds together.
  const totalEarningsMinor = amountOf(capped([...pairings, ...rewards], plan.identityTotalPeriodCapMinor));
  return {
    ...payoutGate(totalEarningsMinor, volumeOf(records, sold, 'BV') * 100, plan.maximumPayoutBps),
    pairingRewardBasis: total(matches, ({ basis }) => basis),
    totalConsumedBv: total(matches, ({ consumedBv }) => consumedBv),
    totalEarningsMinor,
  };
}
