import { api } from '../../api/api.ts';
import type { ReconciliationCheck, ReconciliationRun, SettlementRun, WalletBalance } from '../../domain/ledgers.ts';
import type { Project } from '../../domain/project.ts';
import { formatMoney } from '../../kit/format.ts';
import { newestFirst, sumOf } from '../../kit/lists.ts';

export interface FinanceBooks {
  runs: SettlementRun[];
  wallets: WalletBalance[];
  /** The latest one. */
  reconciliation?: ReconciliationRun;
  /** The project's primary currency. */
  currency: string;
}

export const emptyBooks: FinanceBooks = { runs: [], wallets: [], currency: 'USD' };

export async function loadBooks({ tenantId, id }: Project, mayReconcile: boolean): Promise<FinanceBooks> {
  const [runs, wallets, overview, reconciliations] = await Promise.all([
    api.settlementRuns(tenantId, id),
    api.walletBalances(tenantId, id),
    api.operationsOverview(tenantId, id),
    mayReconcile ? api.financeReconciliationRuns(tenantId, id) : [],
  ]);
  return {
    runs: newestFirst(runs),
    wallets,
    reconciliation: newestFirst(reconciliations)[0],
    // This page can do without the summaries: it only takes its currency from them.
    currency: overview?.currencySummaries?.[0]?.currency ?? emptyBooks.currency,
  };
}

export const hasFailed = (check: ReconciliationCheck) => check.status === 'FAILED';

/** Balances of different currencies cannot be added, so each currency gets a total of its own. */
export function walletTotal({ wallets, currency }: FinanceBooks): string {
  const currencyOf = (wallet: WalletBalance) => wallet.currency || currency;
  const heldIn = (code: string) =>
    sumOf(wallets, (wallet) => (currencyOf(wallet) === code ? wallet.availableMinor : 0));
  const codes = wallets.length > 0 ? [...new Set(wallets.map(currencyOf))] : [currency];
  return codes.map((code) => formatMoney(heldIn(code), code)).join(' / ');
}
