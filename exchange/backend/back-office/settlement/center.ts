/*
 * Puts together one day's settlement, its account statements, their sums and a list of what does
 * not agree. `settlementCenter` picks a stored day or a preview worked out on the spot, and both
 * take the same path through `summarizeSettlementCenter`. There the statements are added up, each
 * is checked against its own parts, and the sums are compared with the settlement's figures.
 * Disagreements end up in `audit.issues` and are not raised as errors.
 */
import { countBy } from '../../../shared/lists.ts';
import { allAccounts } from '../../accounts/accounts.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { trimmed } from '../../domain/input.ts';
import { sumOf } from '../../domain/money.ts';
import { businessNowParts } from '../../trading/market-clock.ts';
import { businessDaySettlement, type SettlementView, type TradeTotals, tradeTotalsOf } from './settlements.ts';
import { type Figure, figureOf, positionTotals } from './statement-payload.ts';
import {
  listSettlementStatements,
  PREVIEW,
  type PreviewStatement,
  previewStatement,
  type StatementView,
} from './statements.ts';

/**
 * Has the figures that CROSS_CHECKS reads, so a preview can be checked just like a closed day.
 */
interface PreviewSettlement extends TradeTotals {
  settlement_no: string;
  business_date: string;
  status: 'OPEN';
  statement_count: number;
  created_at: string;
}

type SettlementDay =
  | { mode: 'CLOSED'; settlement: SettlementView; statements: StatementView[] }
  | { mode: 'PREVIEW'; settlement: PreviewSettlement; statements: PreviewStatement[] };

type Statement = StatementView | PreviewStatement;

type SettlementSummary = ReturnType<typeof sumStatements>;

/**
 * The first form is a fault within one statement, the second a settlement figure that differs from
 * the sum.
 */
type SettlementIssue =
  { code: string; statementNo: string; fundAccount: string } | { code: string; expected: number; actual: number };

type SettlementCenter = SettlementDay & {
  summary: SettlementSummary;
  audit: { ok: boolean; issues: SettlementIssue[]; checkedAt: string };
};

/** A figure of the settlement, and the sum over its statements that must equal it. */
const CROSS_CHECKS = [
  ['SETTLEMENT_STATEMENT_COUNT_MISMATCH', 'statement_count', 'accountCount'],
  ['SETTLEMENT_BUY_COUNT_MISMATCH', 'trade_count', 'buyTradeCount'],
  ['SETTLEMENT_SELL_COUNT_MISMATCH', 'trade_count', 'sellTradeCount'],
  ['SETTLEMENT_BUY_BALANCE_MISMATCH', 'trade_balance', 'buyBalance'],
  ['SETTLEMENT_SELL_BALANCE_MISMATCH', 'trade_balance', 'sellBalance'],
  ['SETTLEMENT_BUY_FEE_MISMATCH', 'buyer_fees', 'buyerFee'],
  ['SETTLEMENT_SELL_FEE_MISMATCH', 'seller_fees', 'sellerFee'],
] as const;

const POSITION_FIGURES = ['position_count', 'position_amount', 'position_market_value'] as const;

function sumStatements(statements: readonly Statement[]) {
  const sum = (figure: Figure) => sumOf(statements, ({ payload }) => figureOf(payload, figure));
  // Previews carry null instead of a verdict, so the test is for false itself; a plain falsy test
  // would count them as invalid.
  const invalidCount = countBy(statements, (statement) => statement.hash_valid === false);
  return {
    accountCount: statements.length,
    validStatementCount: statements.length - invalidCount,
    invalidStatementCount: invalidCount,
    cashAvailable: sum('cash_available'),
    cashFrozen: sum('cash_frozen'),
    totalCash: sum('total_cash'),
    positionCount: sum('position_count'),
    positionAmount: sum('position_amount'),
    positionMarketValue: sum('position_market_value'),
    totalAsset: sum('total_asset'),
    buyTradeCount: sum('buy_trade_count'),
    buyAmount: sum('buy_amount'),
    buyBalance: sum('buy_balance'),
    buyerFee: sum('buyer_fee'),
    sellTradeCount: sum('sell_trade_count'),
    sellAmount: sum('sell_amount'),
    sellBalance: sum('sell_balance'),
    sellerFee: sum('seller_fee'),
    totalFee: sum('buyer_fee') + sum('seller_fee'),
  };
}

/**
 * Works the totals out again from the parts within the payload and compares them with the stated
 * ones. A positions entry that is not a list is read as an empty one, so a damaged payload still
 * yields issues instead of an exception.
 */
function statementIssues({ payload, hash_valid, statement_no, fund_account }: Statement): SettlementIssue[] {
  const stated = (figure: Figure) => figureOf(payload, figure);
  // Both the cash and the asset check start from this sum, not from the stated total_cash, so a
  // changed cash_frozen shows up under both codes.
  const cash = stated('cash_available') + stated('cash_frozen');
  const held = positionTotals(Array.isArray(payload?.positions) ? payload.positions : []);
  // The keys are the issue codes, and their order here is the order in which they are reported.
  const faults = {
    STATEMENT_HASH_INVALID: hash_valid === false,
    STATEMENT_CASH_MISMATCH: stated('total_cash') !== cash,
    STATEMENT_POSITION_MISMATCH: POSITION_FIGURES.some((figure) => stated(figure) !== held[figure]),
    STATEMENT_ASSET_MISMATCH: stated('total_asset') !== cash + held.position_market_value,
  };
  return Object.entries(faults)
    .filter(([, found]) => found)
    .map(([code]) => ({ code, statementNo: statement_no, fundAccount: fund_account }));
}

/** Adds a day's statements up, and checks each against itself and all of them against the settlement. */
function summarizeSettlementCenter(day: SettlementDay): SettlementCenter {
  const summary = sumStatements(day.statements);
  // A trade has a buyer and a seller, so trade_count is held against the buy sum and the sell sum
  // separately. One trade of 42000 must show as 42000 on both sides.
  const comparisons = CROSS_CHECKS.map(([code, figure, sum]) => ({
    code,
    expected: day.settlement[figure],
    actual: summary[sum],
  }));
  const issues = [
    ...day.statements.flatMap(statementIssues),
    ...comparisons.filter(({ expected, actual }) => expected !== actual),
  ];
  return { ...day, summary, audit: { ok: issues.length === 0, issues, checkedAt: nowIso() } };
}

const closedDay = (exchange: ExchangeContext, settlementNo: string): SettlementDay => ({
  mode: 'CLOSED',
  settlement: businessDaySettlement(exchange, settlementNo),
  statements: listSettlementStatements(exchange, { settlementNo }),
});

/**
 * The clock is read once, so the statements and the trade totals belong to the same business date
 * even around midnight.
 */
function openDay(exchange: ExchangeContext): SettlementDay {
  const now = businessNowParts(exchange);
  const statements = allAccounts(exchange).map((member) => previewStatement(exchange, member, now));
  const settlement: PreviewSettlement = {
    settlement_no: PREVIEW,
    business_date: now.date,
    status: 'OPEN',
    statement_count: statements.length,
    ...tradeTotalsOf(exchange, now.date),
    created_at: now.iso,
  };
  return { mode: 'PREVIEW', settlement, statements };
}

/** A closed day by its settlement number or, without one, a preview of today. */
export function settlementCenter(exchange: ExchangeContext, input: Input<'settlementNo'> = {}): SettlementCenter {
  // A blank number and the preview word in any letter case both lead to the preview; other text is
  // looked up as a settlement number.
  const settlementNo = trimmed(input.settlementNo) || PREVIEW;
  const isPreview = settlementNo.toUpperCase() === PREVIEW;
  return summarizeSettlementCenter(isPreview ? openDay(exchange) : closedDay(exchange, settlementNo));
}
