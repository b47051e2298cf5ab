/*
 * Checks that the stored balances, positions and orders agree with one another, and gathers the
 * findings of four further audits into the same list. `auditBooks` runs the conservation queries,
 * then puts a prefix before each issue from auctions, logistics, returns and the ledger. That
 * prefix is what `isConservationIssue` goes by to tell the two kinds apart.
 */
import { auctionInventoryAudit } from '../../auctions/inventory-audit.ts';
import { queryAll } from '../../db/query.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { ACTIVE_STATUSES } from '../../domain/statuses.ts';
import { type LedgerAudit, ledgerAudit } from '../../ledger/audit.ts';
import { logisticsAudit } from '../../pickup/logistics-audit.ts';
import { returnAudit } from '../../records/return-audit.ts';

export interface AssetAudit {
  ok: boolean;
  issues: string[];
}

/**
 * The ledger audit is kept whole beside the list, since a reconciliation also stores its head hash
 * and entry count.
 */
export interface BooksAudit {
  assetAudit: AssetAudit;
  ledger: LedgerAudit;
}

/** The query selects every row that breaks the rule, under the name by which the issue calls it. */
interface ConservationRule {
  breaches: string;
  issue: (name: string) => string;
}

/** What the issues taken over from the other audits begin with. */
const PREFIXES = { auction: '拍卖活动：', logistics: '配送物流：', returns: '成交退货：', ledger: '账务流水：' };

/**
 * Needs positions under the alias p. The name comes out as, say, BUYER/JADE.
 */
const POSITION_NAME = "p.fund_account || '/' || p.stock_code AS name";
const ON_THE_BOOK = `entrust_status IN (${ACTIVE_STATUSES.join(', ')})`;

/**
 * The rules run in this order, and a row that breaks two of them is reported twice. MIN with
 * several arguments is SQLite's least-of function, not an aggregate.
 */
const CONSERVATION_RULES: ConservationRule[] = [
  {
    breaches: 'SELECT fund_account AS name FROM accounts WHERE cash_available < 0 OR cash_frozen < 0',
    issue: (name) => `账户 ${name} 出现负资金`,
  },
  {
    breaches: `
      SELECT ${POSITION_NAME} FROM positions p
      WHERE MIN(current_amount, enable_amount, frozen_amount) < 0 OR current_amount <> enable_amount + frozen_amount`,
    issue: (name) => `持仓 ${name} 数量不守恒`,
  },
  {
    breaches: `
      SELECT entrust_no AS name FROM entrusts
      WHERE remaining_amount < 0 OR business_amount < 0 OR remaining_amount + business_amount > entrust_amount`,
    // The parts may add up to less than the order, because withdrawing sets the remainder to 0: an
    // order for 10 with 4 traded ends at 0 + 4.
    issue: (name) => `委托 ${name} 数量不守恒`,
  },
  {
    breaches: `
      SELECT fund_account AS name FROM accounts
      LEFT JOIN (
        SELECT fund_account, SUM(reserved_cash) AS reserved FROM entrusts
        WHERE side = 'BUY' AND ${ON_THE_BOOK} GROUP BY fund_account
      ) USING (fund_account)
      WHERE cash_frozen <> COALESCE(reserved, 0)`,
    // COALESCE matters here: without open buy orders the sum is null, and a comparison with null
    // would hide cash that is still frozen.
    issue: (name) => `账户 ${name} 冻结资金与举牌委托不一致`,
  },
  {
    breaches: `
      SELECT ${POSITION_NAME} FROM positions p
      LEFT JOIN (
        SELECT fund_account, stock_code, SUM(remaining_amount) AS listed FROM entrusts
        WHERE side = 'SELL' AND ${ON_THE_BOOK} GROUP BY fund_account, stock_code
      ) USING (fund_account, stock_code)
      LEFT JOIN (
        SELECT fund_account, stock_code, SUM(occur_amount) AS applied_for FROM pickup_applications
        WHERE status IN ('PENDING', 'APPROVED') GROUP BY fund_account, stock_code
      ) USING (fund_account, stock_code)
      WHERE frozen_amount <> COALESCE(listed, 0) + COALESCE(applied_for, 0)`,
    // Two claims can freeze the same position: 6 units on sale and 3 in a pending pickup must give
    // 9 frozen.
    issue: (name) => `持仓 ${name} 冻结数量与委拍/提货申请不一致`,
  },
];

/** Whether an issue is the asset audit's own finding rather than one that it took over. */
export const isConservationIssue = (issue: string): boolean =>
  !Object.values(PREFIXES).some((prefix) => issue.startsWith(prefix));

const conservationIssues = ({ db }: ExchangeContext): string[] =>
  CONSERVATION_RULES.flatMap(({ breaches, issue }) =>
    queryAll<{ name: string }>(db, breaches).map(({ name }) => issue(name)),
  );

/** The asset audit together with the ledger audit inside it. */
export function auditBooks(exchange: ExchangeContext): BooksAudit {
  // Run once and used twice, for the issues and for the result.
  const ledger = ledgerAudit(exchange);
  const issues = [
    ...conservationIssues(exchange),
    ...auctionInventoryAudit(exchange).issues.map(({ message }) => `${PREFIXES.auction}${message}`),
    ...logisticsAudit(exchange).issues.map(({ code, courierNo }) => `${PREFIXES.logistics}${code} ${courierNo}`),
    ...returnAudit(exchange).issues.map(({ code, returnNo }) => `${PREFIXES.returns}${code} ${returnNo}`),
    ...ledger.issues.map((issue) => `${PREFIXES.ledger}${issue}`),
  ];
  return { assetAudit: { ok: issues.length === 0, issues }, ledger };
}

/** Derives every reserve and balance again from the business tables. What does not agree is reported, not raised. */
export const audit = (exchange: ExchangeContext): AssetAudit => auditBooks(exchange).assetAudit;
