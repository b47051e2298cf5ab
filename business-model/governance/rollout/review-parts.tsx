// The reconciliation and the payout are reviewed alike: by an independent person, with a comment and evidence.

import { CircleAlert, CircleCheck } from 'lucide-react';
import type { Evidence } from '../../domain/common-fields.ts';
import type { SignedReview } from '../../domain/rollouts.ts';
import { isBlank, refs } from '../../kit/entries.ts';
import { untranslated } from '../../kit/untranslated.ts';
import { useForm } from '../../kit/use-form.ts';
import { Callout } from '../shared/blocks.tsx';

/**
 * Holds the comment and evidence of one review. The forms get bind and incomplete for their fields
 * and buttons, and the sending function spreads body into its request.
 */
export function useReviewForm() {
  const { values, bind } = useForm({ comment: '', evidence: '' });
  // Rebuilt on each render from the current text, so body follows what is typed. The evidence text
  // becomes a list through refs.
  const body: Evidence & { comment: string } = { comment: values.comment, evidenceRefs: refs(values.evidence) };
  return { bind, body, incomplete: isBlank(values.comment) || isBlank(values.evidence) };
}

/**
 * The caller decides what counts as rejected, since the two kinds of review use different words
 * for approval. Evidence is shown as a count, not as its references.
 */
export function ReviewRecord({ title, rejected, review }: { title: string; rejected: boolean; review: SignedReview }) {
  return (
    <Callout
      tone={rejected ? 'failed' : 'passed'}
      icon={rejected ? CircleAlert : CircleCheck}
      title={title}
      detail={`${review.reviewer} · ${review.comment} · ${review.evidenceRefs.length} 项证据`}
      {...untranslated}
    />
  );
}
