/*
 * Reads the body of a new policy and stores it as a draft together with a copy of the project's
 * current settings. When the body brings an execution profile, an execution plan is recorded first
 * and the policy keeps its id. Later edits to the project therefore do not reach a policy already
 * frozen.
 */
import type { ExecutionProfile } from '#business-model/domain/policies.ts';
import { ensure } from '../../refusal.ts';
import { flag, listOf, oneOf, optional, positive, type Read, record, text, time, whole } from '../frame/readers.ts';
import type { ProjectCall } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { nextDraft } from '../plans/lifecycle.ts';
import { fieldsOf } from '../projects/parameters.ts';
import { executionPlans, policies } from './tables.ts';

const executionRank = record({
  code: text,
  name: text,
  order: positive,
  personalRvMin: whole,
  personalPvMin: whole,
  groupPvMin: whole,
  activeCustomerMin: whole,
  retentionRateMinBps: whole,
  qualifiedMarketMin: whole,
  personalRateBps: whole,
  generationRatesBps: listOf(whole),
  poolWeight: whole,
});

/**
 * Admits just the two model types that `freezePolicy` accepts; `bindExecutionPlan` then requires
 * the one the project has.
 */
const executionProfile = record({
  modelType: oneOf('experience_partner', 'health_community'),
  currency: text,
  qualifiedMarketMinPv: whole,
  qualifiedLeaderRankOrder: positive,
  poolFundingVolumeType: oneOf('NR', 'GMV', 'RV', 'PV', 'BV'),
  poolRateBps: whole,
  qualifiedMarketWeight: whole,
  storeServiceRateBps: whole,
  periodCapMinor: whole,
  customerProtectionDays: whole,
  retentionWindowDays: whole,
  compression: flag,
  qualityAdjustment: flag,
  personalTierEnabled: flag,
  differentialEnabled: flag,
  generationEnabled: flag,
  storeServiceEnabled: flag,
  poolEnabled: flag,
  ranks: listOf(executionRank),
});

/**
 * Without an execution profile the policy is still stored, but no execution plan is created or
 * linked.
 */
export const newPolicy = {
  name: text,
  validFrom: time,
  maximumPayoutBps: whole,
  executionProfile: optional(executionProfile),
};

/**
 * Pairs each profile switch with the operator it turns on. The order here is the order in which
 * operators are reported.
 */
const operators = [
  ['personalTierEnabled', 'PERSONAL_TIER'],
  ['differentialEnabled', 'DIFFERENTIAL'],
  ['generationEnabled', 'GENERATION'],
  ['storeServiceEnabled', 'STORE_SERVICE'],
  ['poolEnabled', 'WEIGHTED_POOL'],
  ['qualityAdjustment', 'QUALITY_FACTOR'],
] as const;

/** The plan stays "validated" for good: it pays only through a rollout. */
function bindExecutionPlan(records: ProjectRecords, name: string, profile: ExecutionProfile) {
  ensure(profile.modelType === records.project.modelType, '执行配置与项目的模型类型不一致', 400);
  const version = records.all(executionPlans).length + 1;
  // With only the personal tier and the pool enabled, coverage lists RANK_QUALIFICATION,
  // PERSONAL_TIER, WEIGHTED_POOL and PERIOD_CAP. The first and last are listed whatever the
  // switches say.
  const used = operators.filter(([feature]) => profile[feature]).map(([, operator]) => operator);
  return {
    executionPlanVersionId: records.add(executionPlans, { version, name, status: 'validated' }).id,
    executionCoverage: { supportedOperators: ['RANK_QUALIFICATION', ...used, 'PERIOD_CAP'], pendingOperators: [] },
  };
}

/**
 * Both refusals come before `bindExecutionPlan`, so a project that cannot freeze a policy gains no
 * stray execution plan.
 */
export function freezePolicy({ records }: ProjectCall, body: Read<typeof newPolicy>) {
  const { project } = records;
  const { modelType } = project;
  ensure(modelType === 'experience_partner' || modelType === 'health_community', '该模型类型使用专属的制度流程');
  ensure(project.status !== 'draft', '请先编译当前模型草稿');
  // The draft state is spread after the body, so its fields win over any of the same name.
  // `structuredClone` copies nested settings as well; a plain spread would still share them with
  // the project. `projectRevision` records which revision the copy was taken from.
  return records.add(policies, {
    ...body,
    ...nextDraft(records),
    ...(body.executionProfile && bindExecutionPlan(records, body.name, body.executionProfile)),
    ...structuredClone({
      config: project.config,
      fields: fieldsOf(project),
      customRules: project.customizations.customRules,
    }),
    modelType,
    projectRevision: project.draftRevision,
  });
}
