/*
 * Renders the card on which a member names, creates and governs plan versions. The shared
 * workspace supplies the data, permissions, period and task runner, while the model supplies
 * wording and requests, so one component serves differing plan types. Creation uses the start of
 * the chosen period as the plan's first valid day. The list shows every version, but the step
 * buttons and the verdict concern the latest one alone.
 */
import { useState } from 'react';
import { type CommercialPlanVersion, latestPlan, type PlanSimulation } from '../../domain/commercial-plan.ts';
import { ofVersion } from '../../domain/plan-versions.ts';
import { Field, Period } from '../../kit/controls.tsx';
import { isoDate } from '../../kit/dates.ts';
import { Card, Chip, RecordRow } from '../../kit/layout.tsx';
import { latestFirst } from '../../kit/lists.ts';
import { EmptyState } from '../../kit/messages.tsx';
import { TaskButton } from './controls.tsx';
import { governanceSteps, type PlanModel, type PlanRecords } from './plan-model.ts';
import { PlanSteps } from './plan-steps.tsx';
import type { Workspace } from './workspace.ts';

interface Props<Plan, Simulation> {
  workspace: Workspace<PlanRecords<Plan, Simulation>>;
  model: PlanModel<Plan, Simulation>;
}

/** Creates plan versions, and takes the latest one through simulation and both reviews to activation. */
export function CommercialPlans<Plan extends CommercialPlanVersion, Simulation extends PlanSimulation>({
  workspace,
  model,
}: Props<Plan, Simulation>) {
  const { project, data, can, period, setPeriod } = workspace;
  // The model's default only seeds the state on first render; after that the field keeps what was
  // typed, even if another model is passed in.
  const [name, setName] = useState(model.defaultName);
  const latest = latestPlan(data.plans);
  // Takes the last matching simulation, as governanceSteps does, so the verdict shown is the one
  // that decides whether submission is offered. Without a plan or a simulation it is undefined and
  // no verdict appears.
  const simulation = latest && ofVersion(latest, data.simulations).at(-1);

  async function create(): Promise<void> {
    const plan = await model.create(project, name, isoDate(period.start));
    // Validation needs the id that creation returned, so the two requests cannot run side by side.
    // If this one fails, creation has already finished, and another press calls create again.
    await model.operations.validate(project.tenantId, project.id, plan.id);
  }

  return (
    <Card title={model.title} caption={model.caption}>
      <div className="inline-form">
        <Field label="新制度名称" value={name} onChange={setName} />
        {can(model.permissions.manage) && (
          <TaskButton
            runner={workspace}
            task={create}
            success={model.successes.create}
            needs={model.nameRequired ? [name] : []}
          >
            创建版本
          </TaskButton>
        )}
      </div>
      <Period value={period} onChange={setPeriod} />
      <div className="records">
        {latestFirst(data.plans).map((plan) => (
          <RecordRow key={plan.id} title={`v${plan.version} · ${plan.name}`} detail={model.describePlan(plan)}>
            <Chip
              tone={plan.status === 'active' ? 'live' : 'neutral'}
            >{`${plan.status} / ${plan.approvalStatus}`}</Chip>
          </RecordRow>
        ))}
        {data.plans.length === 0 && <EmptyState>{model.emptyList}</EmptyState>}
      </div>
      {latest && <PlanSteps runner={workspace} steps={governanceSteps(workspace, model, latest)} />}
      {simulation && (
        <div className={simulation.passed ? 'verdict passed' : 'verdict failed'}>
          <strong>{simulation.passed ? '试算通过' : '试算未通过'}</strong>
          <small>{model.describeSimulation(simulation)}</small>
        </div>
      )}
    </Card>
  );
}
