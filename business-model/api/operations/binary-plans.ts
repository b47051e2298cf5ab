/*
 * Binds the life of a binary plan version to its routes: creation, validation, simulation,
 * approval, review and activation. Actions on one version carry its id in the path, while the
 * simulation and approval lists take it as a filter. Nothing here enforces the order of the steps.
 */
import type { BinaryPlanSimulation, BinaryPlanTerms, BinaryPlanVersion } from '../../domain/binary-plans.ts';
import type { PeriodBounds, Review, Scope } from '../../domain/common-fields.ts';
import type { PlanApproval } from '../../domain/plan-versions.ts';
import { command, create, list, step } from '../rows.ts';

/**
 * Scope and plan terms travel side by side in one flat body, so their field names must not clash.
 */
type BinaryPlanInput = Scope & BinaryPlanTerms;

export const binaryPlanOperations = {
  binaryPlanVersions: list<BinaryPlanVersion>('/api/binary/plan-versions'),
  createBinaryPlanVersion: create<BinaryPlanInput, BinaryPlanVersion>('/api/binary/plan-versions'),
  validateBinaryPlanVersion: step('/api/binary/plan-versions/{planVersionId}/validate'),
  activateBinaryPlanVersion: step('/api/binary/plan-versions/{planVersionId}/activate'),
  simulateBinaryPlanVersion: command<Scope & PeriodBounds>('/api/binary/plan-versions/{planVersionId}/simulate'),
  submitBinaryPlanApproval: step('/api/binary/plan-versions/{planVersionId}/submit-approval'),
  reviewBinaryPlanVersion: command<Scope & Review>('/api/binary/plan-versions/{planVersionId}/reviews'),
  binaryPlanSimulations: list<BinaryPlanSimulation>('/api/binary/plan-simulations', 'planVersionId'),
  binaryPlanApprovals: list<PlanApproval>('/api/binary/plan-approvals', 'planVersionId'),
};
