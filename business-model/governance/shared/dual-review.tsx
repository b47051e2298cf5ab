/*
 * Shows the finance and the compliance review of one plan version side by side. `DualReview` looks
 * up the approval of each stage: a recorded one is displayed as a closed result, otherwise the
 * stage offers a comment and two buttons. The comments live in the form of `useReviewComments`,
 * which the caller creates and passes in, and a decision leaves through `onReview` for the caller
 * to send.
 */
import { ShieldCheck } from 'lucide-react';
import type { Review, ReviewDecision, ReviewStage } from '../../domain/common-fields.ts';
import type { PlanApproval, PlanState } from '../../domain/plan-versions.ts';
import { Button } from '../../kit/controls.tsx';
import { isBlank } from '../../kit/entries.ts';
import { formatDate } from '../../kit/format.ts';
import { Chip } from '../../kit/layout.tsx';
import { untranslated } from '../../kit/untranslated.ts';
import { useForm } from '../../kit/use-form.ts';
import { AuthenticatedActor } from './actor.tsx';
import { Block, NumberedPanel, Remark } from './blocks.tsx';
import type { ApprovalLabels } from './pipeline.tsx';

/**
 * Sets which stages appear and in which order. A new `ReviewStage` would compile without an entry
 * here and simply not be shown, whereas `stageLabels` has to name every stage.
 */
const STAGES: ReviewStage[] = ['FINANCE', 'COMPLIANCE'];

export const stageLabels: Record<ReviewStage, string> = { FINANCE: '财务审批', COMPLIANCE: '合规审批' };

/** The comment of each stage. The screen holds them, since it decides when they are emptied. */
export function useReviewComments() {
  // One text per stage, so that typing in one block leaves the other's comment alone.
  return useForm<Record<ReviewStage, string>>({ FINANCE: '', COMPLIANCE: '' });
}

interface DualReviewProps {
  plan: PlanState;
  /** The version's own; the first of a stage counts. */
  approvals: readonly PlanApproval[];
  approvalLabels: ApprovalLabels;
  comments: ReturnType<typeof useReviewComments>;
  busy: boolean;
  remark: string;
  onReview: (review: Review) => void;
}

/**
 * Neither stage waits for the other: while the plan is pending, both can be decided in either
 * order. Once it is no longer pending, a stage without an approval still shows its form, but
 * disabled.
 */
export function DualReview({ plan, approvals, approvalLabels, comments, busy, remark, onReview }: DualReviewProps) {
  return (
    <NumberedPanel number="04" title="职责分离双审" aside={approvalLabels[plan.approvalStatus]}>
      {STAGES.map((stage) => (
        <ApprovalStage
          key={stage}
          label={stageLabels[stage]}
          approval={approvals.find((approval) => approval.stage === stage)}
          comment={comments.values[stage]}
          disabled={busy || plan.approvalStatus !== 'pending'}
          onComment={comments.bind(stage).onChange}
          onDecision={(decision) => onReview({ stage, decision, comment: comments.values[stage] })}
        />
      ))}
      <Remark icon={ShieldCheck}>{remark}</Remark>
    </NumberedPanel>
  );
}

interface ApprovalStageProps {
  label: string;
  approval?: PlanApproval;
  comment: string;
  disabled: boolean;
  onComment: (comment: string) => void;
  /**
   * Passes the decision alone; `DualReview` adds the stage and the comment held for it.
   */
  onDecision: (decision: ReviewDecision) => void;
}

function ApprovalStage({ label, approval, comment, disabled, onComment, onDecision }: ApprovalStageProps) {
  // Comes before `disabled` is looked at, so a recorded decision is shown whatever the plan's
  // status, and also while an action runs.
  if (approval) return <DecidedStage label={label} approval={approval} />;
  // Kept apart from `disabled`, which alone governs the textarea: if a blank comment locked that
  // too, nobody could type the first character.
  const undecidable = disabled || isBlank(comment);
  return (
    <Block title={label} className="approval-stage">
      <AuthenticatedActor />
      <textarea
        rows={2}
        aria-label={`${label}审批意见`}
        placeholder="审批意见；拒绝时必填"
        value={comment}
        disabled={disabled}
        onChange={(event) => onComment(event.target.value)}
      />
      <div className="actions">
        <Button tone="danger" disabled={undecidable} onClick={() => onDecision('REJECTED')}>
          拒绝
        </Button>
        <Button tone="primary" disabled={undecidable} onClick={() => onDecision('APPROVED')}>
          批准
        </Button>
      </div>
    </Block>
  );
}

function DecidedStage({ label, approval }: { label: string; approval: PlanApproval }) {
  // Whatever is not APPROVED is drawn as rejected, so a third kind of decision would need a branch
  // of its own.
  const approved = approval.decision === 'APPROVED';
  return (
    <Block
      title={label}
      className={approved ? 'approval-stage approved' : 'approval-stage rejected'}
      aside={approved ? <Chip tone="live">已批准</Chip> : <Chip tone="danger">已拒绝</Chip>}
    >
      <small {...untranslated}>{`${approval.reviewer} · ${formatDate(approval.createdAt)}`}</small>
      <span {...untranslated}>{approval.comment || '无附加意见'}</span>
    </Block>
  );
}
