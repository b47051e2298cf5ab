/*
 * Defines the shape of a binary plan, creates its versions and runs simulations of them. Bodies
 * are read against the field tables first, then handlers check them against the project and add
 * the result to its records. Listing and the remaining steps of a plan come from the shared plan
 * routes, given this topic's paths.
 */
import type { BinaryPlanSimulation, BinaryPlanTerms, BinaryPlanVersion } from '#business-model/domain/binary-plans.ts';
import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import { ensure } from '../../refusal.ts';
import { checkPeriod } from '../frame/figures.ts';
import { flag, listOf, oneOf, period, positive, record, text, time, whole } from '../frame/readers.ts';
import { OPERATE, type ProjectCall, type Topic, write } from '../frame/routes.ts';
import { activePlan, checkOpen, nextDraft, planTables } from '../plans/lifecycle.ts';
import { MODEL_GOVERNANCE, planListings, planSteps } from '../plans/routes.ts';
import { simulateBinaryPlan } from './simulation.ts';

/**
 * Both tables come from one call, typed for this kind of plan.
 */
const { plans, simulations } = planTables<BinaryPlanVersion, BinaryPlanSimulation>();

const managementRank = record({
  code: text,
  name: text,
  order: positive,
  personalPvMin: whole,
  directQualifiedMin: whole,
  teamPairingMinorMin: whole,
  managementGenerationRatesBps: listOf(whole),
});

/**
 * Names ending in Bps are rates in hundredths of a percent, so 250 means 2.5%. Ratios and the pair
 * unit must be positive because the simulation divides by them.
 */
const terms = {
  name: text,
  currency: text,
  validFrom: time,
  leftRatioUnits: positive,
  rightRatioUnits: positive,
  pairUnitVolume: positive,
  pairingRateBps: whole,
  carryForward: flag,
  positionPeriodCapMinor: whole,
  identityPeriodCapMinor: whole,
  personalPvMin: whole,
  directSponsorRateBps: whole,
  sponsorPersonalPvMin: whole,
  cultivationGenerationRatesBps: listOf(whole),
  cultivationCompression: flag,
  managementRanks: listOf(managementRank),
  managementCompression: flag,
  identityTotalPeriodCapMinor: whole,
  maximumPayoutBps: whole,
  carryTransitionPolicy: oneOf('RESET', 'MIGRATE'),
};

function createPlan({ records }: ProjectCall, body: BinaryPlanTerms) {
  const { modelType, draftRevision } = records.project;
  ensure(modelType === 'binary_network', '只有二叉网络模型可以创建二叉制度');
  // Migrating carry needs a version in force to take it from, so the first plan of a project has
  // to use 'RESET'.
  ensure(body.carryTransitionPolicy === 'RESET' || activePlan(records), '没有生效版本时不能迁移结转');
  // The draft fields are spread after the body and win over members of the same name.
  return records.add(plans, { ...body, ...nextDraft(records), projectRevision: draftRevision });
}

/**
 * The period and the plan's state are checked before anything is computed, so a refused run adds
 * no simulation.
 */
function simulate({ records, id }: ProjectCall, bounds: PeriodBounds) {
  const plan = records.find(plans, id);
  checkPeriod(bounds);
  checkOpen(plan, '试算');
  return records.add(simulations, { ...simulateBinaryPlan(records, plan, bounds), planVersionId: id });
}

export const binaryPlans: Topic = {
  routes: [
    ...planListings('/binary/plan-'),
    write('/binary/plan-versions', OPERATE, terms, createPlan),
    write('/binary/plan-versions/:id/simulate', OPERATE, period, simulate),
    ...planSteps('/binary/plan-versions/:id', MODEL_GOVERNANCE),
  ],
};
