/*
 * Sets the refused commands of a period beside the current exposure of accounts and instruments,
 * and exports the refusals as CSV. The dashboard loads the events first, because the exposure
 * ratings take them as input, then sums everything up and draws its warnings from the summary and
 * the top rows. Its audit joins the asset audit with a check on frozen cash; warnings are reported
 * but do not make it fail. The CSV takes a shorter path and reads the events alone.
 */
import { countBy } from '../../../shared/lists.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { type CsvColumn, csvTable } from '../../domain/csv.ts';
import { nowIso } from '../../domain/dates.ts';
import { sumOf } from '../../domain/money.ts';
import { audit } from '../settlement/asset-audit.ts';
import { type PeriodInput, type PeriodRefusals, readPeriod } from './period.ts';
import {
  countAffected,
  eventsByCode,
  eventsByDay,
  eventsByOperation,
  levelCounts,
  type RatedRiskEvent,
  riskEventsOf,
} from './risk-event-rows.ts';
import {
  ACCOUNT_CONCENTRATION,
  type AccountRisk,
  accountRisks,
  PRODUCT_CONCENTRATION,
  type ProductRisk,
  productRisks,
} from './risk-exposure.ts';

type RiskSummary = ReturnType<typeof summarize>;

/**
 * A concentration warning names one target and its share, while the others only say how many
 * accounts or products are concerned.
 */
type RiskWarning =
  | { code: 'ACCOUNT_ASSET_CONCENTRATION' | 'PRODUCT_MARKET_CONCENTRATION'; target: string; valueBps: number }
  | { code: 'RESTRICTED_ACCOUNTS' | 'HALTED_PRODUCTS'; count: number };

const REFUSALS: PeriodRefusals = {
  reversed: ['INVALID_RISK_RANGE', '风控统计开始日期不能晚于结束日期'],
  tooLong: ['RISK_RANGE_TOO_LARGE', '风控统计单次最多查询 366 天'],
};

/**
 * The largest concentrations are read from the first rows, so both lists have to arrive with the
 * highest concentration first; an empty list gives 0. A suspended account is counted as restricted
 * as well, so those two figures overlap and must not be added.
 */
function summarize(accounts: AccountRisk[], products: ProductRisk[], events: RatedRiskEvent[]) {
  const levels = levelCounts(events);
  return {
    accountCount: accounts.length,
    restrictedAccountCount: countBy(accounts, (account) => account.trading_status !== 'ACTIVE'),
    suspendedAccountCount: countBy(accounts, (account) => account.trading_status === 'SUSPENDED'),
    productCount: products.length,
    haltedProductCount: countBy(products, (product) => !product.enabled),
    eventCount: events.length,
    highEventCount: levels.high_count,
    mediumEventCount: levels.medium_count,
    lowEventCount: levels.low_count,
    affectedAccountCount: countAffected(events, 'fund_account'),
    affectedProductCount: countAffected(events, 'stock_code'),
    totalAsset: sumOf(accounts, (account) => account.total_asset),
    totalCash: sumOf(accounts, (account) => account.total_cash),
    totalMarketValue: sumOf(products, (product) => product.market_value),
    largestAccountConcentrationBps: accounts[0]?.asset_concentration_bps ?? 0,
    largestProductConcentrationBps: products[0]?.market_concentration_bps ?? 0,
    cashFrozen: sumOf(accounts, (account) => account.cash_frozen),
    requiredCashReserve: sumOf(accounts, (account) => account.required_cash_reserve),
    frozenPositionAmount: sumOf(accounts, (account) => account.frozen_position_amount),
    requiredPositionReserve: sumOf(accounts, (account) => account.required_position_reserve),
  };
}

/**
 * Looks at the first row of each list only, so each kind of concentration gives at most one
 * warning, for the largest holder or product, even if others also reach the threshold. A share
 * equal to the threshold already warns. Empty lists leave both rows undefined, and the checks skip
 * them.
 */
function warningsOf(summary: RiskSummary, [account]: AccountRisk[], [product]: ProductRisk[]): RiskWarning[] {
  const { restrictedAccountCount, haltedProductCount } = summary;
  const warnings: RiskWarning[] = [];
  if (account && account.asset_concentration_bps >= ACCOUNT_CONCENTRATION.high) {
    const { fund_account: target, asset_concentration_bps: valueBps } = account;
    warnings.push({ code: 'ACCOUNT_ASSET_CONCENTRATION', target, valueBps });
  }
  if (product && product.market_concentration_bps >= PRODUCT_CONCENTRATION.high) {
    const { stock_code: target, market_concentration_bps: valueBps } = product;
    warnings.push({ code: 'PRODUCT_MARKET_CONCENTRATION', target, valueBps });
  }
  if (restrictedAccountCount > 0) warnings.push({ code: 'RESTRICTED_ACCOUNTS', count: restrictedAccountCount });
  if (haltedProductCount > 0) warnings.push({ code: 'HALTED_PRODUCTS', count: haltedProductCount });
  return warnings;
}

/** The refused commands of a run of dates, beside today's exposure of every account and instrument. */
export function riskDashboard(exchange: ExchangeContext, input: PeriodInput = {}) {
  const period = readPeriod(exchange, input, REFUSALS);
  // The period limits these events only; the account and product rows take them in for their
  // ratings.
  const events = riskEventsOf(exchange, period);
  const accounts = accountRisks(exchange, events);
  const products = productRisks(exchange, events);
  const summary = summarize(accounts, products, events);
  const assetAudit = audit(exchange);
  // Frozen cash has to match the need of the orders exactly, and a difference of one minor unit
  // either way fails the audit. The reserve of positions is held to a looser rule and does not
  // affect ok.
  const cashReserveMatched = summary.cashFrozen === summary.requiredCashReserve;
  // Read once, so that checkedAt and generatedAt agree.
  const now = nowIso();
  return {
    range: period.range,
    summary,
    days: eventsByDay(period, events),
    codes: eventsByCode(events),
    operations: eventsByOperation(events),
    accounts,
    products,
    events,
    audit: {
      ok: assetAudit.ok && cashReserveMatched,
      issues: assetAudit.issues,
      warnings: warningsOf(summary, accounts, products),
      cashReserveMatched,
      // Pickups freeze goods too, so more may be frozen than the orders need.
      positionReserveCovered: summary.frozenPositionAmount >= summary.requiredPositionReserve,
      checkedAt: now,
    },
    generatedAt: now,
  };
}

/**
 * Reads the events without building the dashboard, so an export costs no exposure ratings or asset
 * audit. It accepts and refuses the same ranges.
 */
export function riskEventsCsv(exchange: ExchangeContext, input: PeriodInput = {}): string {
  const period = readPeriod(exchange, input, REFUSALS);
  // The columns are built on each call because the business date depends on this period's dateOf;
  // the time beside it stays as stored, in UTC. Near midnight the two can show different dates.
  const columns: CsvColumn<RatedRiskEvent>[] = [
    ['业务日期', (event) => period.dateOf(event.created_at)],
    ['时间', (event) => event.created_at],
    ['风险等级', (event) => event.level],
    ['业务操作', (event) => event.operation],
    ['资金账户', (event) => event.fund_account],
    ['拍品', (event) => event.stock_code],
    ['关联编号', (event) => event.reference_no],
    ['拒绝码', (event) => event.error_code],
    ['拒绝原因', (event) => event.error_message],
  ];
  return csvTable(columns, riskEventsOf(exchange, period));
}
