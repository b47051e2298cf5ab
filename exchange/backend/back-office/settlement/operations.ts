/*
 * Gathers the settlement functions of the sibling modules into one object, without adding logic of
 * its own.
 */
import { audit } from './asset-audit.ts';
import { settlementCenter } from './center.ts';
import { closeBusinessDay } from './close.ts';
import { getReconciliation, listReconciliations, runDailyReconciliation } from './reconciliation.ts';
import { businessDaySettlement, listBusinessDaySettlements } from './settlements.ts';
import { state } from './state.ts';
import {
  listSettlementStatements,
  listSettlementStatementsForAccount,
  settlementPreviewForAccount,
  settlementStatement,
  settlementStatementForAccount,
  verifySettlementStatement,
} from './statements.ts';
import { settlementStatementsCsv } from './statements-csv.ts';

/**
 * The property names are the function names, so renaming a function in its module would also
 * rename the operation for callers, unless the old name is kept as an explicit key here.
 */
export const settlementOperations = {
  audit,
  state,
  getReconciliation,
  listReconciliations,
  runDailyReconciliation,
  businessDaySettlement,
  listBusinessDaySettlements,
  settlementStatement,
  verifySettlementStatement,
  listSettlementStatements,
  listSettlementStatementsForAccount,
  settlementStatementForAccount,
  settlementPreviewForAccount,
  settlementStatementsCsv,
  settlementCenter,
  closeBusinessDay,
};
