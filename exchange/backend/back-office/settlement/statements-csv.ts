/*
 * Turns the statements of one settlement into a CSV table, one row for each account's statement.
 * Identity and hash columns come from the stored row, the figures from its parsed payload. A
 * statement whose payload cannot be read therefore keeps its row, with figures of 0 and N in the
 * last column.
 */
import { asText } from '#runtime/text.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { type CsvColumn, csvTable } from '../../domain/csv.ts';
import { money } from '../../domain/money.ts';
import { type Figure, figureOf } from './statement-payload.ts';
import { listSettlementStatements, type StatementView } from './statements.ts';

const count = (figure: Figure) => (statement: StatementView) => figureOf(statement.payload, figure);
/**
 * Payload figures are in minor units. Rounding comes first because an altered payload may hold a
 * fraction: 1250.4 is formatted as 1250.
 */
const amount = (figure: Figure) => (statement: StatementView) => money(Math.round(figureOf(statement.payload, figure)));

/**
 * The order of the entries is the order of the columns.
 */
const COLUMNS: CsvColumn<StatementView>[] = [
  ['业务日期', (statement) => statement.business_date],
  ['结算批次', (statement) => statement.settlement_no],
  ['日结单号', (statement) => statement.statement_no],
  ['资金账户', (statement) => statement.fund_account],
  ['客户名称', (statement) => asText(statement.payload?.account?.user_name)],
  ['可用资金', amount('cash_available')],
  ['冻结资金', amount('cash_frozen')],
  ['总资金', amount('total_cash')],
  ['买入笔数', count('buy_trade_count')],
  ['买入数量', count('buy_amount')],
  ['买入金额', amount('buy_balance')],
  ['买方费用', amount('buyer_fee')],
  ['卖出笔数', count('sell_trade_count')],
  ['卖出数量', count('sell_amount')],
  ['卖出金额', amount('sell_balance')],
  ['卖方费用', amount('seller_fee')],
  ['持仓品种', count('position_count')],
  ['持仓数量', count('position_amount')],
  ['持仓市值', amount('position_market_value')],
  ['总资产', amount('total_asset')],
  ['内容哈希', (statement) => statement.payload_hash],
  ['哈希有效', (statement) => (statement.hash_valid ? 'Y' : 'N')],
];

export const settlementStatementsCsv = (exchange: ExchangeContext, settlementNo: unknown): string =>
  csvTable(COLUMNS, listSettlementStatements(exchange, { settlementNo }));
