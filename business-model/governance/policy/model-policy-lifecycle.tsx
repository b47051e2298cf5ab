/*
 * Carries policy versions from freezing through checks and review to activation. The record store
 * loads the versions and their evidence and knows which one is selected; the freezing form and the
 * step handlers are both built on it. On each render the selected version and its records are
 * combined into a dossier, from which the progress strip and the panels are drawn. With nothing
 * selected, the strip shows its hint and just the freeze form and the history remain.
 */
import { Clock, Lock } from 'lucide-react';
import type { PlanSimulation } from '../../domain/policies.ts';
import type { Project } from '../../domain/project.ts';
import { Messages } from '../../kit/messages.tsx';
import { ModelPolicyShadowPanel } from '../rollout/model-policy-shadow-panel.tsx';
import { Remark } from '../shared/blocks.tsx';
import { DualReview } from '../shared/dual-review.tsx';
import { GovernanceHeading, ProgressStrip, VersionCounts, VersionHistory } from '../shared/pipeline.tsx';
import { EvidencePanel } from './evidence-panel.tsx';
import { FreezePanel } from './freeze-panel.tsx';
import { approvalLabels, type Dossier, dossierOf, policyProgress, statusLabels } from './progress.ts';
import { type PolicySource, useFreezing } from './use-freezing.ts';
import { usePolicyRecords } from './use-policy-records.ts';
import { type PolicySteps, usePolicySteps } from './use-policy-steps.ts';
import { VersionPanel } from './version-panel.tsx';

const INTRODUCTION =
  '冻结当前已编译 Model Spec，经结构校验、预算闸门和职责分离双审后治理生效。模型 A/B 可运行真实订单快照的只读沙箱；正式账本只能通过独立灰度授权与钱包门禁写入。';

/** Freezes the saved configuration into versions and leads each to activation. It tests no permission. */
export function ModelPolicyLifecycle(source: PolicySource) {
  const { project, schemaTitle } = source;
  // Must come first, because the two hooks below take the store. Freezing reports through the
  // store's action, which is why a single Messages element near the top can show its errors.
  const store = usePolicyRecords(project);
  const freezing = useFreezing(source, store);
  const steps = usePolicySteps(project, store);
  // Derived anew on each render and not kept in state, so it cannot fall behind the store. The
  // store itself is passed as the set of records, and `dossierOf` picks out those of this version.
  const dossier = store.selected && dossierOf(store.selected, store);
  return (
    <section className="stack policy-lifecycle" aria-label={`${schemaTitle}制度治理`}>
      <GovernanceHeading kicker="不可变制度治理" icon={Lock} title="制度版本与发布控制" text={INTRODUCTION}>
        <VersionCounts plans={store.plans} activeLabel="治理生效" />
      </GovernanceHeading>
      <Messages of={store.action} />
      {store.loading ? (
        <Remark icon={Clock}>正在读取治理制度…</Remark>
      ) : (
        <>
          <ProgressStrip
            name="制度治理流程"
            steps={dossier ? policyProgress(dossier) : []}
            empty="创建首个冻结版本后，这里将显示验证、预算预检、双审和治理激活进度。"
          />
          <FreezePanel source={source} freezing={freezing} />
          <VersionHistory
            plans={store.plans}
            selectedId={store.selected?.id}
            statusLabels={statusLabels}
            empty={['尚无治理制度', '创建只冻结参数，不会直接产生收益或接管结算。']}
            onSelect={store.select}
          />
          {dossier && (
            <VersionPanels project={project} dossier={dossier} steps={steps} simulations={store.simulations} />
          )}
        </>
      )}
    </section>
  );
}

/**
 * `simulations` is the store's whole list, unlike the dossier, which carries just the newest one
 * of this version.
 */
interface VersionPanelsProps {
  project: Project;
  dossier: Dossier;
  steps: PolicySteps;
  simulations: PlanSimulation[];
}

function VersionPanels({ project, dossier, steps, simulations }: VersionPanelsProps) {
  const { plan } = dossier;
  // Looks up the simulation the version was submitted with, which need not be the newest. The
  // result is undefined if nothing was submitted or the list does not hold it.
  const approvedSimulation = simulations.find(({ id }) => id === plan.submittedSimulationId);
  // The shadow panel needs a version that is both active and bound to an execution plan. Its key
  // is the version's id, so choosing another version mounts a fresh panel and no local state is
  // carried over.
  return (
    <>
      <VersionPanel dossier={dossier} steps={steps} />
      <EvidencePanel project={project} dossier={dossier} steps={steps} />
      <DualReview
        plan={plan}
        approvals={dossier.approvals}
        approvalLabels={approvalLabels}
        comments={steps.comments}
        busy={steps.action.busy}
        remark="同一审批人不能同时完成两项审批；任何完成记录都不可覆盖。"
        onReview={steps.reviewVersion}
      />
      {plan.status === 'active' && dossier.bound && (
        <ModelPolicyShadowPanel key={plan.id} project={project} plan={plan} approvedSimulation={approvedSimulation} />
      )}
    </>
  );
}
