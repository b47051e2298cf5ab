/*
 * Derives a sandbox profile from a project's configuration, checks an edited profile against that
 * configuration and reads numbers typed into the profile's entries. The configuration gives rates
 * in percent while profiles hold basis points, so rates are converted on the way in and divided by
 * 100 for comparison. The ranks are built before the rest of the profile, since the starting rank
 * of qualified leaders depends on how many there are. Settings that belong to the other model are
 * mostly filled with neutral values, so both models share one shape.
 */
import type { ExecutionProfile, ExecutionRank, SandboxModelType } from '../../domain/policies.ts';
import { configNumber, type ModelConfig, type Project } from '../../domain/project.ts';
import { readNumber, toBps } from '../../kit/entries.ts';

/** The screens call the first model A and the second model B. */
export function hasOrderSandbox(modelType: string): modelType is SandboxModelType {
  // As a type predicate this narrows the model type, which lets the default profile pass it on to
  // baselineRanks after its early return.
  return modelType === 'experience_partner' || modelType === 'health_community';
}

function baselineGenerationRates(count: number): number[] {
  // Starts at 3% and falls by half a percent per generation down to a floor of 0.5%: a count of 3
  // gives 300, 250, 200, and from the sixth generation on the rate stays at 50.
  return Array.from({ length: count }, (_, generation) => Math.max(50, 300 - 50 * generation));
}

function baselineRanks(modelType: SandboxModelType, config: ModelConfig): ExecutionRank[] {
  const isModelA = modelType === 'experience_partner';
  // At least one rank is built even when the configuration says 0, which also keeps the division
  // by count below valid.
  const count = Math.max(1, configNumber(config, 'rankCount', 1));
  const topRateBps = isModelA ? toBps(configNumber(config, 'personalRetailRate')) : 0;
  const depth = isModelA ? configNumber(config, 'managementDepth') : 0;
  const entryName = isModelA ? '事业伙伴' : '健康顾问';
  // The first rank has index 0, so its thresholds are all 0 and it has no generation rates. The
  // fourth asks for 1500 personal and 22500 group volume. Personal rates rise evenly to the top
  // rate: with four ranks and 20% they are 500, 1000, 1500 and 2000. A rank gets as many
  // generations as its index, up to the configured depth.
  return Array.from({ length: count }, (_, index) => {
    const order = index + 1;
    return {
      code: `R${order}`,
      name: order === 1 ? entryName : `等级 ${order}`,
      order,
      personalRvMin: 500 * index,
      personalPvMin: 500 * index,
      groupPvMin: 2500 * index ** 2,
      activeCustomerMin: index,
      retentionRateMinBps: isModelA ? 0 : Math.min(10_000, 1000 * index),
      qualifiedMarketMin: Math.floor(index / 2),
      personalRateBps: Math.round((topRateBps * order) / count),
      generationRatesBps: baselineGenerationRates(Math.min(depth, index)),
      poolWeight: isModelA ? 0 : order,
    };
  });
}

/** The profile that a project's configuration implies, or none for a model without an order sandbox. */
export function createDefaultExecutionProfile(
  project: Pick<Project, 'modelType' | 'config'>,
): ExecutionProfile | undefined {
  const { modelType, config } = project;
  if (!hasOrderSandbox(modelType)) return undefined;
  const isModelA = modelType === 'experience_partner';
  const setting = (key: string) => configNumber(config, key);
  // Only an explicit false switches a feature off; a missing setting counts as on. The compression
  // and quality settings work the other way round and must be truthy to take effect.
  const joins = (feature: string) => config[feature] !== false;
  const ranks = baselineRanks(modelType, config);
  // The leader rank is capped by the number of ranks, so it exists in the table: two ranks give 2,
  // five give 3.
  return {
    modelType,
    currency: 'USD',
    qualifiedMarketMinPv: isModelA ? 1000 : setting('qualifiedMarketMinVolume'),
    qualifiedLeaderRankOrder: isModelA ? Math.min(ranks.length, 3) : 1,
    poolFundingVolumeType: 'NR',
    poolRateBps: isModelA ? 0 : toBps(setting('poolRate')),
    qualifiedMarketWeight: isModelA ? 0 : 1,
    storeServiceRateBps: isModelA ? toBps(setting('storeServiceRate')) : 0,
    periodCapMinor: setting('periodCap'),
    customerProtectionDays: isModelA ? setting('customerProtectionDays') : 0,
    retentionWindowDays: isModelA ? 0 : setting('retentionWindowDays'),
    compression: !isModelA || Boolean(config.compression),
    qualityAdjustment: !isModelA && Boolean(config.qualityAdjustment),
    personalTierEnabled: isModelA && joins('personalTierEnabled'),
    differentialEnabled: isModelA && joins('differentialEnabled'),
    generationEnabled: isModelA && joins('generationEnabled'),
    storeServiceEnabled: isModelA && joins('storeServiceEnabled'),
    poolEnabled: !isModelA && joins('poolEnabled'),
    ranks,
  };
}

/** The first way in which a profile oversteps the configuration. It is only shown: the server decides. */
export function profileIssue({ modelType, ranks }: ExecutionProfile, config: ModelConfig): string | undefined {
  const rankCount = configNumber(config, 'rankCount');
  if (ranks.length !== rankCount) return `职级数量必须为 ${rankCount}`;
  // The two checks below concern personal and generation rates, which the default profile leaves
  // at zero or empty for the other model.
  if (modelType !== 'experience_partner') return undefined;
  const topRate = configNumber(config, 'personalRetailRate');
  // Brings the rate back to percent for the comparison: 2000 basis points pass a limit of 20, 2001
  // do not.
  if (ranks.some((rank) => rank.personalRateBps / 100 > topRate)) return `个人比例不能超过 ${topRate}%`;
  const depth = configNumber(config, 'managementDepth');
  if (ranks.some((rank) => rank.generationRatesBps.length > depth)) return `合格代不能超过 ${depth} 代`;
  return undefined;
}

export function readWholeNumber(text: string): number {
  // Rounds first and then cuts off at zero, so "2.6" becomes 3 and "-3" becomes 0.
  return Math.max(0, Math.round(readNumber(text)));
}

/** Percents with commas between them. An empty piece is 0; a negative one, or one that is no number, is dropped. */
export function readGenerationRates(text: string): number[] {
  // Position is the generation, so a dropped piece moves the later ones up: "3, x, 1" gives 300
  // and 100, and the 1% now applies to the second generation.
  return text
    .split(',')
    .map(toBps)
    .filter((bps) => Number.isFinite(bps) && bps >= 0);
}
