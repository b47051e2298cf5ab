/*
 * Handles a settlement run in two stages: recording stores the run and its earning lines, posting
 * pays those lines into wallets. The run's status links the stages and lets the money move once.
 */
import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import { ensure } from '../../refusal.ts';
import { amountOf } from '../frame/figures.ts';
import type { ProjectRecords } from '../frame/store.ts';
import type { Earning } from './earnings.ts';
import { earnings, type Run, settlementRuns } from './tables.ts';
import { postToWallet } from './wallets.ts';

type RunFields = PeriodBounds & Pick<Run, 'planVersionId' | 'currency' | 'poolBudgetMinor' | 'periodCapLossMinor'>;

/** Books a run that waits for review, with its earnings. No wallet moves yet. */
export function recordRun(records: ProjectRecords, fields: RunFields, lines: Earning[]): Run {
  // The total is fixed from the lines as they are passed in, so they must already be merged and
  // capped if the plan calls for it.
  const totalEarningsMinor = amountOf(lines);
  const { modelType } = records.project;
  // The run is stored before its lines because they carry its id.
  const run = records.add(settlementRuns, { ...fields, modelType, totalEarningsMinor, status: 'calculated' });
  for (const line of lines)
    records.add(earnings, { ...line, planVersionId: run.planVersionId, settlementRunId: run.id });
  return run;
}

/**
 * Approves a run and credits each beneficiary from the stored earnings, in the run's currency.
 */
export function postRun(records: ProjectRecords, id: string): Run {
  const run = records.find(settlementRuns, id);
  // Approval changes this status, so a second call is refused and cannot pay the earnings again.
  ensure(run.status === 'calculated', '只有待复核的结算批次可以入账');
  for (const { beneficiaryPartyId, amountMinor } of records.where(earnings, { settlementRunId: id })) {
    postToWallet(records, { partyId: beneficiaryPartyId, currency: run.currency, amountMinor, sourceId: id });
  }
  run.status = 'approved';
  return run;
}
