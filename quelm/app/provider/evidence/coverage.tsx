/*
 * Shows how far a product's required evidence has come, with one card for each evidence type. The
 * room's records are searched by type, and the proof found, or its absence, decides the card's
 * mark, text and badge.
 */
import { Note } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import {
  type EvidenceType,
  evidenceTones,
  evidenceTypeOrder,
  type ProductEvidence,
  proofOf,
} from '../../../lib/evidence.ts';
import { labelOf } from '../../../lib/labels.ts';
import { evidenceStatusLabels, evidenceTypeDetails, evidenceTypeLabels } from './labels.ts';
import type { EvidenceRoom } from './use-evidence-room.ts';

/**
 * Missing proof is handled first and shows what the type requires. Verified proof names its
 * reviewer, or the platform when no email is recorded. Any other status uses its label for both
 * the line and the badge.
 */
function standingOf(type: EvidenceType, proof: ProductEvidence | undefined) {
  if (!proof) return { mark: '+', title: '等待公开证据', line: evidenceTypeDetails[type], badge: 'REQUIRED' };
  const { title, status, reviewedByEmail } = proof;
  if (status === 'verified') {
    return { mark: '✓', title, line: `已由 ${reviewedByEmail || 'PAMU平台'} 核验`, badge: 'VERIFIED' };
  }
  const label = labelOf(evidenceStatusLabels, status, '');
  return { mark: '•', title, line: label, badge: label };
}

/**
 * Without proof the card takes the class missing and the chip gets no tone.
 */
function CoverageCard({ type, proof }: { type: EvidenceType; proof: ProductEvidence | undefined }) {
  const { mark, title, line, badge } = standingOf(type, proof);
  return (
    <article className={classes(proof?.status ?? 'missing', 'well note')}>
      <i className="mark">{mark}</i>
      <div>
        <small>{evidenceTypeLabels[type]}</small>
        <strong>{title}</strong>
        <small>{line}</small>
      </div>
      <span className={classes('chip', proof && evidenceTones[proof.status])}>{badge}</span>
    </article>
  );
}

/**
 * Iterates over the required types and not over the records, so a type without proof still gets a
 * card and the gap is visible.
 */
export function Coverage({ room: { product, records } }: { room: EvidenceRoom }) {
  return (
    <aside className="evidence-coverage card">
      <header className="spread">
        <span className="eyebrow">02 · REQUIRED PROOF</span>
        <strong>{product?.productCode ?? '选择产品'}</strong>
      </header>
      {evidenceTypeOrder.map((type) => (
        <CoverageCard key={type} type={type} proof={proofOf(records, type)} />
      ))}
      <Note mark="i" title="发布门槛">
        三类证据必须分别核验。证据通过不等于产品自动发布，产品事实仍需独立审核。
      </Note>
    </aside>
  );
}
