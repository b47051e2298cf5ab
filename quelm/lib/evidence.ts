/**
 * Defines the kinds and states of a product's evidence, the record that represents each kind, and
 * the tone for each state. The `EvidenceType` union is derived from this list.
 */
export const evidenceTypeOrder = ['fees', 'capability', 'handoff'] as const;

export type EvidenceType = (typeof evidenceTypeOrder)[number];
export type EvidenceStatus = 'submitted' | 'verified' | 'rejected' | 'withdrawn';

export interface EvidenceForm {
  evidenceType: EvidenceType;
  title: string;
  statement: string;
  publicUrl: string;
}

export interface ProductEvidence extends EvidenceForm {
  id: string;
  productId: string;
  sourceHost: string;
  status: EvidenceStatus;
  reviewNote?: string;
  reviewedByEmail?: string;
  createdByEmail: string;
}

/** The record that stands for a type: its first verified one, else its first that is not withdrawn. */
export function proofOf(records: ProductEvidence[], type: EvidenceType): ProductEvidence | undefined {
  // A rejected record still stands: rejected before submitted gives the rejected one, while
  // withdrawn before submitted gives the submitted one. With only withdrawn records the result is
  // undefined.
  const standing = records.filter(({ evidenceType, status }) => evidenceType === type && status !== 'withdrawn');
  return standing.find(({ status }) => status === 'verified') ?? standing[0];
}

export const evidenceTones: Record<EvidenceStatus, string> = {
  submitted: 'warn',
  verified: 'good',
  rejected: 'bad',
  withdrawn: 'plain',
};
