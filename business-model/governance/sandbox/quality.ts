/*
 * Converts between quality snapshots and the form that edits them, multiplies the factors and
 * picks the snapshots that count. The list of factor fields drives the initial values, the
 * conversions and the product alike, so a factor has to be listed there to take part. The form
 * holds percent texts and the snapshots basis points.
 */
import type { PeriodBounds } from '../../domain/common-fields.ts';
import type { QualityFactors, QualitySnapshot } from '../../domain/policies.ts';
import { compareTimes, isValidRange, periodBounds } from '../../kit/dates.ts';
import { toBps } from '../../kit/entries.ts';

/**
 * Basis points for a factor of exactly 1, which leaves a product unchanged.
 */
const NEUTRAL_BPS = 10_000;
const MAXIMUM_BPS = 20_000;

type Factor = keyof QualityFactors;

/** In the order in which they are multiplied, which matters: each product is rounded down. */
export const factorFields: { key: Factor; label: string }[] = [
  { key: 'retailFactorBps', label: '零售质量' },
  { key: 'retentionFactorBps', label: '留存质量' },
  { key: 'complianceFactorBps', label: '合规质量' },
  { key: 'refundFactorBps', label: '退货质量' },
  { key: 'serviceFactorBps', label: '服务质量' },
];

/**
 * The cast is needed because Object.fromEntries loses the exact keys. It also means that the
 * compiler won't notice a factor missing from the list above.
 */
function eachFactor<Value>(read: (key: Factor) => Value): Record<Factor, Value> {
  return Object.fromEntries(factorFields.map(({ key }) => [key, read(key)])) as Record<Factor, Value>;
}

/** The factors are held as the percent texts of their entries. */
interface QualityForm extends Record<Factor, string> {
  partyId: string;
  reviewer: string;
  evidenceRefs: string;
  /** Only while a re-review is being prepared. */
  supersedesSnapshotId: string | undefined;
}

export const initialForm: QualityForm = {
  partyId: '',
  reviewer: '',
  evidenceRefs: '',
  supersedesSnapshotId: undefined,
  ...eachFactor(() => '100'),
};

/**
 * Reviewer and evidence stay blank, so a new revision needs its own. A stored 9500 is entered as
 * "95".
 */
export function reReviewForm(snapshot: QualitySnapshot): QualityForm {
  const factors = eachFactor((key) => String(snapshot[key] / 100));
  return { ...initialForm, ...factors, partyId: snapshot.partyId, supersedesSnapshotId: snapshot.id };
}

function percentageToBps(text: string): number {
  // Text that is no number gives NaN, which becomes 0 before the limits apply; "250" is cut to
  // 20000.
  return Math.min(MAXIMUM_BPS, Math.max(0, toBps(text) || 0));
}

export function factorsOf(form: QualityForm): QualityFactors {
  return eachFactor((key) => percentageToBps(form[key]));
}

export function finalFactorBps(factors: QualityFactors): number {
  // Starts from the neutral factor. 9500 and then 9000 give 8550; a following 9999 gives 8549.145,
  // which is cut to 8549.
  return factorFields.reduce((product, { key }) => Math.floor((product * factors[key]) / NEUTRAL_BPS), NEUTRAL_BPS);
}

export function exactPeriod(start: string, end: string): PeriodBounds | undefined {
  // The range is checked first, so callers get undefined and not bounds built from a blank or
  // reversed range.
  return isValidRange({ start, end }) ? periodBounds({ start, end }) : undefined;
}

/** The highest revision of each party. */
export function latestSnapshots(snapshots: readonly QualitySnapshot[]): QualitySnapshot[] {
  // Ascending order matters: a Map keeps the last value set for a key, so revision 2 replaces
  // revision 1. Equal revisions are settled by creation time.
  const ordered = [...snapshots].sort((a, b) => a.revision - b.revision || compareTimes(a.createdAt, b.createdAt));
  return [...new Map(ordered.map((snapshot) => [snapshot.partyId, snapshot])).values()];
}

export function withoutSnapshot<Party extends { id: string }>(parties: Party[], snapshots: QualitySnapshot[]): Party[] {
  return parties.filter(({ id }) => !snapshots.some(({ partyId }) => partyId === id));
}
