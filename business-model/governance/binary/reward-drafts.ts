// The reward ladders while they are being edited: every number is held as the text of its entry.

import type { ManagementRank } from '../../domain/binary-plans.ts';
import { toBps } from '../../kit/entries.ts';
import { sumOf } from '../../kit/lists.ts';

/** The most generations, or ranks, that a ladder may have. */
export const LADDER_LIMIT = 20;

/** Ids only tell drafts apart on the screen; they are never sent. */
export interface RateDraft {
  id: string;
  ratePercent: string;
}

export interface RankDraft {
  id: string;
  code: string;
  name: string;
  personalPvMin: string;
  directQualifiedMin: string;
  teamPairingMinorMin: string;
  generationRates: RateDraft[];
}

/**
 * The card's fields and the validation rules are both keyed by these names, so a name that is
 * changed here fails to compile there until it is changed too.
 */
export type Threshold = 'personalPvMin' | 'directQualifiedMin' | 'teamPairingMinorMin';

/**
 * A rank as plain values without ids, so one preset can be turned into drafts repeatedly, with new
 * ids each time.
 */
type RankValues = Omit<RankDraft, 'id' | 'generationRates'> & { generationRates: string[] };

export interface RewardPreset {
  cultivationRates: string[];
  ranks: RankValues[];
}

const basicRanks: RankValues[] = [
  {
    code: 'M1',
    name: '业务经理',
    personalPvMin: '100',
    directQualifiedMin: '2',
    teamPairingMinorMin: '10000',
    generationRates: ['5'],
  },
  {
    code: 'M2',
    name: '高级经理',
    personalPvMin: '300',
    directQualifiedMin: '4',
    teamPairingMinorMin: '50000',
    generationRates: ['7', '3'],
  },
];

const director: RankValues = {
  code: 'M3',
  name: '市场总监',
  personalPvMin: '500',
  directQualifiedMin: '6',
  teamPairingMinorMin: '150000',
  generationRates: ['10', '5', '2'],
};

/**
 * `satisfies` checks the shape yet keeps `basic` and `growth` as known keys. Both presets share
 * the objects of basicRanks, so they should be copied into drafts, as createRankDraft does, and
 * not edited in place.
 */
export const rewardPresets = {
  basic: { cultivationRates: ['5', '2'], ranks: basicRanks },
  growth: { cultivationRates: ['5', '3', '2'], ranks: [...basicRanks, director] },
} satisfies Record<string, RewardPreset>;

/**
 * One counter serves rates and ranks alike, so a number isn't used twice while the module stays
 * loaded: rate-1, rate-2, rank-3.
 */
let draftCount = 0;

function nextDraftId(prefix: 'rate' | 'rank'): string {
  return `${prefix}-${++draftCount}`;
}

export function rateDraft(ratePercent = '0'): RateDraft {
  return { id: nextDraftId('rate'), ratePercent };
}

/**
 * The zero-based index only fills gaps: index 2 without values gives the code M3 and the name
 * 管理3级. A given empty string is kept, because `??` replaces only null and undefined.
 */
export function createRankDraft(index: number, values: Partial<RankValues> = {}): RankDraft {
  return {
    id: nextDraftId('rank'),
    code: values.code ?? `M${index + 1}`,
    name: values.name ?? `管理${index + 1}级`,
    personalPvMin: values.personalPvMin ?? '0',
    directQualifiedMin: values.directQualifiedMin ?? '0',
    teamPairingMinorMin: values.teamPairingMinorMin ?? '0',
    generationRates: (values.generationRates ?? []).map((percent) => rateDraft(percent)),
  };
}

/**
 * Array.from cuts a fractional length down and takes a negative one or NaN as 0. So 2.9 gives two
 * drafts, -1 gives none, and 25 is limited to 20.
 */
function ladderOf<Draft>(count: number, draftAt: (index: number) => Draft): Draft[] {
  return Array.from({ length: Math.min(count, LADDER_LIMIT) }, (_, index) => draftAt(index));
}

export function createCultivationRateDrafts(count = 0): RateDraft[] {
  // The wrapper drops the index, which would otherwise arrive as rateDraft's percentage.
  return ladderOf(count, () => rateDraft());
}

export function createManagementRankDrafts(count = 0): RankDraft[] {
  return ladderOf(count, createRankDraft);
}

/**
 * Text that isn't a number counts as 0, so the total stays a number while an entry is half typed:
 * "5", "" and "abc" add up to 5.
 */
export function totalPercent(rates: readonly RateDraft[]): number {
  return sumOf(rates, ({ ratePercent }) => Number(ratePercent) || 0);
}

/**
 * The place in the list is the generation, so the order is kept: "5" and "2" become 500 and 200.
 */
export function rewardDraftToCultivationBps(rates: readonly RateDraft[]): number[] {
  return rates.map(({ ratePercent }) => toBps(ratePercent));
}

/**
 * `order` is taken from the position and starts at 1, so moving a rank renumbers it. Number("") is
 * 0, which means a blank threshold has to be caught by validation before this runs; afterwards it
 * would look like a real 0.
 */
export function rewardDraftToManagementRanks(ranks: readonly RankDraft[]): ManagementRank[] {
  return ranks.map((rank, index) => ({
    code: rank.code.trim(),
    name: rank.name.trim(),
    order: index + 1,
    personalPvMin: Number(rank.personalPvMin),
    directQualifiedMin: Number(rank.directQualifiedMin),
    teamPairingMinorMin: Number(rank.teamPairingMinorMin),
    managementGenerationRatesBps: rewardDraftToCultivationBps(rank.generationRates),
  }));
}

/** Both ladders with their switches. A ladder that is switched off keeps its drafts for later. */
export interface RewardLadders {
  cultivationEnabled: boolean;
  managementEnabled: boolean;
  cultivationRates: RateDraft[];
  managementRanks: RankDraft[];
}

/** The drafts that a new version would freeze. */
export function draftsInForce(ladders: RewardLadders): [rates: RateDraft[], ranks: RankDraft[]] {
  // Validation and the terms both take their drafts from here, so what is checked is what is sent.
  // The order of the pair matches the parameters of validateBinaryRewardDraft, into which it is
  // spread.
  return [
    ladders.cultivationEnabled ? ladders.cultivationRates : [],
    ladders.managementEnabled ? ladders.managementRanks : [],
  ];
}
