/*
 * Answers administrator requests for operating figures, risk, reconciliation and settlement.
 * Nearly all of it is reading; the one change is the daily reconciliation, audited under the
 * body's `businessDate`, or as `current-day` when none is given. CSV downloads are audited even
 * though they need only `READ`.
 */
import {
  type AdminCall,
  type AdminRoutes,
  attachment,
  audited,
  csvExport,
  firstInBody,
  inPath,
  read,
} from './route-kinds.ts';

const PERIOD = ['startDate', 'endDate'] as const;

/**
 * Built on `attachment` directly, because `csvExport` would name the file after a fixed subject
 * and today's date and audit that subject. Here both the file name and the audit target come from
 * the settlement number.
 */
function statementsFile({ service, param, reply }: AdminCall) {
  const settlementNo = param('settlementNo');
  // The CSV is an argument, so it is produced before `attachment` touches the reply; if the
  // service throws, no file headers have been set. Number `S1` gives `S1-statements.csv`, and a
  // quote, backslash or line break in it becomes `_`.
  return attachment(reply, `${settlementNo}-statements.csv`, 'text/csv', service.settlementStatementsCsv(settlementNo));
}

/** Reports, risk, reconciliation and settlement. */
export const reportRoutes = {
  'GET /api/admin/operating-report': read(({ service, query }) => service.operatingReport(query(...PERIOD))),
  'GET /api/admin/operating-report.csv': csvExport(
    'OPERATING_REPORT_EXPORT',
    'operating-report',
    ({ service, query }) => service.operatingReportCsv(query(...PERIOD)),
  ),

  'GET /api/admin/risk-dashboard': read(({ service, query }) => service.riskDashboard(query(...PERIOD))),
  'GET /api/admin/risk-events': read(({ service, paged }) => service.listRiskEvents(paged())),
  'GET /api/admin/risk-events.csv': csvExport('RISK_EVENTS_EXPORT', 'risk-events', ({ service, query }) =>
    service.riskEventsCsv(query(...PERIOD)),
  ),

  'GET /api/admin/reconciliations': read(({ service, paged }) => service.listReconciliations(paged())),
  'POST /api/admin/reconcile': audited(
    'RECONCILE',
    'DAILY_RECONCILIATION',
    firstInBody(['businessDate'], 'current-day'),
    ({ service, fields }) => service.runDailyReconciliation(fields('businessDate')),
  ),

  'GET /api/admin/settlements': read(({ service, paged }) => service.listBusinessDaySettlements(paged())),
  'GET /api/admin/settlement-center': read(({ service, query }) => service.settlementCenter(query('settlementNo'))),
  'GET /api/admin/settlements/:settlementNo/statements': read(({ service, param, query }) =>
    service.listSettlementStatements({ settlementNo: param('settlementNo'), ...query('fundAccount') }),
  ),
  'GET /api/admin/settlements/:settlementNo/statements.csv': audited(
    'READ',
    'SETTLEMENT_STATEMENTS_EXPORT',
    inPath('settlementNo'),
    statementsFile,
  ),
  'GET /api/admin/statements/:statementNo/verify': read(({ service, param }) =>
    service.verifySettlementStatement(param('statementNo')),
  ),
} satisfies AdminRoutes;
