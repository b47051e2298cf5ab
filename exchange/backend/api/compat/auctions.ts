/*
 * Serves the auction pages of the H5 client: activity lists, one activity, eligibility, placing,
 * listing and cancelling a pre-auction order. Each entry maps a path to a function that reads its
 * parameters with `field`, calls the exchange service and reshapes the result into the client's
 * field names and text formats. The row builders hold that reshaping, and `activityPage` supplies
 * the paging shared by the two lists. Rules about who may buy stay in the service.
 */
import { commissionOf, namedInstrument } from '../../accounts/instruments.ts';
import { trimmed } from '../../domain/input.ts';
import { slicePage } from '../../domain/paging.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { jsonData, jsonDataUnlessEmpty, success } from './envelope.ts';
import { formatDateTime, h5ImageUrl, minorMoney } from './formats.ts';
import type { CompatRoutes, MemberCall } from './member-call.ts';
import { pageWindow } from './paging.ts';

type Activity = ReturnType<ExchangeService['auctionActivity']>;
type PreAuctionOrder = ReturnType<ExchangeService['listPreAuctionOrders']>[number];

/**
 * The client expects text, and the string `'0'` is itself truthy in JavaScript, so it has to
 * compare and not merely test the value.
 */
const flag = (value: unknown) => (value ? '1' : '0');

/**
 * The price leaves as a number in yuan: 10000 fen become 100. `total` is repeated in each row
 * because these lists carry their count inside the rows.
 */
function h5ActivityRow(activity: Activity & { otc_name: string }, total: number) {
  return {
    activity_id: activity.activity_id,
    activity_name: activity.activity_name,
    activity_status: String(activity.activity_status),
    stock_code: activity.stock_code,
    otc_code: activity.stock_code,
    stock_name: activity.otc_name,
    list_image: h5ImageUrl(activity.list_image),
    desc_image: h5ImageUrl(activity.desc_image),
    gmt_start: formatDateTime(activity.gmt_start),
    gmt_end: formatDateTime(activity.gmt_end),
    share_price: activity.share_price / 100,
    share_num: activity.share_num,
    trade_success_num: activity.trade_success_num,
    total_num: total,
  };
}

function bannerRow(activity: Activity, total: number) {
  return {
    activityId: activity.activity_id,
    activityName: activity.activity_name,
    activityImg: h5ImageUrl(activity.list_image),
    descImage1: h5ImageUrl(activity.desc_image),
    total_num: total,
  };
}

/**
 * Unlike the activity rows, money is written as two-decimal text here, 7740 fen as `77.40`.
 * Missing cancel reasons become an empty string, so the field is present for open orders too.
 */
function preAuctionRow(order: PreAuctionOrder) {
  return {
    error_code: '',
    error_info: '',
    pre_auction_no: order.pre_auction_no,
    activity_id: order.activity_id,
    activity_name: order.activity_name,
    stock_code: order.stock_code,
    trade_status: String(order.trade_status),
    trade_price: minorMoney(order.trade_price),
    trade_amount: minorMoney(order.trade_amount),
    trade_num: order.trade_num,
    sort_name: order.sort_name,
    stock_source: order.stock_source,
    gmt_create: formatDateTime(order.created_at),
    cancelled_at: formatDateTime(order.cancelled_at),
    cancel_reason: order.cancel_reason ?? '',
  };
}

/**
 * Makes a list handler out of a row builder, so that both lists page alike and differ just in
 * their fields.
 */
function activityPage<Row>(toRow: (activity: Activity & { otc_name: string }, total: number) => Row) {
  return ({ service, field }: MemberCall) => {
    const sizes = { standard: 5, cap: 100 };
    // The names are alternatives for the same parameter, as sent by different pages.
    const page = pageWindow(field('pageNo', 'current_page', 'currentPage'), field('pageSize', 'page_size'), sizes);
    const activities = service.listAuctionActivities({ limit: 1000 });
    // The total is taken before slicing. With 4 activities, page 2 of size 3 gives one row with a
    // total of 4. The total cannot exceed the 1000 fetched above, and a page past the end is
    // answered without `data`.
    return jsonDataUnlessEmpty(slicePage(activities, page).map((activity) => toRow(activity, activities.length)));
  };
}

export const auctionRoutes = {
  '/319220.htm': activityPage(h5ActivityRow),
  '/310968.htm': activityPage(bannerRow),

  '/319221.htm': ({ service, field }) => {
    // Legacy links carry the page's fragment behind the id.
    const activity = service.auctionActivity(trimmed(field('activity_id')).split('#')[0]);
    const offered = namedInstrument(service, activity.stock_code);
    // The commission comes from the instrument behind the activity, not from the activity, so
    // `rate` and `min_fee` follow that instrument's terms.
    const { commissionRate, miniPoundage } = commissionOf(offered);
    // The list's row builder is reused so that both views agree; the total is 1 because there is a
    // single activity, and the name is the instrument's, which `auctionActivity` does not supply
    // by type.
    return success({
      ...h5ActivityRow({ ...activity, otc_name: offered.otc_name }, 1),
      sort_name: activity.sort_name,
      patch_info: activity.patch_info,
      buy_know: activity.buy_know,
      rate: commissionRate,
      min_fee: miniPoundage,
    });
  },

  '/319222.htm': ({ service, fundAccount, field }) => {
    const eligibility = service.auctionEligibility({ fundAccount, activityId: field('activity_id') });
    return jsonData([
      {
        can_buy: flag(eligibility.can_buy),
        directional: flag(eligibility.directional),
        trade_num: String(eligibility.trade_num),
      },
    ]);
  },

  '/319223.htm': ({ service, fundAccount, field, idempotencyKey }) => {
    // The account comes from the call's context and not from a field. The idempotency key is
    // handed on so that the service can recognise a repeated submission of the same order.
    const { pre_auction_no } = service.createPreAuction({
      fundAccount,
      activityId: field('activity_id'),
      tradeNum: field('trade_num'),
      paidAccount: field('paid_account'),
      idempotencyKey,
    });
    return success({ error_code: '0', pre_auction_no });
  },

  '/319225.htm': ({ service, fundAccount }) =>
    jsonDataUnlessEmpty(service.listPreAuctionOrders({ fundAccount, limit: 1000 }).map(preAuctionRow)),

  '/api/mobile/pre-auction/cancel': ({ service, fundAccount, field }) => {
    // The account goes along with the order number, so the service can tie the cancellation to its
    // owner. The default reason applies when the field is null or undefined.
    const order = service.cancelPreAuctionForAccount({
      fundAccount,
      preAuctionNo: field('pre_auction_no', 'preAuctionNo'),
      reason: field('reason') ?? '用户取消',
    });
    return success({
      pre_auction_no: order.pre_auction_no,
      activity_id: order.activity_id,
      trade_status: String(order.trade_status),
      cancelled_at: formatDateTime(order.cancelled_at),
      cancel_reason: order.cancel_reason ?? '',
    });
  },
} satisfies CompatRoutes;
