/*
 * Covers returning a purchase: listing what may be returned, making the return and listing past
 * returns. The two lists share one page query built from the request body, and the service's
 * columns are renamed to the keys of the response. The buy_id answered by the first list is what
 * the return route takes to name the purchase.
 */
import { jsonData, success } from './envelope.ts';
import { formatDateTime } from './formats.ts';
import type { CompatRoutes, MemberCall } from './member-call.ts';
import { legacyPageWindow } from './paging.ts';

/**
 * Reads the paging values straight from the body and not through field(), with 10 as the standard
 * size and 1000 as the cap. The fund account is put in here, so neither list can be queried
 * without it.
 */
const ownPage = ({ fundAccount, body }: MemberCall) => ({
  fundAccount,
  ...legacyPageWindow(body.current_page_num, body.request_num, { standard: 10, cap: 1000 }),
});

/** Unlike the routes under /api/mobile/, these answer money in minor units. */
export const returnRoutes = {
  '/331106.htm': (call) =>
    jsonData(
      call.service.returnEligibility(ownPage(call)).map((purchase) => ({
        stock_code: purchase.stock_code,
        stock_name: purchase.otc_name,
        match_price: purchase.match_price,
        buy_price: purchase.buy_price,
        buy_amount: purchase.buy_amount,
        buy_fund: purchase.buy_fund,
        fee: purchase.fee,
        net_refund: purchase.net_refund,
        buy_id: purchase.buy_id,
        buy_time: formatDateTime(purchase.match_time),
        match_time: formatDateTime(purchase.match_time),
      })),
    ),

  '/331107.htm': ({ service, fundAccount, field, idempotencyKey }) => {
    // The purchase may be named by buy_id or business_no. The actor is a fixed label and is not
    // taken from the request.
    const returned = service.returnPurchasedTrade({
      fundAccount,
      buyId: field('buy_id', 'business_no'),
      stockCode: field('stock_code'),
      amount: field('buy_amount'),
      actor: 'h5-customer',
      idempotencyKey,
    });
    // The service's names are mapped to the ones the past returns list uses: return_balance
    // becomes buy_fund, service_fee becomes fee and business_no becomes buy_id.
    return success({
      return_no: returned.return_no,
      buy_id: returned.business_no,
      buy_fund: returned.return_balance,
      fee: returned.service_fee,
      net_refund: returned.net_refund,
      error_msg: '退货成功',
    });
  },

  '/331108.htm': (call) =>
    jsonData(
      call.service.listTradeReturns(ownPage(call)).map((returned) => ({
        return_no: returned.return_no,
        buy_id: returned.business_no,
        stock_code: returned.stock_code,
        stock_name: returned.otc_name,
        match_price: returned.original_price,
        buy_amount: returned.return_amount,
        buy_price: returned.return_price,
        buy_fund: returned.return_balance,
        fee: returned.service_fee,
        net_refund: returned.net_refund,
        match_time: formatDateTime(returned.created_at),
      })),
    ),
} satisfies CompatRoutes;
