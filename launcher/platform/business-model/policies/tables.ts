/*
 * Declares the records behind the policy steps: versions with their simulations, preflights,
 * coverage acceptances, execution plans and quality snapshots. The steps find their evidence here
 * by plan version or simulation id.
 */
import type { Evidence, PeriodBounds } from '#business-model/domain/common-fields.ts';
import type {
  CoverageAcceptance,
  PlanSimulation,
  PolicyPreflight,
  PolicyVersion,
  QualitySnapshot,
} from '#business-model/domain/policies.ts';
import type { ModelConfig } from '#business-model/domain/project.ts';
import type { PlanVersion } from '#business-model/domain/rollouts.ts';
import { defineTable } from '../frame/store.ts';
import type { Earning } from '../ledgers/earnings.ts';
import { planTables } from '../plans/lifecycle.ts';

/**
 * Narrows the config to the project's parameter values, which the preflight reads by key.
 */
export interface Policy extends PolicyVersion {
  config: ModelConfig;
}

/** The lines are kept, as the baseline of later shadow runs. */
interface Simulation extends PlanSimulation {
  lines: Earning[];
}

export const { plans: policies, simulations } = planTables<Policy, Simulation>();
export const executionPlans = defineTable<PlanVersion>('execution_plan', '执行计划');
export const preflights = defineTable<PolicyPreflight>('preflight', '预检记录');
export const acceptances = defineTable<CoverageAcceptance>('coverage', '覆盖验收记录');
/**
 * Period and evidence are part of the stored type because snapshots are looked up by their exact
 * period bounds.
 */
export const qualitySnapshots = defineTable<QualitySnapshot & PeriodBounds & Evidence>('quality', '质量快照');
