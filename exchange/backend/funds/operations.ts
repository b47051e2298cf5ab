/*
 * Gathers the fund, holding, alert and watchlist functions into one object, so that the service
 * can offer them together.
 */
import { fundFlowReceipt, fundFlowsCsv, listFundFlows, listFundTransactions } from './fund-flows.ts';
import { funds, positions } from './holdings.ts';
import { portfolioForAccount } from './portfolio.ts';
import { positionDetailForAccount } from './position-detail.ts';
import {
  cancelPriceAlert,
  evaluatePriceAlerts,
  listPriceAlerts,
  priceAlertForAccount,
  setPriceAlert,
} from './price-alerts.ts';
import { fundTransfer, fundTransfersCsv, listFundTransfers, transferFunds } from './transfers.ts';
import { setWatchlist, watchlistForAccount } from './watchlist.ts';

/**
 * The shorthand keys are the operation names, so renaming a function here also renames the
 * operation for its callers, such as `service.funds` in the tests.
 */
export const fundOperations = {
  funds,
  positions,
  transferFunds,
  fundTransfer,
  listFundTransfers,
  fundTransfersCsv,
  listFundFlows,
  listFundTransactions,
  fundFlowReceipt,
  fundFlowsCsv,
  watchlistForAccount,
  setWatchlist,
  priceAlertForAccount,
  listPriceAlerts,
  setPriceAlert,
  cancelPriceAlert,
  evaluatePriceAlerts,
  portfolioForAccount,
  positionDetailForAccount,
};
