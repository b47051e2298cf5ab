import { byVersion, type PlanState } from './plan-versions.ts';

/** What a channel plan and a merchant plan have in common. */
export interface CommercialPlanVersion extends PlanState {
  id: string;
  name: string;
  currency: string;
}

export interface PlanSimulation {
  planVersionId: string;
  passed: boolean;
}

/** The highest version; among equals, the one that the server lists first. */
export function latestPlan<Plan extends CommercialPlanVersion>(plans: readonly Plan[]): Plan | undefined {
  return byVersion(plans)[0];
}

/** The plan that business is booked under: the active one, or the latest while none is active. */
export function operatingPlan<Plan extends CommercialPlanVersion>(plans: readonly Plan[]): Plan | undefined {
  return plans.find((plan) => plan.status === 'active') ?? latestPlan(plans);
}
