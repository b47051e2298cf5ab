/*
 * Lays out the release pipeline of a binary plan: heading with version counts, messages, progress,
 * creation, history and the panels of the selected version. One hook supplies the plans, the
 * simulations, the selection and the running action, and its result is handed down whole. Choosing
 * a version in the history therefore changes the progress strip and the detail panels together.
 */
import { Clock, GitBranch } from 'lucide-react';
import { ofVersion } from '../../domain/plan-versions.ts';
import type { ModelConfig, Project } from '../../domain/project.ts';
import { Messages } from '../../kit/messages.tsx';
import { Remark } from '../shared/blocks.tsx';
import { GovernanceHeading, ProgressStrip, VersionCounts, VersionHistory } from '../shared/pipeline.tsx';
import { CreationPanel } from './creation-panel.tsx';
import { binaryPlanStatusLabels, binaryProgress } from './progress.ts';
import { type BinaryPlans, useBinaryPlans } from './use-binary-plans.ts';
import { VersionPanels } from './version-panels.tsx';

/** Tests no permission: a version's state decides what is offered, and the server who may do it. */
export function BinaryPlanGovernance({ project }: { project: Project }) {
  // Called once, at the top, so that the panels below share one selection and one action state.
  const pipeline = useBinaryPlans(project);
  return (
    <div className="stack governance">
      <GovernanceHeading
        kicker="制度变更控制"
        icon={GitBranch}
        title="二叉制度发布流水线"
        text="每个版本冻结参数和项目修订号；只有通过试算拨出率门槛、财务与合规双人审批后才能激活。"
      >
        <VersionCounts plans={pipeline.plans} activeLabel="生效版本" />
      </GovernanceHeading>
      <Messages of={pipeline.action} />
      {pipeline.loading ? (
        <Remark icon={Clock}>正在读取制度版本…</Remark>
      ) : (
        <Panels config={project.config} pipeline={pipeline} />
      )}
    </div>
  );
}

function Panels({ config, pipeline }: { config: ModelConfig; pipeline: BinaryPlans }) {
  const { selected } = pipeline;
  // Narrowed to the selected version, because a run of another version must not mark this one's
  // simulation step as done.
  const simulations = selected ? ofVersion(selected, pipeline.simulations) : [];
  return (
    <>
      <ProgressStrip
        name="制度发布流程"
        steps={selected ? binaryProgress(selected, simulations.length > 0) : []}
        empty="创建首个制度版本后，这里将显示完整的验证、试算、双审和激活进度。"
      />
      <CreationPanel config={config} pipeline={pipeline} />
      <VersionHistory
        plans={pipeline.plans}
        selectedId={selected?.id}
        statusLabels={binaryPlanStatusLabels}
        empty={['尚无制度版本', '先在左侧创建基础草稿。创建动作不会直接影响线上结算。']}
        onSelect={pipeline.select}
      />
      {selected && <VersionPanels plan={selected} simulations={simulations} pipeline={pipeline} />}
    </>
  );
}
