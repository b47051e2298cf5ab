/*
 * Decides which plan actions a member is offered and binds each to its request. A model holds the
 * wording, permissions and requests of one kind of plan; the workspace holds the loaded records,
 * the period and the permission check. Both step builders list candidates with a permission and a
 * due flag, and one shared filter drops those that are not due or not permitted. Nothing is sent
 * until a returned step's task is called.
 */
import type { commercialPlanRows } from '../../api/operations/commercial-plans.ts';
import type { Permission } from '../../domain/access-control.ts';
import type { CommercialPlanVersion, PlanSimulation } from '../../domain/commercial-plan.ts';
import type { ReviewStage } from '../../domain/common-fields.ts';
import { awaitsActivation, isOpen, ofVersion, type PlanApproval } from '../../domain/plan-versions.ts';
import type { Project } from '../../domain/project.ts';
import { periodBounds } from '../../kit/dates.ts';
import type { Workspace } from './workspace.ts';

type PlanRows = ReturnType<typeof commercialPlanRows>;

/** All that differs between governing a channel plan and a merchant plan. */
export interface PlanModel<Plan = never, Simulation = never> {
  title: string;
  caption: string;
  defaultName: string;
  /**
   * When true, the create button stays disabled while the name is empty.
   */
  nameRequired: boolean;
  emptyList: string;
  /**
   * Activation has no entry here: governanceSteps asks for 'plan.activate' whatever the model.
   */
  permissions: Record<'manage' | 'settle' | ReviewStage, Permission>;
  /** A review always approves, with the comment of its stage. */
  comments: Record<ReviewStage, string>;
  /** `simulate` is reported on the plans page, `trial` on the settlement page. */
  successes: Record<'create' | 'simulate' | 'activate' | 'trial' | 'settle', string>;
  create: (project: Project, name: string, validFrom: string) => Promise<CommercialPlanVersion>;
  operations: Pick<PlanRows, 'validate' | 'simulate' | 'submit' | 'review' | 'activate' | 'settle'>;
  /**
   * With the default type `never` as parameter, a model for any concrete plan type is accepted by
   * the step builders, which in turn cannot call the describers.
   */
  describePlan: (plan: Plan) => string;
  describeSimulation: (simulation: Simulation) => string;
}

export interface PlanRecords<Plan = CommercialPlanVersion, Simulation = PlanSimulation> {
  plans: Plan[];
  /**
   * Order matters: the last entry of a version is taken as its current result.
   */
  simulations: Simulation[];
  approvals: PlanApproval[];
}

export interface PlanStep {
  /**
   * Also the React key of its button, so labels must differ within one list of steps.
   */
  label: string;
  success: string;
  task: () => Promise<unknown>;
}

interface Candidate extends PlanStep {
  permission: Permission;
  due: boolean;
}

function offered({ can }: Workspace<PlanRecords>, candidates: Candidate[]): PlanStep[] {
  // Filtering keeps the candidates' order, which is the order of the buttons.
  return candidates.filter(({ permission, due }) => due && can(permission));
}

/** The dates are converted when the button is pressed, so that a bad one fails the action. */
function overPeriod({ project, period }: Workspace<PlanRecords>, planId: string, send: PlanRows['simulate']) {
  return () => {
    const { periodStart, periodEnd } = periodBounds(period);
    // `send` is called detached from the operations object it came from, so these operations must
    // not depend on `this`.
    return send(project.tenantId, project.id, planId, periodStart, periodEnd);
  };
}

/** The steps towards activation that the member may take now. */
export function governanceSteps(
  workspace: Workspace<PlanRecords>,
  model: PlanModel,
  plan: CommercialPlanVersion,
): PlanStep[] {
  const { project, data } = workspace;
  const { operations, permissions, comments, successes } = model;
  // The const assertion keeps this a tuple of three, which lets it be spread into calls with fixed
  // parameters.
  const target = [project.tenantId, project.id, plan.id] as const;
  // Only the stage is kept, so any approval record of this version, whatever its decision, takes
  // that review off the list.
  const reviewed = ofVersion(plan, data.approvals).map(({ stage }) => stage);
  // The two reviews do not wait for each other: while approval is pending, each is due until its
  // own stage is recorded.
  const review = (stage: ReviewStage, label: string, success: string): Candidate => ({
    label,
    success,
    permission: permissions[stage],
    due: plan.approvalStatus === 'pending' && !reviewed.includes(stage),
    task: () => operations.review(...target, stage, 'APPROVED', comments[stage]),
  });

  // Submission looks at the last simulation only, so a failed rerun after a passed one withdraws
  // the submit step until another run passes.
  return offered(workspace, [
    {
      label: '运行沙箱试算',
      success: successes.simulate,
      permission: permissions.manage,
      due: isOpen(plan),
      task: overPeriod(workspace, plan.id, operations.simulate),
    },
    {
      label: '提交审批',
      success: '已提交双审批',
      permission: permissions.manage,
      due: plan.approvalStatus === 'not_submitted' && Boolean(ofVersion(plan, data.simulations).at(-1)?.passed),
      task: () => operations.submit(...target),
    },
    review('FINANCE', '财务通过', '财务审批完成'),
    review('COMPLIANCE', '合规通过', '合规审批完成'),
    {
      label: '激活制度',
      success: successes.activate,
      permission: 'plan.activate',
      due: awaitsActivation(plan),
      task: () => operations.activate(...target),
    },
  ]);
}

/** A trial of the period before the plan is active, its formal settlement from then on. */
export function settlementSteps(
  workspace: Workspace<PlanRecords>,
  model: PlanModel,
  plan?: CommercialPlanVersion,
): PlanStep[] {
  if (!plan) return [];
  const { operations, permissions, successes } = model;
  // The two due conditions need different statuses, so at most one step comes back; with any other
  // status the list is empty.
  return offered(workspace, [
    {
      label: '沙箱试算',
      success: successes.trial,
      permission: permissions.manage,
      due: plan.status === 'validated',
      task: overPeriod(workspace, plan.id, operations.simulate),
    },
    {
      label: '正式结算',
      success: successes.settle,
      permission: permissions.settle,
      due: plan.status === 'active',
      task: overPeriod(workspace, plan.id, operations.settle),
    },
  ]);
}
