import { evidence, period } from '../frame/readers.ts';
import { listing, read, type Topic, write } from '../frame/routes.ts';
import { reconciliationRuns } from '../ledgers/tables.ts';
import { operationsOverview } from './overview.ts';
import { reconcile } from './reconciliation.ts';

/** What looks across the books of all the other topics. */
export const finance: Topic = {
  routes: [
    read('/operations/overview', ({ records }) => operationsOverview(records)),
    listing('/finance/reconciliation-runs', reconciliationRuns),
    write('/finance/reconciliation-runs', 'finance.reconciliation.run', { ...period, ...evidence }, reconcile),
  ],
};
