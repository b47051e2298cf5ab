/*
 * Leads a policy version from a shadow run to a rollout authorization, and then hands over to the
 * execution panel. The records in shadow.latest decide what is shown: a passed run opens the
 * reconciliation form, an accepted reconciliation opens the authorization form, and an existing
 * rollout brings up the execution panel. Each form disappears once the record it asks for exists.
 * The requests themselves are made by the functions from useShadow.
 */
import { Rocket } from 'lucide-react';
import { currencyOf } from '../../domain/policies.ts';
import type { ReconciliationReview, RolloutAuthorization, ShadowDifference, ShadowRun } from '../../domain/rollouts.ts';
import { formatBps, formatMinor } from '../../kit/format.ts';
import { Chip, RecordRow } from '../../kit/layout.tsx';
import { Messages } from '../../kit/messages.tsx';
import { Block, Callout, NumberedPanel } from '../shared/blocks.tsx';
import { type Cells, GateResult, PlanData, Warnings } from '../shared/figures.tsx';
import { formatWindow } from './authorization.ts';
import { ModelPolicyRolloutExecutionPanel } from './model-policy-rollout-execution-panel.tsx';
import { ReviewRecord } from './review-parts.tsx';
import { AuthorizationForm, ReconciliationForm, ShadowRunForm } from './shadow-forms.tsx';
import { type ShadowSubject, useShadow } from './use-shadow.ts';

/**
 * Limits the list to its first eight differences, in the order in which shadow.latest holds them.
 * No sorting happens here.
 */
const SHOWN_DIFFERENCES = 8;

/** Takes an active version through the gates that stand before any money moves. */
export function ModelPolicyShadowPanel(subject: ShadowSubject) {
  const { project, plan, approvedSimulation: approved } = subject;
  const shadow = useShadow(subject);
  // Run, reconciliation and rollout may each be absent, and their absence is what the conditions
  // below test.
  const { run, differences, reconciliation, rollout } = shadow.latest;
  const currency = currencyOf(plan);
  // A failed run shows its result but no reconciliation form. A rejected reconciliation shows its
  // record and neither form, so the path to authorization stays closed while that record is the
  // latest.
  return (
    <NumberedPanel
      number="05"
      aria-label="影子结算与分批放量"
      title="影子结算、差异对账与分批授权"
      aside={<Chip>SHADOW · NO LEDGER POSTING</Chip>}
    >
      <Callout
        tone="caution"
        title="这里只生成放量授权，不执行资金发放"
        detail="候选制度和基准制度在独立数据库副本中并行计算；主库只保存摘要、差异、复核和授权证据。"
      />
      <Messages of={shadow.action} />
      <ShadowRunForm {...shadow} />
      {run && <RunResult run={run} differences={differences} currency={currency} />}
      {run?.passed && !reconciliation && <ReconciliationForm {...shadow} />}
      {reconciliation && <ReconciliationRecord review={reconciliation} />}
      {reconciliation?.decision === 'ACCEPTED' && !rollout && <AuthorizationForm {...shadow} />}
      {rollout && (
        <>
          <AuthorizationRecord rollout={rollout} currency={currency} />
          <ModelPolicyRolloutExecutionPanel
            project={project}
            authorization={rollout}
            currency={currency}
            defaultPeriod={approved && { start: approved.periodStart, end: approved.periodEnd }}
          />
        </>
      )}
    </NumberedPanel>
  );
}

/**
 * Adds a plus sign to amounts above zero, so that a rise stands out. Zero gets no sign, and a
 * negative amount is left to formatMinor.
 */
function formatSignedMinor(minor: number, currency: string): string {
  return (minor > 0 ? '+' : '') + formatMinor(minor, currency);
}

/**
 * The total delta is signed because its direction matters, while the largest difference for one
 * beneficiary is printed without an added plus. The two counts are set against their totals, as in
 * 3 / 40.
 */
function runCells(run: ShadowRun, currency: string): Cells {
  return {
    候选收益: formatMinor(run.candidateTotalEarningsMinor, currency),
    基准收益: formatMinor(run.baselineTotalEarningsMinor, currency),
    收益差额: formatSignedMinor(run.totalDeltaMinor, currency),
    变更受益人: `${run.changedBeneficiaryCount} / ${run.beneficiaryCount}`,
    变更收益项: `${run.changedEarningKeyCount} / ${run.earningKeyCount}`,
    单人最大差异: formatMinor(run.maximumBeneficiaryDeltaMinor, currency),
  };
}

function RunResult({
  run,
  differences,
  currency,
}: {
  run: ShadowRun;
  differences: ShadowDifference[];
  currency: string;
}) {
  // The verdict, the rate and its limit are read from the run as stored. Nothing is judged again
  // here, so the gate shown agrees with the flag that opens the reconciliation form.
  return (
    <GateResult
      gate="差异闸门"
      passed={run.passed}
      rateBps={run.totalDeltaBps}
      limit={['允许', run.maximumTotalDeltaBps]}
    >
      <PlanData cells={runCells(run, currency)} />
      <Warnings texts={run.warnings} />
      {differences.length > 0 && (
        <Block title="最大差异明细" aside="按受益人 + 收益代码聚合">
          <div className="records">
            {differences.slice(0, SHOWN_DIFFERENCES).map((difference) => (
              <DifferenceRow key={difference.id} difference={difference} currency={currency} />
            ))}
          </div>
        </Block>
      )}
    </GateResult>
  );
}

/**
 * The signed change stands above the two amounts behind it, with the baseline before the arrow and
 * the candidate after it.
 */
function DifferenceRow({ difference, currency }: { difference: ShadowDifference; currency: string }) {
  const { beneficiaryPartyId, earningCode, deltaMinor, baselineAmountMinor, candidateAmountMinor } = difference;
  return (
    <RecordRow title={beneficiaryPartyId} detail={earningCode}>
      <div className="record-amount">
        <strong>{formatSignedMinor(deltaMinor, currency)}</strong>
        <small>{`${formatMinor(baselineAmountMinor, currency)} → ${formatMinor(candidateAmountMinor, currency)}`}</small>
      </div>
    </RecordRow>
  );
}

function ReconciliationRecord({ review }: { review: ReconciliationReview }) {
  // A decision other than ACCEPTED counts as rejected, matching the panel, which opens the
  // authorization form for ACCEPTED alone.
  const rejected = review.decision !== 'ACCEPTED';
  return <ReviewRecord title={`对账复核：${rejected ? '已拒绝' : '已接受'}`} rejected={rejected} review={review} />;
}

/**
 * Stage, traffic share, window and cap all come from the authorization itself, so this record
 * shows what was granted and not what has been used. Usage is shown by the execution panel below
 * it.
 */
function AuthorizationRecord({ rollout, currency }: { rollout: RolloutAuthorization; currency: string }) {
  const { stage, trafficBps, exposureCapMinor, reviewer } = rollout;
  return (
    <Callout
      tone="passed"
      icon={Rocket}
      title={`第 ${stage} 阶段 · ${formatBps(trafficBps)} 已授权`}
      detail={`${formatWindow(rollout)} · 风险敞口 ${formatMinor(exposureCapMinor, currency)} · ${reviewer}`}
    >
      <Chip>CONTROLLED_EXECUTION</Chip>
    </Callout>
  );
}
