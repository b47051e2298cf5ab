// Settles one period under an execution profile, and books nothing. Generations are not compressed.

import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import type { ExecutionProfile, ExecutionRank } from '#business-model/domain/policies.ts';
import { ensure } from '../../refusal.ts';
import { amountOf, ratioBps, share, total } from '../frame/figures.ts';
import type { ProjectRecords } from '../frame/store.ts';
import type { Earning } from '../ledgers/earnings.ts';
import { capped, earning } from '../ledgers/earnings.ts';
import { effectiveOrders, netAmountOf, volumeOf } from '../ledgers/orders.ts';
import type { Order } from '../ledgers/tables.ts';
import { inForce, uplineOf } from '../network/relationships.ts';
import { parties } from '../network/tables.ts';
import { attributionOf, retentionOf } from './customers.ts';
import { latestSnapshot } from './quality.ts';
import type { Policy } from './tables.ts';

/**
 * The input shared by the steps of one settlement. The orders in sold are already narrowed to the
 * profile's currency, so the totals taken from them do not mix currencies.
 */
interface Sandbox {
  records: ProjectRecords;
  profile: ExecutionProfile;
  period: PeriodBounds;
  sold: Order[];
}

/**
 * A missing rank means that no rank's thresholds were met. A party absent from the map is treated
 * the same way by the lookups in orderEarnings.
 */
interface Standing {
  rank?: ExecutionRank;
  qualifiedMarkets: number;
}

type Standings = Map<string, Standing>;

/**
 * An attribution takes precedence over the volume owner written on the order, so both volume and
 * earnings follow the attributed party.
 */
function sellerOf({ records }: Sandbox, order: Order): string {
  return attributionOf(records, order)?.toPartyId ?? order.volumeOwnerPartyId;
}

function groupPv(sandbox: Sandbox, partyId: string): number {
  const { records, sold } = sandbox;
  // A group is the party itself plus every seller who has it somewhere in their upline, at
  // whatever depth.
  const inGroup = (seller: string) => seller === partyId || uplineOf(records, seller).includes(partyId);
  return volumeOf(
    records,
    sold.filter((order) => inGroup(sellerOf(sandbox, order))),
    'PV',
  );
}

function standingOf(sandbox: Sandbox, partyId: string): Standing {
  const { records, profile, period, sold } = sandbox;
  const own = sold.filter((order) => sellerOf(sandbox, order) === partyId);
  const branches = inForce(records, { type: 'SPONSOR', fromPartyId: partyId });
  // A branch is one directly sponsored party with its own group. It counts as a qualified market
  // once that whole group reaches the minimum, even if the sponsored party sold nothing itself.
  const markets = branches.filter(({ toPartyId }) => groupPv(sandbox, toPartyId) >= profile.qualifiedMarketMinPv);
  const { eligible, retained } = retentionOf(records, period, partyId);
  const reaches = (rank: ExecutionRank) =>
    volumeOf(records, own, 'RV') >= rank.personalRvMin &&
    volumeOf(records, own, 'PV') >= rank.personalPvMin &&
    groupPv(sandbox, partyId) >= rank.groupPvMin &&
    retained >= rank.activeCustomerMin &&
    ratioBps(retained, eligible) >= rank.retentionRateMinBps &&
    markets.length >= rank.qualifiedMarketMin;
  // The last rank whose thresholds all hold wins, so the profile has to list its ranks from lowest
  // to highest. The ranks are tested independently: failing a lower one does not rule out a higher
  // one.
  return { rank: profile.ranks.findLast(reaches), qualifiedMarkets: markets.length };
}

/** Model A: the seller, the seller's sponsors and the buyer's store each earn a rate of the order. */
function orderEarnings(sandbox: Sandbox, standings: Standings, order: Order): Earning[] {
  const { records, profile } = sandbox;
  // An absent rate becomes 0 here. This covers a sponsor without a rank and a generation beyond
  // the end of the rank's rate list.
  const pay = (partyId: string, code: string, bps = 0) => earning(partyId, code, share(netAmountOf(order), bps));
  const seller = sellerOf(sandbox, order);
  // Holds the highest personal rate met so far on the way up, and starts from the seller's own.
  let paidBps = standings.get(seller)?.rank?.personalRateBps ?? 0;
  const lines = profile.personalTierEnabled ? [pay(seller, 'PERSONAL_TIER', paidBps)] : [];
  for (const [generation, sponsor] of uplineOf(records, seller).entries()) {
    const rank = standings.get(sponsor)?.rank;
    // A sponsor earns only the part of their rate that exceeds what was already covered below.
    // With a seller at 1000 and sponsors at 1500, 1200 and 2000, the differences are 500, 0 and
    // 500, so personal and differential rates add up to 2000, the highest rate on the path.
    const differenceBps = Math.max(0, (rank?.personalRateBps ?? 0) - paidBps);
    paidBps += differenceBps;
    if (profile.differentialEnabled) lines.push(pay(sponsor, 'DIFFERENTIAL', differenceBps));
    if (profile.generationEnabled) lines.push(pay(sponsor, 'GENERATION', rank?.generationRatesBps[generation]));
  }
  // One store is paid per order: if several service relationships are in force for the buyer, the
  // first one returned is used.
  const [service] = inForce(records, { type: 'STORE_SERVICE', toPartyId: order.buyerPartyId });
  if (profile.storeServiceEnabled && service)
    lines.push(pay(service.fromPartyId, 'STORE_SERVICE', profile.storeServiceRateBps));
  return lines;
}

function poolFundingMinor({ records, profile, sold }: Sandbox): number {
  const type = profile.poolFundingVolumeType;
  if (type === 'NR') return total(sold, netAmountOf);
  // Order amounts are already in minor units, while volumes are not and are multiplied by 100 to
  // match them.
  return type === 'GMV' ? total(sold, (order) => order.grossAmountMinor) : volumeOf(records, sold, type) * 100;
}

function snapshotOf({ records, profile, period }: Sandbox, partyId: string) {
  return profile.qualityAdjustment ? latestSnapshot(records, partyId, period) : undefined;
}

/** Model B: the leaders share the pool by weight. A party without a quality snapshot weighs neutrally. */
function poolEarnings(sandbox: Sandbox, standings: Standings): Earning[] {
  const { profile } = sandbox;
  if (!profile.poolEnabled) return [];
  const leaders = [...standings].flatMap(([partyId, { rank, qualifiedMarkets }]) => {
    // A leader needs a rank at or above the qualifying order, so unranked parties take no part in
    // the weights.
    if (!rank || rank.order < profile.qualifiedLeaderRankOrder) return [];
    const factorBps = snapshotOf(sandbox, partyId)?.finalFactorBps ?? 10_000;
    // With a rank weight of 2, three qualified markets weighing 1 each and a factor of 9000, the
    // weight is 5 * 9000 = 45000. The basis-point scale cancels out in the division by the total
    // weight.
    return { partyId, weight: (rank.poolWeight + qualifiedMarkets * profile.qualifiedMarketWeight) * factorBps };
  });
  const poolMinor = share(poolFundingMinor(sandbox), profile.poolRateBps);
  const allWeight = total(leaders, ({ weight }) => weight);
  // Covers both an empty list of leaders and leaders who all weigh zero, either of which would
  // otherwise divide by zero.
  if (allWeight === 0) return [];
  // Shares are rounded down, so the remainder stays unpaid instead of the pool being overspent. A
  // pool of 1000 among three equal weights gives 333 each and leaves 1.
  return leaders.map(({ partyId, weight }) =>
    earning(partyId, 'WEIGHTED_POOL', Math.floor((poolMinor * weight) / allWeight)),
  );
}

export function settlePolicy(records: ProjectRecords, { executionProfile: profile }: Policy, period: PeriodBounds) {
  ensure(profile, '该制度未绑定执行计划');
  const sold = effectiveOrders(records, period).filter(({ currency }) => currency === profile.currency);
  const sandbox = { records, profile, period, sold };
  const people = records.where(parties, { type: 'individual', status: 'active' });
  // All standings are worked out before the first earning, because each order looks up the ranks
  // of the seller and of the whole upline.
  const standings = new Map(people.map(({ id }) => [id, standingOf(sandbox, id)]));
  const earned = [
    ...sold.flatMap((order) => orderEarnings(sandbox, standings, order)),
    ...poolEarnings(sandbox, standings),
  ];
  // The cap is applied once to order and pool earnings together. Capping them separately would
  // allow a party up to the limit from each source.
  const lines = capped(earned, profile.periodCapMinor);
  // The snapshot ids cover every active individual who has one, not only those who shared the
  // pool. The list is empty when the profile does not adjust for quality.
  return {
    sold,
    lines,
    currency: profile.currency,
    basisMinor: total(sold, netAmountOf),
    periodCapLossMinor: amountOf(earned) - amountOf(lines),
    rankSnapshotCount: [...standings.values()].filter(({ rank }) => rank).length,
    qualitySnapshotIds: people.flatMap(({ id }) => snapshotOf(sandbox, id)?.id ?? []),
  };
}
