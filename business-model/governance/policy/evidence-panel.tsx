/*
 * Shows the evidence gathered for one policy version and the buttons that produce more of it. The
 * budget preflight comes first; versions bound to an execution plan also get an order sandbox,
 * whose result leads on to the acceptance of operator coverage. The dossier supplies the newest
 * records, `offeredSteps` decides which buttons appear, and `steps` holds the handlers, the period
 * and the evidence form. Once a handler's result reaches the dossier, the panels are drawn again
 * from it.
 */
import { CircleCheck, ShieldCheck } from 'lucide-react';
import { isOpen } from '../../domain/plan-versions.ts';
import { type CoverageAcceptance, currencyOf, type PlanSimulation } from '../../domain/policies.ts';
import type { Project } from '../../domain/project.ts';
import { Field } from '../../kit/controls.tsx';
import { isBlank } from '../../kit/entries.ts';
import { formatMinor, formatNumber } from '../../kit/format.ts';
import { Chip } from '../../kit/layout.tsx';
import { untranslated } from '../../kit/untranslated.ts';
import { CustomerAttributionManager } from '../sandbox/customer-attribution-manager.tsx';
import { ModelQualitySnapshotManager } from '../sandbox/model-quality-snapshot-manager.tsx';
import { AuthenticatedActor } from '../shared/actor.tsx';
import { ActionButton, Block, Callout, NumberedPanel, Remark } from '../shared/blocks.tsx';
import { PeriodFields } from '../shared/fields.tsx';
import { type Cells, GateResult, PlanData, Warnings } from '../shared/figures.tsx';
import { type Dossier, isFullyCovered, offeredSteps } from './progress.ts';
import type { PolicySteps } from './use-policy-steps.ts';

interface Props {
  project: Project;
  dossier: Dossier;
  steps: PolicySteps;
}

/** What a version must show before it may go to review: its budget preflight and its order sandbox. */
export function EvidencePanel(props: Props) {
  // The counts cover all runs for this version, while the panels below show the newest one. An
  // unbound version has no sandbox steps, so that block is left out altogether.
  const { preflightCount, simulationCount, bound } = props.dossier;
  return (
    <NumberedPanel
      number="03"
      title="预算预检与订单级沙箱"
      aside={`${preflightCount} 次预算 · ${simulationCount} 次订单预览`}
    >
      <PreflightResult {...props} />
      {bound && <OrderSandbox {...props} />}
    </NumberedPanel>
  );
}

/**
 * The verdict is read from the stored record and not worked out again here. Rerunning is offered
 * for as long as the version is open, whether the last preflight passed or failed.
 */
function PreflightResult({ dossier, steps }: Props) {
  const { preflight } = dossier;
  if (!preflight) return <Remark>Schema 验证通过后先运行结构与直接比例预算预检。</Remark>;
  const { passed, directPayoutCeilingBps, maximumPayoutBps, fieldCount, structuralIssueCount, customRuleCount } =
    preflight;
  return (
    <GateResult gate="预算闸门" passed={passed} rateBps={directPayoutCeilingBps} limit={['门槛', maximumPayoutBps]}>
      <PlanData cells={{ 冻结字段: fieldCount, 结构问题: structuralIssueCount, 自定义规则: customRuleCount }} />
      <Warnings texts={preflight.warnings} />
      {offeredSteps(dossier).rerunPreflight && (
        <ActionButton action={steps.action} label="重新运行预检" onClick={steps.rerunPreflight} />
      )}
    </GateResult>
  );
}

function OrderSandbox(props: Props) {
  const { project, dossier, steps } = props;
  const { plan } = dossier;
  // The same two dates feed the period fields and the quality snapshot manager, so both work on
  // one period. The run button stays disabled until both ends are filled in.
  const { start, end } = steps.period.values;
  // Quality snapshots matter to a single model type, and there only if the version's own execution
  // profile turns the adjustment on. A version without a profile gives undefined, which renders
  // nothing.
  const weighsQuality = plan.modelType === 'health_community' && plan.executionProfile?.qualityAdjustment;
  return (
    <Block
      title="真实订单快照预览"
      caption="调用已覆盖的 A/B 确定性算法，只在数据库副本中生成职级与收益。"
      aside={<Chip>ORDER_LEVEL_PREVIEW</Chip>}
      className="order-sandbox"
    >
      {plan.modelType === 'experience_partner' && (
        <CustomerAttributionManager project={project} editable={isOpen(plan)} />
      )}
      {weighsQuality && (
        <ModelQualitySnapshotManager project={project} periodStart={start} periodEnd={end} editable={isOpen(plan)} />
      )}
      {offeredSteps(dossier).simulate && (
        <>
          <div className="form-grid">
            <PeriodFields subject="订单沙箱" start={steps.period.bind('start')} end={steps.period.bind('end')} />
          </div>
          <ActionButton
            action={steps.action}
            label="运行订单沙箱"
            progress={['simulate', '试算中…']}
            disabled={!start || !end}
            onClick={steps.simulate}
          />
        </>
      )}
      <SimulationResult {...props} />
    </Block>
  );
}

/**
 * Earnings and cap loss are in minor units and take the plan's currency. The payout basis is
 * printed as a plain number, without one.
 */
function payoutCells(simulation: PlanSimulation, currency: string): Cells {
  return {
    拨出率基数: formatNumber(simulation.payoutBasis),
    预览收益: formatMinor(simulation.totalEarningsMinor, currency),
    门店服务: formatMinor(simulation.storeServiceEarningsMinor, currency),
    封顶损失: formatMinor(simulation.periodCapLossMinor, currency),
    质量快照: `${simulation.qualitySnapshotIds.length} 份`,
    '收益 / 职级': `${simulation.earningCount} / ${simulation.rankSnapshotCount}`,
  };
}

function customerCells(simulation: PlanSimulation): Cells {
  return {
    归因订单: `${simulation.attributionOrderCount} 笔`,
    保护归因: `${simulation.protectedAttributionOrderCount} 笔`,
    留存基数: `${simulation.retentionEligibleCustomerCount} 人`,
    本期留存: `${simulation.retainedCustomerCount} 人`,
  };
}

/**
 * The acceptance record and the acceptance form exclude each other, since `offeredSteps` offers
 * coverage only while the dossier has no acceptance. The dossier drops an acceptance that belongs
 * to an earlier simulation. So after a second run the record disappears, and the form returns if
 * that run passed, no operator is pending and the version has not been submitted.
 */
function SimulationResult({ dossier, steps }: Props) {
  const { plan, simulation, acceptance } = dossier;
  if (!simulation) {
    return <Remark>预算预检通过后，选择包含有效订单的周期运行只读沙箱。没有正向拨出率基数时不能提交审批。</Remark>;
  }
  // The limit comes from the simulation and not from the plan, so the verdict is shown beside the
  // limit recorded with that run.
  return (
    <GateResult
      gate="实际拨出率闸门"
      passed={simulation.passed}
      rateBps={simulation.payoutBps}
      limit={['门槛', simulation.maximumPayoutBps]}
    >
      <PlanData cells={payoutCells(simulation, currencyOf(plan))} />
      <PlanData cells={customerCells(simulation)} />
      <Warnings texts={simulation.warnings} />
      {isFullyCovered(plan) && acceptance && <AcceptanceRecord acceptance={acceptance} />}
      {offeredSteps(dossier).coverage && <AcceptanceForm {...steps} />}
    </GateResult>
  );
}

function AcceptanceRecord({ acceptance }: { acceptance: CoverageAcceptance }) {
  const { reviewer, acceptedOperators, evidenceRefs } = acceptance;
  const detail = `${reviewer} · ${acceptedOperators.length} 项算子 · ${evidenceRefs.length} 项证据`;
  return <Callout tone="passed" icon={CircleCheck} title="专属算子覆盖已验收" detail={detail} {...untranslated} />;
}

/**
 * Takes the whole steps object but uses just the shared action, the evidence form and its handler.
 * The button stays disabled while the evidence text is blank, so an acceptance cannot be sent from
 * here without a reference.
 */
function AcceptanceForm({ action, coverage, acceptCoverage }: PolicySteps) {
  return (
    <Block title="专属算子覆盖验收" caption="验收记录绑定当前沙箱；认证用户不能参与后续财务或合规审批。">
      <AuthenticatedActor />
      <Field
        label="证据引用"
        aria-label="专属算子覆盖验收证据"
        placeholder="测试报告或工单，多个用逗号分隔"
        {...coverage.bind('evidenceRefs')}
      />
      <ActionButton
        action={action}
        icon={ShieldCheck}
        label="确认覆盖验收"
        progress={['coverage', '验收中…']}
        disabled={isBlank(coverage.values.evidenceRefs)}
        onClick={acceptCoverage}
      />
    </Block>
  );
}
