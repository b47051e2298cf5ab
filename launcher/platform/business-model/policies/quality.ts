/*
 * Records quality reviews as a chain of revisions per party and period, where a new snapshot has
 * to name the one it replaces. The reviewer supplies five factors, and the final factor and
 * retention figures are computed when the snapshot is added. Settlement reads the final factor
 * back through the same lookup that the chain check uses, so both agree on which revision counts.
 */
import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import { ensure } from '../../refusal.ts';
import { checkPeriod, ratioBps, share } from '../frame/figures.ts';
import { evidence, optional, period, type Read, text, whole } from '../frame/readers.ts';
import { listing, OPERATE, type ProjectCall, write } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { parties } from '../network/tables.ts';
import { retentionOf } from './customers.ts';
import { qualitySnapshots } from './tables.ts';

const newSnapshot = {
  partyId: text,
  ...period,
  retailFactorBps: whole,
  retentionFactorBps: whole,
  complianceFactorBps: whole,
  refundFactorBps: whole,
  serviceFactorBps: whole,
  reviewer: text,
  ...evidence,
  supersedesSnapshotId: optional(text),
};

/**
 * Takes the last match, so it depends on the store returning records in the order they were added.
 */
export function latestSnapshot(records: ProjectRecords, partyId: string, { periodStart, periodEnd }: PeriodBounds) {
  return records.where(qualitySnapshots, { partyId, periodStart, periodEnd }).at(-1);
}

function createSnapshot({ records }: ProjectCall, body: Read<typeof newSnapshot>) {
  records.find(parties, body.partyId);
  checkPeriod(body);
  const previous = latestSnapshot(records, body.partyId, body);
  // With no earlier snapshot the left side is undefined, so naming any id is refused. After that
  // only the newest id passes, which stops two reviews from replacing the same snapshot.
  ensure(previous?.id === body.supersedesSnapshotId, '重新复核必须基于该主体本周期的最新快照');
  const { retailFactorBps, retentionFactorBps, complianceFactorBps, refundFactorBps, serviceFactorBps } = body;
  // The factors are multiplied together in basis points: 10000, 9000, 8000, 10000 and 10000 fold
  // to 7200. A single zero makes the final factor zero.
  const factors = [retailFactorBps, retentionFactorBps, complianceFactorBps, refundFactorBps, serviceFactorBps];
  const { eligible, retained } = retentionOf(records, body, body.partyId);
  return records.add(qualitySnapshots, {
    ...body,
    revision: (previous?.revision ?? 0) + 1,
    finalFactorBps: factors.reduce(share),
    retainedCustomers: retained,
    retentionEligibleCustomers: eligible,
    observedRetentionRateBps: ratioBps(retained, eligible),
  });
}

export const qualityRoutes = [
  listing('/model-quality-snapshots', qualitySnapshots, 'partyId', 'periodStart', 'periodEnd'),
  write('/model-quality-snapshots', OPERATE, newSnapshot, createSnapshot),
];
