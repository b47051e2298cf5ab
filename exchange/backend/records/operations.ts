/*
 * Gathers the operations on orders, trades, execution batches and returns into one object, so that
 * a caller can take the whole set from a single import. It holds no logic or state of its own, and
 * what each operation checks or changes is decided in the module it comes from.
 */
import { executionBatchAudit, executionBatchAuditCsv } from './execution-audit.ts';
import { executionBatchAuditDetail } from './execution-evidence.ts';
import { continuousExecutionReceiptForAccount } from './execution-receipt.ts';
import { listEntrusts, listTrades } from './lists.ts';
import { entrustReceiptForAccount } from './order-receipt.ts';
import { returnAudit } from './return-audit.ts';
import { tradeReturnReceiptForAccount } from './return-receipt.ts';
import { listTradeReturns, returnEligibility, tradeReturn } from './return-views.ts';
import { returnPurchasedTrade } from './returns.ts';
import { tradeReceiptForAccount } from './trade-receipt.ts';
import { tradingRecordsForAccount } from './trading-records.ts';

/**
 * Shorthand properties make each key the function's own name, so renaming a function also renames
 * the operation for whoever reads this object.
 */
export const recordOperations = {
  listEntrusts,
  listTrades,
  tradingRecordsForAccount,

  entrustReceiptForAccount,
  tradeReceiptForAccount,
  continuousExecutionReceiptForAccount,

  executionBatchAudit,
  executionBatchAuditCsv,
  executionBatchAuditDetail,

  returnEligibility,
  returnPurchasedTrade,
  tradeReturn,
  listTradeReturns,
  tradeReturnReceiptForAccount,
  returnAudit,
};
