/*
 * Lets an administrator place, cancel and fill orders, and maintain instruments, the market clock
 * and the trading calendar. Order actions need the `TRADE` permission and carry an idempotency
 * key; configuration changes need `CONFIG` and carry none of their own.
 */
import { type AdminCall, type AdminRoutes, audited, inBody, inPath, read } from './route-kinds.ts';

function placeEntrust({ service, fields, requestKey }: AdminCall) {
  const order = fields('fundAccount', 'stockCode', 'amount', 'price', 'otcProp', 'anonymous', 'protocolId');
  // Unlike `headerKey`, `requestKey` falls back to a key in the body, so a client that cannot set
  // the header can still send one.
  return service.placeEntrust({ ...order, idempotencyKey: requestKey });
}

function cancelEntrust({ service, param, body, requestKey }: AdminCall) {
  const entrustNo = param('entrustNo');
  // The lookup runs even when the body names an account, so if it throws, `cancelEntrust` is not
  // reached.
  const owner = service.getEntrust(entrustNo).fund_account;
  // An account in the body takes precedence, and `||` makes an empty one count as missing. For an
  // order owned by `A`, a body without `fundAccount` cancels as `A`, while one with `B` passes `B`
  // on to the service.
  return service.cancelEntrust({ fundAccount: body.fundAccount || owner, entrustNo, idempotencyKey: requestKey });
}

function delist({ service, fields, requestKey }: AdminCall) {
  const fill = fields('fundAccount', 'stockCode', 'entrustNo', 'amount', 'entrustBs', 'levelPrice');
  return service.delist({ ...fill, idempotencyKey: requestKey });
}

/** The trading desk, instruments, the market clock and the calendar. */
export const tradingRoutes = {
  'GET /api/admin/market/:stockCode': read(({ service, param }) => service.marketSnapshot(param('stockCode'))),
  'POST /api/admin/entrusts': audited('TRADE', 'ENTRUST_CREATE', inBody('fundAccount', 'stockCode'), placeEntrust),
  'POST /api/admin/entrusts/:entrustNo/cancel': audited('TRADE', 'ENTRUST_CANCEL', inPath('entrustNo'), cancelEntrust),
  'POST /api/admin/delist': audited('TRADE', 'DELIST_EXECUTE', inBody('entrustNo'), delist),

  'POST /api/admin/instruments': audited('CONFIG', 'INSTRUMENT_UPSERT', inBody('stockCode'), ({ service, body }) =>
    service.createInstrument(body),
  ),

  'GET /api/admin/market-control': read(({ service }) => service.marketControl()),
  'POST /api/admin/market-control': audited('CONFIG', 'MARKET_CONTROL_UPDATE', 'market-control', ({ service, body }) =>
    service.configureMarketControl(body),
  ),

  'GET /api/admin/trading-calendar': read(({ service, paged }) => service.listTradingCalendar(paged())),
  'POST /api/admin/trading-calendar': audited(
    'CONFIG',
    'TRADING_DAY_UPSERT',
    inBody('businessDate'),
    ({ service, body, actor }) => service.configureTradingDay({ ...body, updatedBy: actor }),
  ),
  'DELETE /api/admin/trading-calendar/:businessDate': audited(
    'CONFIG',
    'TRADING_DAY_DELETE',
    inPath('businessDate'),
    ({ service, param }) => service.deleteTradingDay(param('businessDate')),
  ),
} satisfies AdminRoutes;
