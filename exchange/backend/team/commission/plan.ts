import { parseStoredJson } from '../../domain/json.ts';
import { ratePercent } from '../figures.ts';
import { isBetween, readFields, readRounded } from '../input.ts';
import type { LevelRateColumns } from '../schema/performance.ts';

const STRATEGY_LABELS = { BALANCED: '平衡增长', GROWTH: '增长激励', CONSERVATIVE: '稳健控制' } as const;
type StrategyCode = keyof typeof STRATEGY_LABELS;

/** Everything of a commission scheme but its level rates. The strategy only names the plan; no rate follows from it. */
export interface DividendPlan {
  readonly strategy_code: StrategyCode;
  readonly strategy_label: string;
  readonly generation_rates_bp: readonly number[];
  readonly incremental_rate_bp: number;
  readonly payout_cap_bp: number;
  readonly active_min_pv_cents: number;
  readonly qualified_leg_min_gv_cents: number;
  readonly qualified_leg_min_active: number;
  readonly rank_min_pv_cents: number;
  readonly rank_min_gv_cents: number;
  readonly rank_min_active_directs: number;
  readonly fixed_level_rates_bp: readonly number[];
  readonly unilevel_rates_bp: readonly number[];
  readonly breakaway_override_bp: number;
  readonly weak_leg_rate_bp: number;
  readonly bonus_pool_rate_bp: number;
}

export const DEFAULT_DIVIDEND_PLAN: DividendPlan = Object.freeze({
  strategy_code: 'BALANCED',
  strategy_label: STRATEGY_LABELS.BALANCED,
  generation_rates_bp: Object.freeze([80, 50, 30]),
  incremental_rate_bp: 100,
  payout_cap_bp: 1000,
  active_min_pv_cents: 1_000_000,
  qualified_leg_min_gv_cents: 10_000_000,
  qualified_leg_min_active: 2,
  rank_min_pv_cents: 5_000_000,
  rank_min_gv_cents: 15_000_000,
  rank_min_active_directs: 1,
  fixed_level_rates_bp: Object.freeze([800, 300, 100]),
  unilevel_rates_bp: Object.freeze([800, 500, 300, 100]),
  breakaway_override_bp: 100,
  weak_leg_rate_bp: 100,
  bonus_pool_rate_bp: 150,
});

type FieldOfKind<Kind> = {
  [Field in keyof DividendPlan]: DividendPlan[Field] extends Kind ? Field : never;
}[keyof DividendPlan];

const MAX_THRESHOLD_CENTS = 100_000_000_000;
const MAX_LEVEL_RATE_BP = 2000;

/** A value out of range is replaced by the fallback, not moved to the nearer bound. */
function planInteger(value: unknown, fallback: number, min: number, max: number): number {
  const rounded = readRounded(value);
  return isBetween(rounded, min, max) ? rounded : fallback;
}

/**
 * A whole plan out of any input. A missing field is taken from `fallback`, a bad one from the default plan.
 * The order of the fields is part of the stored text and of the request hash.
 */
export function normalizeDividendPlan(input: unknown, fallback = DEFAULT_DIVIDEND_PLAN): DividendPlan {
  const given = { ...fallback, ...readFields<keyof DividendPlan>(input) };
  const integer = (field: FieldOfKind<number>, min: number, max: number) =>
    planInteger(given[field], DEFAULT_DIVIDEND_PLAN[field], min, max);
  const rates = (field: FieldOfKind<readonly number[]>, max: number) => {
    const entries: unknown[] = Array.isArray(given[field]) ? given[field] : [];
    return DEFAULT_DIVIDEND_PLAN[field].map((standard, index) => planInteger(entries[index], standard, 0, max));
  };
  const strategy = isStrategyCode(given.strategy_code) ? given.strategy_code : 'BALANCED';
  return {
    strategy_code: strategy,
    strategy_label: STRATEGY_LABELS[strategy],
    generation_rates_bp: rates('generation_rates_bp', 500),
    incremental_rate_bp: integer('incremental_rate_bp', 0, 1000),
    payout_cap_bp: integer('payout_cap_bp', 0, 2000),
    active_min_pv_cents: integer('active_min_pv_cents', 0, MAX_THRESHOLD_CENTS),
    qualified_leg_min_gv_cents: integer('qualified_leg_min_gv_cents', 0, MAX_THRESHOLD_CENTS),
    qualified_leg_min_active: integer('qualified_leg_min_active', 1, 100),
    rank_min_pv_cents: integer('rank_min_pv_cents', 0, MAX_THRESHOLD_CENTS),
    rank_min_gv_cents: integer('rank_min_gv_cents', 0, MAX_THRESHOLD_CENTS),
    rank_min_active_directs: integer('rank_min_active_directs', 0, 100),
    fixed_level_rates_bp: rates('fixed_level_rates_bp', 2000),
    unilevel_rates_bp: rates('unilevel_rates_bp', 2000),
    breakaway_override_bp: integer('breakaway_override_bp', 0, 1000),
    weak_leg_rate_bp: integer('weak_leg_rate_bp', 0, 1000),
    bonus_pool_rate_bp: integer('bonus_pool_rate_bp', 0, 1000),
  };
}

function isStrategyCode(value: unknown): value is StrategyCode {
  return typeof value === 'string' && Object.hasOwn(STRATEGY_LABELS, value);
}

/** The plan of a stored text; a text that cannot be read gives the default plan. */
export function parseDividendPlan(json: string): DividendPlan {
  return normalizeDividendPlan(parseStoredJson(json, {}));
}

const LEVELS = [0, 1, 2, 3] as const;
type CommissionLevel = (typeof LEVELS)[number];

/** Level 3 also stands for every deeper level. */
export function commissionLevel(networkLevel: number): CommissionLevel {
  return LEVELS[networkLevel] ?? 3;
}

export function levelRate(rates: LevelRateColumns, networkLevel: number): number {
  return rates[`level_${commissionLevel(networkLevel)}_rate_bp`];
}

export function levelRateList(rates: LevelRateColumns): number[] {
  return LEVELS.map((level) => levelRate(rates, level));
}

export interface LevelRate {
  level: CommissionLevel;
  label: string;
  rate_bp: number;
  rate_percent: number;
}

export function levelLabel(level: CommissionLevel): string {
  return level === 3 ? '3级及以下' : `${level}级`;
}

export function levelRateEntries(rates: LevelRateColumns): LevelRate[] {
  return LEVELS.map((level) => {
    const rateBp = levelRate(rates, level);
    return { level, label: levelLabel(level), rate_bp: rateBp, rate_percent: ratePercent(rateBp) };
  });
}

/** The rates of a list of four, or of a record keyed "0" to "3" or "level_0" to "level_3"; nothing when invalid. */
export function readLevelRates(input: unknown): LevelRateColumns | undefined {
  const given = readFields<`${CommissionLevel}` | `level_${CommissionLevel}`>(input);
  const rateOf = (level: CommissionLevel) => readRounded(given[level] ?? given[`level_${level}`] ?? -1);
  const rates = {
    level_0_rate_bp: rateOf(0),
    level_1_rate_bp: rateOf(1),
    level_2_rate_bp: rateOf(2),
    level_3_rate_bp: rateOf(3),
  };
  const neverRise = levelRateList(rates).every((rate, level, list) =>
    isBetween(rate, 0, list[level - 1] ?? MAX_LEVEL_RATE_BP),
  );
  return neverRise && rates.level_0_rate_bp > 0 ? rates : undefined;
}
