/*
 * Holds the entries for a new binary plan version and joins them with the project's saved
 * configuration into the terms that are sent. The configuration fills the form at the start; from
 * then on the form decides on switches, ladders and carry policy, while rates, caps and the ratio
 * are still read from the configuration. binaryPlanTerms converts without checking, so
 * creationObstacle has to be asked first.
 */
import type { BinaryPlanTerms, CarryTransitionPolicy } from '../../domain/binary-plans.ts';
import { configNumber, type ModelConfig } from '../../domain/project.ts';
import { isoDate, utcDay } from '../../kit/dates.ts';
import { toBps } from '../../kit/entries.ts';
import {
  createCultivationRateDrafts,
  createManagementRankDrafts,
  draftsInForce,
  type RewardLadders,
  rewardDraftToCultivationBps,
  rewardDraftToManagementRanks,
} from './reward-drafts.ts';
import { validateBinaryRewardDraft } from './reward-validation.ts';

/**
 * Applies when the configuration has no payout rate; in the terms it becomes 3500 basis points.
 */
const DEFAULT_MAXIMUM_PAYOUT_PERCENT = 35;

/** What the user chooses for a new version; the rest comes from the project's saved configuration. */
export interface BinaryPlanForm extends RewardLadders {
  name: string;
  currency: string;
  validFrom: string;
  pairUnitVolume: string;
  personalPvMin: string;
  pairingEnabled: boolean;
  directSponsorEnabled: boolean;
  carryTransitionPolicy: CarryTransitionPolicy;
}

/**
 * Pairing is on unless the configuration says false; the other three features are off unless it
 * says true. The ladders get their drafts even when their feature is off, so switching it on shows
 * rows at once.
 */
export function initialPlanForm(config: ModelConfig): BinaryPlanForm {
  return {
    name: '二叉网络基础制度',
    currency: 'USD',
    validFrom: utcDay(),
    pairUnitVolume: '100',
    personalPvMin: '0',
    pairingEnabled: config.pairingEnabled !== false,
    directSponsorEnabled: config.directSponsorEnabled === true,
    cultivationEnabled: config.cultivationEnabled === true,
    managementEnabled: config.managementEnabled === true,
    cultivationRates: createCultivationRateDrafts(configNumber(config, 'cultivationDepth')),
    managementRanks: createManagementRankDrafts(configNumber(config, 'managementRankCount')),
    carryTransitionPolicy: config.carryTransitionPolicy === 'MIGRATE' ? 'MIGRATE' : 'RESET',
  };
}

/**
 * A missing ratio counts as 1:1. "2:1" gives [2, 1], while "1" has no right part, so that side
 * becomes NaN and creationObstacle refuses it.
 */
function pairingRatio(config: ModelConfig): [left: number, right: number] {
  const [left, right] = String(config.pairingRatio ?? '1:1').split(':');
  return [Number(left), Number(right)];
}

/**
 * A wrong rate in a ladder that is switched off raises no issue.
 */
export function rewardIssues(form: BinaryPlanForm): string[] {
  return validateBinaryRewardDraft(...draftsInForce(form));
}

/** Why no version can be made of the form, if there is a reason. The ratio is sent even while pairing is off. */
export function creationObstacle(form: BinaryPlanForm, config: ModelConfig): string | undefined {
  // Each side must be 1 or 2, so 1:3 and 0:1 both end here, before the ladders are looked at.
  if (!pairingRatio(config).every((units) => units === 1 || units === 2)) return '模型配置中的左右匹配比例无效';
  const issues = rewardIssues(form);
  return issues.length > 0 ? `奖励层级还有 ${issues.length} 项需要修正：${issues[0]}` : undefined;
}

/** Volume can migrate only from a version that is active. */
export function binaryPlanTerms(form: BinaryPlanForm, config: ModelConfig, hasActivePlan: boolean): BinaryPlanTerms {
  const setting = (key: string) => configNumber(config, key);
  const [leftRatioUnits, rightRatioUnits] = pairingRatio(config);
  // A ladder that is switched off comes back empty, so an empty list is sent for it while its
  // drafts stay in the form.
  const [rates, ranks] = draftsInForce(form);
  return {
    name: form.name,
    currency: form.currency,
    validFrom: isoDate(form.validFrom),
    leftRatioUnits,
    rightRatioUnits,
    pairUnitVolume: Number(form.pairUnitVolume),
    pairingRateBps: form.pairingEnabled ? toBps(setting('pairingRate')) : 0,
    carryForward: form.pairingEnabled && Boolean(config.carryForward),
    positionPeriodCapMinor: form.pairingEnabled ? setting('periodCap') : 0,
    identityPeriodCapMinor: 0,
    personalPvMin: Number(form.personalPvMin),
    directSponsorRateBps: form.directSponsorEnabled ? toBps(setting('directSponsorRate')) : 0,
    sponsorPersonalPvMin: setting('sponsorPersonalPvMin'),
    cultivationGenerationRatesBps: rewardDraftToCultivationBps(rates),
    cultivationCompression: Boolean(config.cultivationCompression),
    managementRanks: rewardDraftToManagementRanks(ranks),
    managementCompression: Boolean(config.managementCompression),
    identityTotalPeriodCapMinor: setting('identityTotalPeriodCap'),
    maximumPayoutBps: toBps(configNumber(config, 'maximumPayoutRate', DEFAULT_MAXIMUM_PAYOUT_PERCENT)),
    carryTransitionPolicy: hasActivePlan ? form.carryTransitionPolicy : 'RESET',
  };
}
