/*
 * Renders one selected binary plan version in three parts: its frozen terms with at most one
 * next-step button, its sandbox trial, and its finance and compliance review. The step offered is
 * worked out from the plan and its newest simulation, so a fresh trial run can change the button
 * at the top. Nothing here keeps state; form values, comments, handlers and the running request
 * come in through `pipeline`. The parts share `pipeline.action`, so they all follow the same
 * request.
 */
import type { BinaryPlanSimulation, BinaryPlanVersion } from '../../domain/binary-plans.ts';
import { isOpen, ofVersion } from '../../domain/plan-versions.ts';
import { Field } from '../../kit/controls.tsx';
import { formatMinor, formatNumber } from '../../kit/format.ts';
import { ActionButton, NumberedPanel, Remark } from '../shared/blocks.tsx';
import { DualReview } from '../shared/dual-review.tsx';
import { type Cells, GateResult, PlanData, Warnings } from '../shared/figures.tsx';
import { SelectedVersion } from '../shared/pipeline.tsx';
import { type BinaryStep, binaryApprovalStatusLabels, binaryPlanStatusLabels, offeredStep } from './progress.ts';
import type { BinaryPlans } from './use-binary-plans.ts';

/**
 * Typed as a Record over BinaryStep, so a new step fails type checking until it has both captions.
 */
const stepButtons: Record<BinaryStep, { label: string; running: string }> = {
  validate: { label: '验证规则', running: '验证中…' },
  submit: { label: '提交双审', running: '提交中…' },
  activate: { label: '激活制度', running: '激活中…' },
};

/**
 * Rates are held in basis points, and dividing by 100 gives percent: 1250 is shown as 12.5%. The
 * two caps are in minor units and need the plan's currency to be formatted.
 */
function frozenTerms(plan: BinaryPlanVersion): Cells {
  return {
    匹配算法: `${plan.leftRatioUnits}:${plan.rightRatioUnits} / ${plan.pairUnitVolume} BV`,
    '碰对 / 直推': `${plan.pairingRateBps / 100}% / ${plan.directSponsorRateBps / 100}%`,
    位置周期封顶: formatMinor(plan.positionPeriodCapMinor, plan.currency),
    身份综合封顶: formatMinor(plan.identityTotalPeriodCapMinor, plan.currency),
    '培育 / 管理': `${plan.cultivationGenerationRatesBps.length} 代 / ${plan.managementRanks.length} 级`,
    '结转 / 切换': `${plan.carryForward ? '周期结转' : '周期清零'} / ${plan.carryTransitionPolicy}`,
  };
}

interface Props {
  plan: BinaryPlanVersion;
  /** The version's own, newest first. */
  simulations: BinaryPlanSimulation[];
  pipeline: BinaryPlans;
}

/** The selected version: its frozen terms and next step, its simulations and its review. */
export function VersionPanels(props: Props) {
  const { plan, simulations, pipeline } = props;
  // The list is newest first, so index 0 is the latest trial. It is undefined for a version that
  // has had none, and offeredStep is called in that case too.
  const step = offeredStep(plan, simulations[0]);
  // When no step is offered this stays falsy and no button is drawn. Otherwise the one step name
  // picks the captions, the progress key and the handler, so `pipeline.steps` must use the same
  // names as stepButtons.
  const stepButton = step && (
    <ActionButton
      action={pipeline.action}
      tone="primary"
      label={stepButtons[step].label}
      progress={[step, stepButtons[step].running]}
      onClick={pipeline.steps[step]}
    />
  );
  return (
    <>
      <SelectedVersion
        plan={plan}
        statusLabels={binaryPlanStatusLabels}
        approvalLabels={binaryApprovalStatusLabels}
        steps={stepButton}
      >
        <PlanData cells={frozenTerms(plan)} />
      </SelectedVersion>
      <SimulationPanel {...props} />
      <DualReview
        plan={plan}
        approvals={ofVersion(plan, pipeline.approvals)}
        approvalLabels={binaryApprovalStatusLabels}
        comments={pipeline.comments}
        busy={pipeline.action.busy}
        remark="同一审批人不能同时完成财务和合规审批；历史记录不可覆盖。"
        onReview={pipeline.reviewPlan}
      />
    </>
  );
}

/**
 * The period fields and the run button go away once the plan is no longer open, while the last
 * result stays readable. Older trials count in the heading but their figures are not shown.
 */
function SimulationPanel({ plan, simulations, pipeline: { action, period, steps } }: Props) {
  const [latest] = simulations;
  return (
    <NumberedPanel number="03" title="沙箱试算与拨出率闸门" aside={`${simulations.length} 次历史试算`}>
      {isOpen(plan) && (
        <>
          <div className="form-grid">
            <Field label="开始日" type="date" {...period.bind('start')} />
            <Field label="结束日" type="date" {...period.bind('end')} />
          </div>
          <ActionButton action={action} label="运行试算" progress={['simulate', '试算中…']} onClick={steps.simulate} />
        </>
      )}
      {latest ? (
        <GateResult
          gate="闸门"
          passed={latest.passed}
          rateBps={latest.payoutBps}
          limit={['上限', latest.maximumPayoutBps]}
        >
          <PlanData
            cells={{
              碰对基础: formatNumber(latest.pairingRewardBasis),
              总奖励: formatMinor(latest.totalEarningsMinor, plan.currency),
              '消耗 BV': formatNumber(latest.totalConsumedBv),
            }}
          />
          <Warnings texts={latest.warnings} />
        </GateResult>
      ) : (
        <Remark>验证规则后，用指定周期的真实订单快照运行只写摘要、不写正式账本的沙箱试算。</Remark>
      )}
    </NumberedPanel>
  );
}
