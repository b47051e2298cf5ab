/*
 * Checks both reward ladders and returns the issues as texts for the user; an empty list means
 * that they can be frozen. One array is passed down through the checks, which append to it and
 * carry on, so one issue doesn't hide the next. The texts follow the order of the checks, and
 * creationObstacle quotes the first, so reordering the checks changes which message the user sees.
 */
import { isBlank } from '../../kit/entries.ts';
import { formatNumber } from '../../kit/format.ts';
import { LADDER_LIMIT, type RankDraft, type RateDraft, type Threshold } from './reward-drafts.ts';

const thresholdRules: { key: Threshold; label: string; maximum: number }[] = [
  { key: 'personalPvMin', label: '个人 PV', maximum: 1_000_000_000 },
  { key: 'directQualifiedMin', label: '有效直推数', maximum: 1_000_000 },
  { key: 'teamPairingMinorMin', label: '团队碰对门槛', maximum: 100_000_000_000 },
];

/** Leaves room for binary fractions: 0.07 × 100 is not quite 7. */
const BPS_TOLERANCE = 1e-8;

function validatePercent(text: string, label: string, issues: string[]): void {
  const percent = Number(text);
  // Number("") is 0, so a blank needs its own test. The negated range also catches NaN, for which
  // both comparisons are false.
  if (isBlank(text) || !(percent >= 0 && percent <= 100)) {
    issues.push(`${label}必须是 0% 至 100% 的数字`);
  } else if (Math.abs(percent * 100 - Math.round(percent * 100)) > BPS_TOLERANCE) {
    // 12.345 × 100 is about 1234.5, half a unit away from a whole number, so it ends here; 12.5
    // gives 1250 and passes.
    issues.push(`${label}最多保留两位小数`);
  }
}

/**
 * A valid 0 and a failure are both falsy, so the result has to be compared with undefined.
 */
function readInteger(text: string, label: string, maximum: number, issues: string[]): number | undefined {
  const value = Number(text);
  if (!isBlank(text) && Number.isSafeInteger(value) && value >= 0 && value <= maximum) return value;
  issues.push(`${label}必须是 0 至 ${formatNumber(maximum)} 的整数`);
  return undefined;
}

/** Whether all three thresholds are valid. */
function validateThresholds(rank: RankDraft, label: string, issues: string[]): boolean {
  // All three are read before the result is judged, so each invalid threshold gets its own issue.
  const values = thresholdRules.map((rule) => readInteger(rank[rule.key], label + rule.label, rule.maximum, issues));
  return !values.includes(undefined);
}

function asksLessThan(rank: RankDraft, lower: RankDraft): boolean {
  // One lower threshold is enough, and equal ones pass. Both ranks must have valid thresholds, or
  // a blank would count as 0.
  return thresholdRules.some(({ key }) => Number(rank[key]) < Number(lower[key]));
}

function validateRanks(ranks: readonly RankDraft[], issues: string[]): void {
  const codes = new Set<string>();
  let previous: RankDraft | undefined;
  for (const [index, rank] of ranks.entries()) {
    const label = `第 ${index + 1} 管理职级`;
    const code = rank.code.trim();
    if (!code) issues.push(`${label}代码不能为空`);
    if (isBlank(rank.name)) issues.push(`${label}名称不能为空`);
    // The test for an empty code keeps two blank codes from being reported as repeats as well.
    if (code && codes.has(code)) issues.push(`管理职级代码 ${code} 重复`);
    codes.add(code);

    const comparable = validateThresholds(rank, label, issues);
    if (rank.generationRates.length > LADDER_LIMIT) issues.push(`${label}最多支持 ${LADDER_LIMIT} 个管理代`);
    for (const [generation, { ratePercent }] of rank.generationRates.entries()) {
      validatePercent(ratePercent, `${label}第 ${generation + 1} 管理代比例`, issues);
    }

    // A rank with an invalid threshold is neither compared nor remembered: with 100, blank and 99,
    // the third is measured against 100 and refused.
    if (!comparable) continue;
    if (previous && asksLessThan(rank, previous)) issues.push(`${label}的资格门槛不能低于上一职级`);
    // A rank that asks too little still becomes the measure for the next, so 100, 99, 99 is
    // reported once, at the second rank.
    previous = rank;
  }
}

/** The distinct issues that keep the ladders from being frozen. */
export function validateBinaryRewardDraft(rates: readonly RateDraft[], ranks: readonly RankDraft[]): string[] {
  const issues: string[] = [];
  if (rates.length > LADDER_LIMIT) issues.push(`培育奖励最多支持 ${LADDER_LIMIT} 个合格代`);
  for (const [index, { ratePercent }] of rates.entries()) {
    validatePercent(ratePercent, `第 ${index + 1} 培育代比例`, issues);
  }
  if (ranks.length > LADDER_LIMIT) issues.push(`管理职级最多支持 ${LADDER_LIMIT} 级`);
  validateRanks(ranks, issues);
  // Three ranks with the code M1 push the same text twice; the set keeps the first.
  return [...new Set(issues)];
}
