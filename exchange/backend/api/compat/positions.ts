/*
 * Answers the member's holdings as a plain position list, a portfolio with summary, and the detail
 * of one position. The handlers fetch by the call's fund account, and the two mobile routes then
 * convert money fields to yuan before wrapping the result. The plain list goes out as the service
 * returns it.
 */
import type { ExchangeService } from '../../exchange-service.ts';
import { jsonData, success } from './envelope.ts';
import { inText, inYuan, ledgerEntry } from './formats.ts';
import { type CompatRoutes, STOCK_CODE } from './member-call.ts';

/**
 * Shared by the portfolio and the detail view so both convert the same fields; "as const" keeps
 * the literal key names for inYuan's typing.
 */
const POSITION_AMOUNTS = ['cost_price', 'last_price', 'cost_value', 'market_value', 'unrealized_pnl'] as const;

/**
 * The spread comes first so that the converted summary and positions replace the originals.
 */
function mobilePortfolio(portfolio: ReturnType<ExchangeService['portfolioForAccount']>) {
  return {
    ...portfolio,
    summary: inYuan(portfolio.summary, 'cost_value', 'market_value', 'unrealized_pnl'),
    positions: portfolio.positions.map((position) => inYuan(position, ...POSITION_AMOUNTS)),
  };
}

/**
 * Converts each nested part with its own list of money keys. Trades go through inYuan and then
 * inText, because position_effect is a quantity and not money.
 */
function mobilePositionDetail(detail: ReturnType<ExchangeService['positionDetailForAccount']>) {
  const events = detail.ledger.events.map((event) => ({ ...event, entries: event.entries.map(ledgerEntry) }));
  return {
    ...detail,
    position: inYuan(detail.position, ...POSITION_AMOUNTS),
    portfolio: inYuan(detail.portfolio, 'total_market_value'),
    trading: inYuan(detail.trading, 'buy_balance', 'sell_balance', 'total_fee'),
    trades: detail.trades.map((trade) =>
      inText(inYuan(trade, 'business_price', 'business_balance', 'fee', 'cash_effect'), 'position_effect'),
    ),
    ledger: { ...detail.ledger, events },
  };
}

export const positionRoutes = {
  '/619008.htm': ({ service, fundAccount, field }) => jsonData(service.positions(fundAccount, field('otc_code'))),

  '/api/mobile/portfolio': ({ service, fundAccount }) =>
    success(mobilePortfolio(service.portfolioForAccount({ fundAccount }))),

  '/api/mobile/positions/detail': ({ service, fundAccount, field }) => {
    const detail = service.positionDetailForAccount({ fundAccount, stockCode: field(...STOCK_CODE) });
    return success({ detail: mobilePositionDetail(detail) });
  },
} satisfies CompatRoutes;
