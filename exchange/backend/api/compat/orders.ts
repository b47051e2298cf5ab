/*
 * Answers the order endpoints: placing, delisting, cancelling, listing, the check before a trade
 * and the protocol text. The older paths answer a write with little more than its number, while
 * the mobile ones return whole records with amounts as yuan text. Placing, delisting and
 * cancelling pass the idempotency key to the service. The mobile cancel also reads a receipt,
 * which has to happen after the cancellation to show its outcome.
 */
import { trimmed } from '../../domain/input.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { ENTRUST_STATUS } from '../../trading/orders.ts';
import { publicEntrust } from '../../trading/views.ts';
import { jsonData, success } from './envelope.ts';
import { inText, inYuan, ledgerEntry } from './formats.ts';
import { type CompatRoutes, type MemberCall, STOCK_CODE } from './member-call.ts';
import { legacyPageWindow, pageWindow } from './paging.ts';

type TradePreflight = ReturnType<ExchangeService['tradePreflight']>;

/**
 * Either status means there is nothing left to cancel, whether or not part of the order was filled
 * before.
 */
const CANCELLED_STATUSES: readonly number[] = [ENTRUST_STATUS.cancelledAfterFill, ENTRUST_STATUS.cancelled];

export const QUANTITY = ['amount', 'entrust_amount', 'entrustAmount'];

export function mobileEntrustReceipt(receipt: ReturnType<ExchangeService['entrustReceiptForAccount']>) {
  // The order goes through two converters in turn: the amounts become yuan text here, and the
  // frozen position becomes plain text below.
  const order = inYuan(
    receipt.order,
    'price',
    'filled_balance',
    'charged_fee',
    'current_reserved_cash',
    'initial_frozen_cash',
  );
  // Formatting is chosen entry by entry, from the asset type of each. A delta of 525 reads 5.25 on
  // a cash entry and 525 on a goods entry.
  const events = receipt.ledger.events.map((event) => ({ ...event, entries: event.entries.map(ledgerEntry) }));
  return {
    ...receipt,
    order: inText(order, 'initial_frozen_position'),
    trades: receipt.trades.map((trade) => inYuan(trade, 'business_price', 'business_balance', 'fee')),
    ledger: { ...receipt.ledger, events },
  };
}

export function preflightInstrument(instrument: TradePreflight['instrument']) {
  // One percent is 10,000 parts per million, so 3000 ppm becomes the text 0.300, a percentage.
  // Three decimals resolve steps of 10 ppm; the exact commission_rate_ppm stays in the copy beside
  // it.
  return {
    ...inYuan(instrument, 'last_price', 'last_close_price', 'lower_price', 'upper_price', 'min_fee'),
    commission_rate: (instrument.commission_rate_ppm / 10_000).toFixed(3),
  };
}

function mobileTradePreflight(preflight: TradePreflight) {
  // The spread comes first so that the converted parts replace the raw ones. The order can be
  // missing, and the && then passes the empty value on instead of converting it.
  return {
    ...preflight,
    account: inYuan(preflight.account, 'cash_available', 'cash_frozen'),
    instrument: preflightInstrument(preflight.instrument),
    position: inYuan(preflight.position, 'cost_price'),
    order: preflight.order && inYuan(preflight.order, 'price'),
    estimate: inYuan(preflight.estimate, 'price', 'notional', 'fee', 'cash_required', 'net_proceeds'),
  };
}

function cancelWithReceipt({ service, fundAccount, field, idempotencyKey }: MemberCall) {
  const entrustNo = trimmed(field('entrust_no', 'entrustNo'));
  // Kept as a function because the moment of reading matters. It serves the refusal before
  // anything changes, and is called again at the end to show the order as it stands after
  // cancelling.
  const receipt = () => service.entrustReceiptForAccount({ entrustNo, fundAccount });
  const listed = service.getEntrust(entrustNo);
  // Another member's order is refused in the receipt's words, which say nothing about its state.
  if (listed.fund_account !== fundAccount) receipt();

  // Taken from the state before the cancellation, so the reply can tell a repeated request from a
  // first one. A repeat succeeds without calling cancelEntrust. An order in any other status goes
  // to the service, whose refusal ends up in the failure envelope.
  const alreadyCancelled = CANCELLED_STATUSES.includes(listed.entrust_status);
  const order = alreadyCancelled ? listed : service.cancelEntrust({ fundAccount, entrustNo, idempotencyKey });
  return success({
    already_cancelled: alreadyCancelled,
    order: publicEntrust(order),
    receipt: mobileEntrustReceipt(receipt()),
  });
}

export const orderRoutes = {
  '/619003.htm': ({ service, fundAccount, field, idempotencyKey }) => {
    const { entrust_no } = service.placeEntrust({
      fundAccount,
      stockCode: field('otc_code', 'stock_code'),
      amount: field('entrust_amount'),
      price: field('entrust_price'),
      otcProp: field('otc_prop'),
      anonymous: field('anonymous'),
      protocolId: field('protocol_id'),
      idempotencyKey,
    });
    // buy_id is the order number again, not an id of its own.
    return success({ entrust_no, buy_id: entrust_no });
  },

  '/310971.htm': ({ service, fundAccount, field, idempotencyKey }) => {
    const { business_no } = service.delist({
      fundAccount,
      stockCode: field('stock_code'),
      entrustNo: field('entrust_no'),
      amount: field('entrust_amount', 'entrustAmount'),
      entrustBs: field('entrust_bs'),
      levelPrice: field('level_price'),
      idempotencyKey,
    });
    return success({ business_no });
  },

  '/619004.htm': ({ service, fundAccount, field, idempotencyKey }) => {
    // Has no shortcut for an order that is already cancelled, unlike the mobile cancel; how a
    // repeat is answered is up to the service.
    const order = service.cancelEntrust({ fundAccount, entrustNo: field('entrust_no'), idempotencyKey });
    return success({ entrust_no: order.entrust_no, entrust_status: order.entrust_status });
  },

  '/619005.htm': ({ service, fundAccount, body }) => {
    // A request_num of 0 asks for one row here, whereas the mobile list below reads 0 as its
    // standard 100. One that is not a number gives an empty window, so the spread adds nothing and
    // the service's own paging applies.
    const page = legacyPageWindow(body.current_page_num, body.request_num, { standard: 100, cap: 10_000 });
    return jsonData(service.listEntrusts({ fundAccount, activeOnly: true, ...page }));
  },

  '/619006.htm': ({ service, fundAccount, field }) =>
    jsonData(service.listEntrusts({ fundAccount, todayOnly: true, limit: field('request_num') })),

  '/api/mobile/entrusts': ({ service, fundAccount, field }) =>
    jsonData(
      service.listEntrusts({
        fundAccount,
        startDate: field('start_date', 'startDate'),
        endDate: field('end_date', 'endDate'),
        status: field('status', 'entrust_status'),
        ...pageWindow(field('current_page_num', 'page'), field('request_num', 'page_size'), {
          standard: 100,
          cap: 1000,
        }),
      }),
    ),

  '/api/mobile/entrusts/cancel': cancelWithReceipt,

  '/api/mobile/entrusts/cancel-all': ({ service, fundAccount, idempotencyKey }) => {
    const result = service.cancelAllEntrustsForAccount({ fundAccount, idempotencyKey });
    // Cash and goods need different units, hence the two converters; the remaining fields of the
    // result pass unchanged.
    return success(inText(inYuan(result, 'released_cash'), 'released_position'));
  },

  '/619001.htm': ({ service, fundAccount, field }) => {
    const amount = service.maxCanBuy({ fundAccount, stockCode: field('otc_code'), price: field('entrust_price') });
    // The quantity is sent as text, as quantities are in the mobile replies.
    return success({ enable_amount: String(amount) });
  },

  '/api/mobile/trade/preflight': ({ service, fundAccount, field }) => {
    const preflight = service.tradePreflight({
      fundAccount,
      stockCode: field(...STOCK_CODE),
      side: field('side', 'trade_side', 'tradeSide'),
      amount: field(...QUANTITY),
      price: field('price', 'entrust_price', 'level_price'),
      entrustNo: field('entrust_no', 'entrustNo') ?? '',
    });
    return success({ preflight: mobileTradePreflight(preflight) });
  },

  '/331104.htm': ({ field }) => {
    // The code is echoed without a lookup, and the text is the same for every code. An absent code
    // becomes entrust, which gives the id local-entrust.
    const code = String(field('protocol_code') ?? 'entrust');
    return success({
      id: `local-${code}`,
      protocol_code: code,
      title: '本地测试交易协议',
      content: '本协议仅用于本地功能测试，不产生真实交易。',
    });
  },
} satisfies CompatRoutes;
