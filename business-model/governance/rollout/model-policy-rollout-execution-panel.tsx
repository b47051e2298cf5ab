/*
 * Lays out the last stage of a rollout, from the limits of its authorization to the record of
 * money posted. One call to useExecution supplies the records, forms and functions, and the
 * control state, window and execution status decide which parts are shown. As an execution moves
 * from RECONCILED to APPROVED to POSTED, the review form gives way to the posting form and then to
 * the posting record. The functions in the hook reload the records after their requests, which is
 * how the panel moves on.
 */
import { Wallet } from 'lucide-react';
import type {
  ControlState,
  ExecutionStatus,
  RolloutAuthorization,
  RolloutEarningDraft,
  RolloutExecution,
  RolloutExecutionReview,
} from '../../domain/rollouts.ts';
import { entryOf } from '../../domain/tables.ts';
import { formatBps, formatDate, formatMinor } from '../../kit/format.ts';
import { Chip, RecordRow } from '../../kit/layout.tsx';
import { ErrorLine, Messages } from '../../kit/messages.tsx';
import { Block, Callout, NumberedPanel } from '../shared/blocks.tsx';
import { PlanData, Warnings } from '../shared/figures.tsx';
import { formatWindow } from './authorization.ts';
import { CalculationForm, ControlForm, PayoutReviewForm, PostingForm } from './execution-forms.tsx';
import { ReviewRecord } from './review-parts.tsx';
import { type Execution, type ExecutionSubject, useExecution } from './use-execution.ts';

/**
 * useExecution sorts the drafts by amount, largest first, so cutting the list to this length keeps
 * the biggest ones.
 */
const SHOWN_DRAFTS = 6;

/**
 * The Record type demands a label for each ExecutionStatus, so adding a status there without one
 * here fails type checking.
 */
const executionStatus: Record<ExecutionStatus, string> = {
  EMPTY: '未命中受益人',
  FAILED: '自动对账失败',
  RECONCILED: '草稿已对账',
  APPROVED: '放款已批准',
  REJECTED: '放款已拒绝',
  POSTED: '钱包已入账',
};

interface InCurrency {
  currency: string;
}

/**
 * The currency is split off because useExecution has no use for it. The remaining props form the
 * subject that the hook loads and acts on.
 */
export function ModelPolicyRolloutExecutionPanel({ currency, ...subject }: ExecutionSubject & InCurrency) {
  const state = useExecution(subject);
  const { controlState, windowOpen, execution, payoutReview } = state;
  // Calculation, review and posting are shown in the ARMED state alone. Review needs the status
  // RECONCILED and posting needs APPROVED, so those two forms never stand side by side.
  const armed = controlState === 'ARMED';
  // The control form stays until the state is STOPPED, because a paused rollout must still be
  // resumable. The execution result, the review record and the posting record don't depend on the
  // control state, so history stays readable after a pause or stop.
  return (
    <NumberedPanel
      number="06"
      aria-label="灰度执行与钱包门禁"
      title="灰度执行与钱包门禁"
      caption="稳定分桶 → 双重重算 → 敞口预占 → 独立复核 → 原子入账"
      aside={<ControlBadge state={controlState} />}
    >
      <Messages of={state.action} />
      <Limits authorization={subject.authorization} exposure={state.exposure} currency={currency} />
      {!windowOpen && <Warnings texts={['当前不在授权时间窗内，只允许查看历史记录和执行紧急终止。']} />}
      {controlState !== 'STOPPED' && <ControlForm {...state} />}
      {armed && windowOpen && <CalculationForm {...state} />}
      {execution && <ExecutionResult execution={execution} drafts={state.drafts} currency={currency} />}
      {armed && execution?.status === 'RECONCILED' && <PayoutReviewForm {...state} />}
      {payoutReview && <PayoutReviewRecord review={payoutReview} />}
      {armed && execution?.status === 'APPROVED' && <PostingForm {...state} />}
      {execution?.status === 'POSTED' && <PostingRecord execution={execution} currency={currency} />}
    </NumberedPanel>
  );
}

/**
 * A state other than ARMED or PAUSED falls through to the badge for a permanent stop.
 */
function ControlBadge({ state }: { state: ControlState }) {
  if (state === 'ARMED') return <Chip tone="live">运行就绪</Chip>;
  return state === 'PAUSED' ? <Chip tone="warning">紧急暂停</Chip> : <Chip tone="danger">永久终止</Chip>;
}

/**
 * Picking exposure from Execution ties this prop to what the hook returns, so a change in
 * exposureOf shows up here as a type error.
 */
interface LimitsProps extends InCurrency, Pick<Execution, 'exposure'> {
  authorization: RolloutAuthorization;
}

function Limits({ authorization, exposure, currency }: LimitsProps) {
  const cells = {
    授权流量: formatBps(authorization.trafficBps),
    敞口上限: formatMinor(authorization.exposureCapMinor, currency),
    '已预占/消耗': `${formatMinor(exposure.reservedMinor, currency)} / ${formatMinor(exposure.consumedMinor, currency)}`,
    授权窗口: formatWindow(authorization),
  };
  // The percentage already has its upper limit from exposureOf, so it can serve directly as the
  // width. The text beside the bar has one decimal: 25 reads 25.0%.
  return (
    <>
      <PlanData cells={cells} />
      <div className="exposure">
        <div className="exposure-track">
          <div style={{ width: `${exposure.percent}%` }} />
        </div>
        <small>{`${exposure.percent.toFixed(1)}%`}</small>
      </div>
    </>
  );
}

interface ResultProps extends InCurrency {
  execution: RolloutExecution;
  drafts: RolloutEarningDraft[];
}

function ExecutionResult({ execution, drafts, currency }: ResultProps) {
  // Any reconciliation status other than MATCHED is worded as a mismatch.
  const recalculation = execution.autoReconciliationStatus === 'MATCHED' ? '双重重算一致' : '重算不一致';
  // The first cell sets selected against eligible beneficiaries, so 12 chosen out of 150 reads 12
  // / 150.
  const cells = {
    入选受益人: `${execution.selectedBeneficiaryCount} / ${execution.eligibleBeneficiaryCount}`,
    候选总收益: formatMinor(execution.candidateTotalEarningsMinor, currency),
    灰度拨出率: formatBps(execution.selectedPayoutBps),
    预占敞口: formatMinor(execution.exposureReservedMinor, currency),
  };
  // A status that entryOf finds no label for leaves the rest of the title standing, and a missing
  // failure reason becomes empty text. The drafts block is left out when there are none.
  return (
    <Block
      title={`最近执行：${entryOf(executionStatus, execution.status) ?? ''}`}
      caption={`${formatDate(execution.createdAt, 'monthDay')} · ${recalculation}`}
      aside={<strong>{formatMinor(execution.selectedTotalEarningsMinor, currency)}</strong>}
      className="latest-execution"
    >
      <PlanData cells={cells} />
      <ErrorLine text={execution.failureReason ?? ''} />
      {drafts.length > 0 && (
        <div className="records">
          {drafts.slice(0, SHOWN_DRAFTS).map((draft) => (
            <RecordRow key={draft.id} title={draft.beneficiaryPartyId} detail={draft.earningCode}>
              <strong>{formatMinor(draft.amountMinor, currency)}</strong>
            </RecordRow>
          ))}
        </div>
      )}
    </Block>
  );
}

function PayoutReviewRecord({ review }: { review: RolloutExecutionReview }) {
  // Tested against approval and not rejection, so an unexpected decision is shown as rejected.
  const rejected = review.decision !== 'APPROVED';
  return <ReviewRecord title={`放款复核：${rejected ? '已拒绝' : '已批准'}`} rejected={rejected} review={review} />;
}

function PostingRecord({ execution, currency }: Omit<ResultProps, 'drafts'>) {
  // The defaults keep the word undefined out of the sentence when the execution lacks a run id or
  // a poster.
  const { formalSettlementRunId = '', selectedTotalEarningsMinor, postedBy = '' } = execution;
  const detail = `正式结算 ${formalSettlementRunId} · ${formatMinor(selectedTotalEarningsMinor, currency)} · 发布人 ${postedBy}`;
  return <Callout tone="passed" icon={Wallet} title="灰度钱包已入账" detail={detail} />;
}
