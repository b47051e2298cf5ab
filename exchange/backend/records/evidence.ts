import { queryAll } from '../db/query.ts';
import type { AssetLedgerEntryRow } from '../db/schema/ledger.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { listFundFlows } from '../funds/fund-flows.ts';
import { ledgerEvidence } from '../ledger/audit.ts';

export type RecheckedEntry = ReturnType<typeof recheckedEntry>;

/** A receipt looks for its fund flows among this many of the account's newest. */
const FLOWS_SEARCHED = 1000;

export const recheckedEntry = (exchange: ExchangeContext, entry: AssetLedgerEntryRow) => ({
  ...ledgerEvidence(exchange, entry),
  stock_code: entry.stock_code,
});

/** What one business event wrote to one account, in chain order. */
export function entriesOfEvent({ db }: ExchangeContext, fundAccount: string, eventType: string, referenceNo: string) {
  return queryAll<AssetLedgerEntryRow>(
    db,
    'SELECT * FROM asset_ledger_entries WHERE event_type = ? AND reference_no = ? AND fund_account = ? ORDER BY id',
    eventType,
    referenceNo,
    fundAccount,
  );
}

export const fundFlowsOf = (exchange: ExchangeContext, fundAccount: string, referenceNo: string) =>
  listFundFlows(exchange, { fundAccount, limit: FLOWS_SEARCHED }).filter((flow) => flow.reference_no === referenceNo);
