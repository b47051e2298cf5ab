/*
 * Gathers the report functions in one object, each taking the exchange first.
 */
import { operatingReport, operatingReportCsv } from './operating-report.ts';
import { riskDashboard, riskEventsCsv } from './risk-dashboard.ts';

export const reportOperations = {
  operatingReport,
  operatingReportCsv,
  riskDashboard,
  riskEventsCsv,
};
