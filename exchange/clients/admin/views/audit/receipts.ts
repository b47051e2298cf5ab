/*
 * Derives the types of the audit answer from its route and gives the table and the dialog the same
 * wording for outcomes and routes.
 */
import { labelOf } from '../../../shared/labels.ts';
import type { Status, Tone } from '../../../shared/pieces.ts';
import type { Answer } from '../../frame/api.ts';
import { AUDIT_OUTCOME_NAMES } from '../../frame/labels.ts';

export type AuditCenter = Answer<'GET /api/admin/audit-center'>;
export type Receipt = AuditCenter['events'][number];

const OUTCOME_TONES: Partial<Record<string, Tone>> = { SUCCESS: 'success', REJECTED: 'rejected', DENIED: 'denied' };

export function outcomeOf({ outcome }: Receipt): Status {
  // An outcome without a listed tone still gets its label.
  return [labelOf(AUDIT_OUTCOME_NAMES, outcome), OUTCOME_TONES[outcome] ?? ''];
}

export const routeOf = (receipt: Receipt): string => `${receipt.request_method} ${receipt.request_path}`;
