/** What a channel plan and a merchant plan have in common. The server moves both states. */
export interface CommercialPlanVersion {
  id: string;
  version: number;
  name: string;
  currency: string;
  status: string;
  approvalStatus: string;
}

export interface PlanSimulation {
  planVersionId: string;
  passed: boolean;
}

export interface PlanApproval {
  planVersionId: string;
  /** "FINANCE" or "COMPLIANCE". */
  stage: string;
}

/** The highest version; among equals, the one that the server lists first. */
export function latestPlan<Plan extends CommercialPlanVersion>(plans: readonly Plan[]): Plan | undefined {
  return [...plans].sort((a, b) => b.version - a.version)[0];
}

/** The plan that business is booked under: the active one, or the latest while none is active. */
export function operatingPlan<Plan extends CommercialPlanVersion>(plans: readonly Plan[]): Plan | undefined {
  return plans.find((plan) => plan.status === 'active') ?? latestPlan(plans);
}
