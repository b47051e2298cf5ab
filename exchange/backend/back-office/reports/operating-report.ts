/*
 * Builds the operating report for a run of dates, either whole or as a CSV of its daily rows. The
 * dates are settled first, then the trades, returns and transfers are loaded once, and the day,
 * product and account rows are all cut from that one load. The summary is added up from the day
 * rows, so it depends on them being complete, and is then tested against a few identities whose
 * failures are reported as audit issues, not thrown.
 */
import type { ExchangeContext } from '../../domain/context.ts';
import { type CsvColumn, csvTable } from '../../domain/csv.ts';
import { nowIso } from '../../domain/dates.ts';
import { money, sumOf } from '../../domain/money.ts';
import { averagePrice } from '../../trading/pricing.ts';
import { basisPoints } from './aggregation.ts';
import { accountRows, businessOf, dayRows, type OperatingDay, productRows } from './operating-rows.ts';
import { type PeriodInput, type PeriodRefusals, readPeriod } from './period.ts';

type OperatingSummary = ReturnType<typeof summarize>;

/**
 * The second message spells out the limit of 366 days that readPeriod enforces, so the two have to
 * change together.
 */
const REFUSALS: PeriodRefusals = {
  reversed: ['INVALID_REPORT_RANGE', '报表开始日期不能晚于结束日期'],
  tooLong: ['REPORT_RANGE_TOO_LARGE', '经营报表单次最多查询 366 天'],
};

/**
 * Each entry pairs an issue code with an identity that the period's totals must meet exactly. With
 * a buyer fee of 126 and a seller fee of 126, for example, the trade fee has to be 252.
 */
const SELF_CHECKS: [code: string, holds: (sums: OperatingSummary) => boolean][] = [
  ['TRADE_FEE_SUM_MISMATCH', (sums) => sums.tradeFee === sums.buyerFee + sums.sellerFee],
  ['PLATFORM_FEE_SUM_MISMATCH', (sums) => sums.platformFee === sums.tradeFee + sums.returnServiceFee],
  ['RETURN_NET_REFUND_MISMATCH', (sums) => sums.returnNetRefund === sums.returnBalance - sums.returnServiceFee],
  ['FUND_INFLOW_MISMATCH', (sums) => sums.netFundInflow === sums.depositAmount - sums.withdrawalAmount],
  ['NET_TRANSACTION_MISMATCH', (sums) => sums.netTransactionAmount === sums.turnover - sums.returnBalance],
];

/**
 * The order here is the order of the CSV columns. Amounts go through money, which turns 42000
 * minor units into 420.00, while counts and quantities are written as they are.
 */
const CSV_COLUMNS: CsvColumn<OperatingDay>[] = [
  ['业务日期', (day) => day.business_date],
  ['成交笔数', (day) => day.trade_count],
  ['成交数量', (day) => day.traded_quantity],
  ['成交额', (day) => money(day.turnover)],
  ['买方手续费', (day) => money(day.buyer_fee)],
  ['卖方手续费', (day) => money(day.seller_fee)],
  ['交易手续费', (day) => money(day.trade_fee)],
  ['退货笔数', (day) => day.return_count],
  ['退货数量', (day) => day.returned_quantity],
  ['退货总额', (day) => money(day.return_balance)],
  ['退货服务费', (day) => money(day.return_service_fee)],
  ['实际退款', (day) => money(day.return_net_refund)],
  ['充值笔数', (day) => day.deposit_count],
  ['充值金额', (day) => money(day.deposit_amount)],
  ['提现笔数', (day) => day.withdrawal_count],
  ['提现金额', (day) => money(day.withdrawal_amount)],
  ['资金净流入', (day) => money(day.net_fund_inflow)],
  ['新增账户', (day) => day.new_account_count],
  ['活跃账户', (day) => day.active_account_count],
  ['平台服务费', (day) => money(day.platform_fee)],
  ['净交易额', (day) => money(day.net_transaction_amount)],
];

/** Active accounts are counted once over the whole period, so they cannot be added up from the days. */
function summarize(days: OperatingDay[], activeAccountCount: number) {
  // Leaving out business_date limits the fields to the numeric ones, so a date cannot be summed by
  // mistake.
  const sum = (field: Exclude<keyof OperatingDay, 'business_date'>) => sumOf(days, (day) => day[field]);
  // The price and the return rate are worked out from the period's totals, not averaged over the
  // days. A turnover of 42000 for 4 pieces gives 10500. A return counts on its own date, so a
  // period may hold returns of earlier trades; without any turnover the rate is 0.
  return {
    tradeCount: sum('trade_count'),
    tradedQuantity: sum('traded_quantity'),
    turnover: sum('turnover'),
    buyerFee: sum('buyer_fee'),
    sellerFee: sum('seller_fee'),
    tradeFee: sum('trade_fee'),
    returnCount: sum('return_count'),
    returnedQuantity: sum('returned_quantity'),
    returnBalance: sum('return_balance'),
    returnServiceFee: sum('return_service_fee'),
    returnNetRefund: sum('return_net_refund'),
    depositCount: sum('deposit_count'),
    depositAmount: sum('deposit_amount'),
    withdrawalCount: sum('withdrawal_count'),
    withdrawalAmount: sum('withdrawal_amount'),
    netFundInflow: sum('net_fund_inflow'),
    newAccountCount: sum('new_account_count'),
    activeAccountCount,
    platformFee: sum('platform_fee'),
    netTransactionAmount: sum('net_transaction_amount'),
    averageTradePrice: averagePrice(sum('turnover'), sum('traded_quantity')),
    returnRateBps: basisPoints(sum('return_balance'), sum('turnover')),
  };
}

/** The exchange's business over a run of dates, by day, product and account. Money is in minor units. */
export function operatingReport(exchange: ExchangeContext, input: PeriodInput = {}) {
  // A bad range is refused here, before any business is loaded.
  const period = readPeriod(exchange, input, REFUSALS);
  const business = businessOf(exchange, period);
  const days = dayRows(exchange, period, business);
  const accounts = accountRows(exchange, business);
  // accountRows keeps active accounts only, so its length is the period's active count.
  const summary = summarize(days, accounts.length);
  const issues = SELF_CHECKS.filter(([, holds]) => !holds(summary)).map(([code]) => ({ code }));
  return {
    range: period.range,
    summary,
    days,
    products: productRows(exchange, business),
    accounts,
    audit: { ok: issues.length === 0, issues },
    generatedAt: nowIso(),
  };
}

/**
 * Runs the whole report and keeps its days, so the CSV has the same refusals and the same
 * newest-first order.
 */
export const operatingReportCsv = (exchange: ExchangeContext, input: PeriodInput = {}): string =>
  csvTable(CSV_COLUMNS, operatingReport(exchange, input).days);
