/*
 * Shows the selected policy version with its frozen figures, its operator coverage and the buttons
 * for the steps it may take now. The dossier decides what is offered through offeredSteps, and the
 * steps object supplies the function behind each button. The bound flag changes the wording of the
 * execution mode and of the closing notice, not the filtering of buttons done here.
 */
import { type LucideIcon, Rocket } from 'lucide-react';
import type { ExecutionCoverage } from '../../domain/policies.ts';
import { formatBps } from '../../kit/format.ts';
import { RecordRow } from '../../kit/layout.tsx';
import { ActionButton, Callout } from '../shared/blocks.tsx';
import { type Cells, PlanData } from '../shared/figures.tsx';
import { SelectedVersion } from '../shared/pipeline.tsx';
import { approvalLabels, type Dossier, offeredSteps, statusLabels } from './progress.ts';
import type { PolicySteps } from './use-policy-steps.ts';

interface StepButton {
  /**
   * One name serves three lookups: the flag in the offered steps, the function in PolicySteps and
   * the key that progress pairs with its running text. A new step needs the same name in all three
   * places.
   */
  step: 'validate' | 'preflight' | 'submit' | 'activate';
  label: string;
  running: string;
  icon?: LucideIcon;
}

/**
 * The order here is the order of the buttons on screen, since filtering keeps it.
 */
const stepButtons: StepButton[] = [
  { step: 'validate', label: '验证 Schema', running: '验证中…' },
  { step: 'preflight', label: '运行预算预检', running: '预检中…' },
  { step: 'submit', label: '提交双审', running: '提交中…' },
  { step: 'activate', label: '治理激活', running: '激活中…', icon: Rocket },
];

/**
 * Counts and rates are turned into text here, so a version with 12 fields shows 12 项. The
 * execution mode depends on bound alone.
 */
function frozenParameters({ plan, bound }: Dossier): Cells {
  return {
    模型类型: plan.modelType,
    冻结字段: `${plan.fields.length} 项`,
    自定义规则: `${plan.customRules.length} 条`,
    比例预算: formatBps(plan.maximumPayoutBps),
    项目修订: `revision ${plan.projectRevision}`,
    执行模式: bound ? '订单沙箱 + 仅治理' : '仅治理，不结算',
  };
}

export function VersionPanel({ dossier, steps }: { dossier: Dossier; steps: PolicySteps }) {
  const { plan, bound } = dossier;
  const offered = offeredSteps(dossier);
  // Step and running are taken out first, so the rest that is spread onto the button holds just
  // the label and, where given, the icon.
  const buttons = stepButtons
    .filter(({ step }) => offered[step])
    .map(({ step, running, ...button }) => (
      <ActionButton
        key={step}
        action={steps.action}
        tone="primary"
        progress={[step, running]}
        onClick={steps[step]}
        {...button}
      />
    ));
  const boundary = bound
    ? '订单级沙箱只生成审批依据；绑定计划不能通过通用入口激活，正式入账仅允许进入受控灰度执行器。'
    : '该版本用于审计、审批和后续执行器输入；系统不会计算或发放任何奖励。';
  return (
    <SelectedVersion plan={plan} statusLabels={statusLabels} approvalLabels={approvalLabels} steps={buttons}>
      <PlanData cells={frozenParameters(dossier)} />
      {plan.executionCoverage && <OperatorCoverage {...plan.executionCoverage} />}
      <Callout tone="caution" title="治理激活 ≠ 全量结算激活" detail={boundary} />
    </SelectedVersion>
  );
}

/**
 * Joining an empty list gives an empty string, which is falsy, so with no pending operators the
 * second row shows the text for no gap. The first row has no such substitute.
 */
function OperatorCoverage({ supportedOperators, pendingOperators }: ExecutionCoverage) {
  return (
    <div className="records">
      <RecordRow title="本次沙箱已覆盖" detail={supportedOperators.join(' · ')} />
      <RecordRow title="专属算子覆盖缺口" detail={pendingOperators.join(' · ') || '无缺口，可进入独立覆盖验收'} />
    </div>
  );
}
