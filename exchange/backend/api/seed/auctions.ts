/*
 * Fills an empty auction section with demo activities, then gives the member an eligibility for
 * one and a reservation in another. Activities are described by offsets from the present, so each
 * has the same state on whatever day the seed runs. They are stored first because the two later
 * calls refer to them by ID.
 */
import { DAY_MS, fromNow, HOUR_MS } from '../../domain/dates.ts';
import { STOCK_PICTURES } from '../../domain/pictures.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { hasRows } from './common.ts';
import { FIRST_INSTRUMENT, MEMBER } from './market.ts';

/** One activity in each state: active, scheduled, ended and paused. */
const ACTIVITIES = [
  {
    activityId: 'ACT-DEMO-001',
    stockCode: FIRST_INSTRUMENT,
    name: '名家书画限量拍卖专场',
    sortName: '书画艺术',
    sharePrice: '100.00',
    shareNum: 300,
    perAccountLimit: 10,
    startsIn: -DAY_MS,
    endsIn: 7 * DAY_MS,
    stockSource: '本地拍卖专场',
    listImage: STOCK_PICTURES.banner,
    patchInfo: '<p>本专场精选名家书画限量发售。活动数据仅用于本地测试，不涉及真实资金。</p>',
    buyKnow: '<p>每个账户最多预约 10 份。预约仅用于本地测试，不会扣划真实资金。</p>',
  },
  {
    activityId: 'ACT-DEMO-002',
    stockCode: 'DDD',
    name: '长城主题收藏预展',
    sortName: '主题收藏',
    sharePrice: '88.00',
    shareNum: 500,
    perAccountLimit: 0,
    startsIn: 2 * DAY_MS,
    endsIn: 10 * DAY_MS,
    stockSource: '本地预展活动',
    listImage: STOCK_PICTURES.goods,
  },
  {
    activityId: 'ACT-DEMO-003',
    stockCode: 'GGZXS',
    name: '经典瓷画拍卖回顾',
    sortName: '陶瓷艺术',
    sharePrice: '128.00',
    shareNum: 200,
    perAccountLimit: 0,
    startsIn: -10 * DAY_MS,
    endsIn: -2 * DAY_MS,
    stockSource: '本地历史活动',
    listImage: STOCK_PICTURES.banner,
  },
  {
    activityId: 'ACT-DEMO-004',
    stockCode: 'QMSHT',
    name: '清明上河图预约专场',
    sortName: '书画艺术',
    sharePrice: '168.00',
    shareNum: 180,
    perAccountLimit: 8,
    participationMode: 'DIRECTIONAL',
    startsIn: -6 * HOUR_MS,
    endsIn: 3 * DAY_MS,
    enabled: false,
    stockSource: '本地暂停活动',
    listImage: STOCK_PICTURES.goods,
  },
];

export function seedAuctionActivities(service: ExchangeService): boolean {
  // Any existing activity skips the whole section, including the eligibility and the reservation
  // below.
  if (hasRows(service, 'auction_activities')) return false;
  // The offsets are taken out of the record and replaced by moments in time: -DAY_MS and 7 *
  // DAY_MS become a day ago and a week ahead.
  for (const { startsIn, endsIn, ...activity } of ACTIVITIES) {
    service.upsertAuctionActivity({
      ...activity,
      startAt: fromNow(startsIn),
      endAt: fromNow(endsIn),
      descImage: STOCK_PICTURES.info,
    });
  }
  // This is the activity whose participationMode is DIRECTIONAL. The member's own maximum of 5 is
  // below its general limit of 8 per account.
  service.upsertAuctionEligibility({
    activityId: 'ACT-DEMO-004',
    fundAccount: MEMBER,
    maxQuantity: 5,
    note: '演示定向活动资格',
  });
  // Made in the activity that is running now. Three pieces stay within its limit of 10 per
  // account.
  service.createPreAuction({
    activityId: 'ACT-DEMO-001',
    fundAccount: MEMBER,
    tradeNum: 3,
    idempotencyKey: 'seed-pre-auction-demo-001',
  });
  return true;
}
