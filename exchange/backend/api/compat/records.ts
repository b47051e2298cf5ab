/*
 * Answers the member's records: trading history, safety overview, receipts and settlement
 * statements. Each handler asks the service for data under the call's fund account, then passes it
 * through a converter that turns the named money fields into yuan. Most converters copy the record
 * and override the converted parts, so a field not named goes out unchanged; statements are
 * instead picked field by field. Order receipts and sweep executions borrow the converters that
 * their own modules export.
 */
import { storedNumber } from '../../back-office/settlement/statement-payload.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { success } from './envelope.ts';
import { inText, inYuan, ledgerEntry, minorMoney } from './formats.ts';
import type { CompatRoutes } from './member-call.ts';
import { mobileEntrustReceipt } from './orders.ts';
import { pageWindow } from './paging.ts';
import { mobileContinuousExecution } from './sweeps.ts';

type FundFlowReceipt = ReturnType<ExchangeService['fundFlowReceipt']>;
/**
 * Covers both a stored statement and the preview, so one converter can serve the two.
 */
type Statement = ReturnType<ExchangeService['settlementStatementForAccount' | 'settlementPreviewForAccount']>;

/**
 * Shared by the trade, return and fund flow receipts, so that a flow looks the same in each.
 */
const fundFlow = (flow: FundFlowReceipt['flow']) => inYuan(flow, 'occur_balance', 'post_balance');

/**
 * Money sits at three levels here: the summary, the execution batches and the timeline. A money
 * field added to any of them must also be named in that level's list, or it goes out unconverted.
 */
function mobileTradingRecords(records: ReturnType<ExchangeService['tradingRecordsForAccount']>) {
  return {
    ...records,
    summary: inYuan(records.summary, 'trade_balance', 'buy_trade_balance', 'sell_trade_balance'),
    execution_batches: records.execution_batches.map((batch) =>
      inYuan(batch, 'balance', 'fee', 'settlement_amount', 'average_price', 'best_price', 'worst_price'),
    ),
    timeline: records.timeline.map((item) => inYuan(item, 'price', 'amount', 'fee', 'settlement_amount')),
  };
}

/**
 * Overrides three nested parts and leaves the rest of the safety report as the service built it.
 */
function mobileTradingSafety(safety: ReturnType<ExchangeService['accountTradingSafety']>) {
  return {
    ...safety,
    account: inYuan(safety.account, 'cash_available', 'cash_frozen', 'total_cash', 'total_asset'),
    summary: inYuan(safety.summary, 'active_notional', 'frozen_cash_from_orders', 'position_market_value'),
    freeze_coverage: inYuan(safety.freeze_coverage, 'cash_frozen', 'order_cash_required'),
  };
}

function mobileTradeReceipt(receipt: ReturnType<ExchangeService['tradeReceiptForAccount']>) {
  // The money fields are converted first, and position_effect is handled separately below because
  // it counts goods.
  const trade = inYuan(receipt.trade, 'business_price', 'business_balance', 'fee', 'settlement_amount', 'cash_effect');
  return {
    ...receipt,
    trade: inText(trade, 'position_effect'),
    ledger: {
      ...inText(inYuan(receipt.ledger, 'cash_delta'), 'position_delta'),
      entries: receipt.ledger.entries.map(ledgerEntry),
      fund_flows: receipt.ledger.fund_flows.map(fundFlow),
    },
  };
}

/**
 * The trade part shows the original purchase and the refund part what comes back. Each has its own
 * money keys, and the ledger adds the cash balance before and after.
 */
function mobileReturnReceipt(receipt: ReturnType<ExchangeService['tradeReturnReceiptForAccount']>) {
  return {
    ...receipt,
    trade: inYuan(receipt.trade, 'buy_price', 'buy_fund', 'original_fee'),
    refund: inYuan(receipt.refund, 'return_balance', 'service_fee', 'net_refund'),
    ledger: {
      ...inYuan(receipt.ledger, 'cash_before', 'cash_after'),
      entries: receipt.ledger.entries.map(ledgerEntry),
      fund_flows: receipt.ledger.fund_flows.map(fundFlow),
    },
  };
}

/**
 * The flow and the ledger around it are converted separately, since the ledger names its money
 * cash_delta, balance_before and balance_after.
 */
function mobileFundFlowReceipt(receipt: FundFlowReceipt) {
  return {
    ...receipt,
    flow: fundFlow(receipt.flow),
    ledger: {
      ...inYuan(receipt.ledger, 'cash_delta', 'balance_before', 'balance_after'),
      entries: receipt.ledger.entries.map(ledgerEntry),
    },
  };
}

/** A part of a statement in yuan. A damaged statement may lack the part; its amounts then read as zero. */
function statementPart<Part extends object, Key extends keyof Part>(part: Part | undefined, ...amounts: Key[]) {
  // Walks the requested keys and not the part's own, so each requested amount is present in the
  // result even when the part or the value is missing.
  const converted = Object.fromEntries(amounts.map((key) => [key, minorMoney(storedNumber(part?.[key]))]));
  // Object.fromEntries loses the key names, so the cast restores them: requested amounts are
  // strings, while the other fields are optional because the part may be absent. Spreading an
  // undefined part adds nothing.
  return { ...part, ...converted } as Partial<Omit<Part, Key>> & Record<Key, string>;
}

/**
 * Lists the outgoing fields one by one, so the raw payload is not sent along and a new statement
 * field stays out until it is added here.
 */
function mobileSettlementStatement(statement: Statement) {
  // Without a payload all four parts are undefined. The statement's own columns still go out,
  // positions becomes an empty list, and the amounts of the other parts are filled in by
  // statementPart.
  const { account, trading, positions, totals } = statement.payload ?? {};
  return {
    statement_no: statement.statement_no,
    settlement_no: statement.settlement_no,
    business_date: statement.business_date,
    fund_account: statement.fund_account,
    payload_hash: statement.payload_hash,
    expected_hash: statement.expected_hash,
    hash_valid: statement.hash_valid,
    created_at: statement.created_at,
    account: statementPart(account, 'cash_available', 'cash_frozen', 'total_cash'),
    trading: statementPart(trading, 'buy_balance', 'buyer_fee', 'sell_balance', 'seller_fee'),
    positions: (Array.isArray(positions) ? positions : []).map((position) =>
      statementPart(position, 'cost_price', 'settlement_price', 'market_value'),
    ),
    totals: statementPart(totals, 'position_market_value', 'total_asset'),
  };
}

export const recordRoutes = {
  '/api/mobile/trading-records': ({ service, fundAccount, field }) => {
    // The page size is accepted under three names and handed on unconverted, without the page
    // window that the statements route uses.
    const records = service.tradingRecordsForAccount({
      fundAccount,
      startDate: field('start_date', 'startDate'),
      endDate: field('end_date', 'endDate'),
      limit: field('request_num', 'page_size', 'limit'),
    });
    return success({ records: mobileTradingRecords(records) });
  },

  '/api/mobile/entrusts/receipt': ({ service, fundAccount, field }) => {
    const receipt = service.entrustReceiptForAccount({ fundAccount, entrustNo: field('entrust_no', 'entrustNo') });
    return success({ receipt: mobileEntrustReceipt(receipt) });
  },

  '/api/mobile/trading-safety': ({ service, fundAccount, field }) => {
    const safety = service.accountTradingSafety({ fundAccount, riskLimit: field('risk_limit', 'riskLimit') });
    return success({ safety: mobileTradingSafety(safety) });
  },

  '/api/mobile/trades/receipt': ({ service, fundAccount, field }) => {
    const receipt = service.tradeReceiptForAccount({ fundAccount, businessNo: field('business_no', 'businessNo') });
    return success({ receipt: mobileTradeReceipt(receipt) });
  },

  '/api/mobile/returns/receipt': ({ service, fundAccount, field }) => {
    const receipt = service.tradeReturnReceiptForAccount({ fundAccount, returnNo: field('return_no', 'returnNo') });
    return success({ receipt: mobileReturnReceipt(receipt) });
  },

  '/api/mobile/statements': ({ service, fundAccount, field }) => {
    const sizes = { standard: 30, cap: 100 };
    // 30 is given as the standard page size and 100 as the cap; the resulting window is spread
    // into the list query below.
    const page = pageWindow(field('current_page_num', 'page'), field('request_num', 'page_size'), sizes);
    // The preview is computed on every request, whichever page is asked for, and has the same
    // shape as the listed statements.
    return success({
      preview: mobileSettlementStatement(service.settlementPreviewForAccount({ fundAccount })),
      statements: service.listSettlementStatementsForAccount({ fundAccount, ...page }).map(mobileSettlementStatement),
    });
  },

  '/api/mobile/statements/receipt': ({ service, fundAccount, field }) => {
    const statementNo = field('statement_no', 'statementNo');
    // The statement is fetched under the member's account first. Verification takes only a
    // statement number, so it is given the number of the fetched statement and not the one in the
    // request.
    const statement = service.settlementStatementForAccount({ fundAccount, statementNo });
    return success({
      statement: mobileSettlementStatement(statement),
      verification: service.verifySettlementStatement(statement.statement_no),
    });
  },

  '/api/mobile/trades/execution-receipt': ({ service, fundAccount, field }) => {
    const executionNo = field('execution_no', 'executionNo');
    // Rendered by the same function as a sweep that has just been executed, so both answers have
    // one shape.
    const receipt = service.continuousExecutionReceiptForAccount({ fundAccount, executionNo });
    return success({ execution: mobileContinuousExecution(receipt) });
  },

  '/api/mobile/fund-flows/receipt': ({ service, fundAccount, field }) => {
    const receipt = service.fundFlowReceipt({ fundAccount, flowNo: field('flow_no', 'flowNo') });
    return success({ receipt: mobileFundFlowReceipt(receipt) });
  },
} satisfies CompatRoutes;
