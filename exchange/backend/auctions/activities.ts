/*
 * Keeps auction activities: what is offered, at what price, in which period and to whom. Writes
 * check the input, store a row, read it back and publish the result, so callers and listeners get
 * the same view. Reads add order counts in SQL and then work out the state in code. That state
 * depends on the clock, so the same row can read differently from one call to the next without
 * being written.
 */
import { cutText } from '#runtime/text.ts';
import { ORDER_ACTIVE, ORDER_CANCELLED } from '../../shared/pre-auction-status.ts';
import { instrument } from '../accounts/instruments.ts';
import { Filter } from '../db/filter.ts';
import { queryList, queryNumber, queryOne, updateRows, upsertRow } from '../db/query.ts';
import type { AuctionActivityRow, ParticipationMode } from '../db/schema/auctions.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { normalizeActivityDateTime, nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { booleanFlag, isBlank, isOneOf, textOf, toFlag, trimmed, upperCased } from '../domain/input.ts';
import { nonNegativeInteger, positiveInteger, toMinorUnits } from '../domain/money.ts';
import { type PageInput, readPage, slicePage } from '../domain/paging.ts';
import { STOCK_PICTURES } from '../domain/pictures.ts';
import { makeId } from '../domain/record-numbers.ts';

// Paused and ended share a code: to a reader of the code alone, both are closed.
const ACTIVITY_STATES = {
  ACTIVE: { code: 1, label: '进行中' },
  SCHEDULED: { code: 2, label: '未开始' },
  ENDED: { code: 3, label: '已结束' },
  PAUSED: { code: 3, label: '已暂停' },
} as const;

type ActivityStateName = keyof typeof ACTIVITY_STATES;

/**
 * The stored row with the counts that ORDER_COUNTS adds to the query. They come from the orders
 * themselves, while trade_success_num is a counter stored on the activity.
 */
interface CountedActivity extends AuctionActivityRow {
  order_count: number;
  active_order_count: number;
  cancelled_order_count: number;
}

export interface AuctionActivityView extends CountedActivity {
  activity_status: number;
  activity_status_name: ActivityStateName;
  activity_status_label: string;
  remaining_num: number;
}

interface ListedAuctionActivity extends AuctionActivityView {
  otc_name: string;
}

export type AuctionActivityInput = Input<
  | 'activityId'
  | 'stockCode'
  | 'name'
  | 'sortName'
  | 'sharePrice'
  | 'shareNum'
  | 'startAt'
  | 'endAt'
  | 'listImage'
  | 'descImage'
  | 'patchInfo'
  | 'buyKnow'
  | 'stockSource'
  | 'participationMode'
  | 'perAccountLimit'
  | 'enabled'
>;

const PARTICIPATION_MODES: readonly ParticipationMode[] = ['OPEN', 'DIRECTIONAL'];

/**
 * Refers to the outer table as "a", so a query that uses it has to give auction_activities that
 * alias.
 */
const COUNT_ORDERS = 'SELECT COUNT(*) FROM pre_auction_orders WHERE activity_id = a.activity_id';

/**
 * The base query ends in its WHERE clause, so a further condition can be appended with AND.
 */
const ORDER_COUNTS = `
  (${COUNT_ORDERS}) AS order_count,
  (${COUNT_ORDERS} AND trade_status = ${ORDER_ACTIVE}) AS active_order_count,
  (${COUNT_ORDERS} AND trade_status = ${ORDER_CANCELLED}) AS cancelled_order_count`;

/** The legacy pages send an id with their address's "#" fragment still on it. */
export const readActivityId = (value: unknown): string => trimmed(textOf(value).split('#')[0]);

/**
 * The order of the checks decides: a disabled activity is paused whatever the time, and one that
 * has not begun is scheduled even if nothing is left. The start belongs to the period and the end
 * does not, so at exactly gmt_end the activity has ended.
 */
function stateName(activity: AuctionActivityRow, remaining: number): ActivityStateName {
  const now = Date.now();
  if (!activity.enabled) return 'PAUSED';
  if (now < Date.parse(activity.gmt_start)) return 'SCHEDULED';
  if (now >= Date.parse(activity.gmt_end) || remaining === 0) return 'ENDED';
  return 'ACTIVE';
}

/** The state is never stored: it follows from the flag, the clock and the quantity left. */
function auctionActivityStatus(activity: AuctionActivityRow) {
  // Kept from going below zero: with 10 offered and 12 recorded as taken, 0 remain, and the check
  // for exactly 0 still ends the activity.
  const remaining = Math.max(0, activity.share_num - activity.trade_success_num);
  const name = stateName(activity, remaining);
  return { ...ACTIVITY_STATES[name], name, remaining };
}

function publicAuctionActivity<Row extends CountedActivity>(activity: Row): Row & AuctionActivityView {
  const { code, name, label, remaining } = auctionActivityStatus(activity);
  return {
    ...activity,
    activity_status: code,
    activity_status_name: name,
    activity_status_label: label,
    remaining_num: remaining,
  };
}

export function auctionActivity({ db }: ExchangeContext, activityId: unknown): AuctionActivityView {
  const id = readActivityId(activityId);
  const sql = `SELECT a.*, ${ORDER_COUNTS} FROM auction_activities a WHERE a.activity_id = ?`;
  const activity = queryOne<CountedActivity>(db, sql, id);
  // Shows the cleaned id, or a marker when nothing was left of it.
  invariant(activity, 'AUCTION_ACTIVITY_NOT_FOUND', `拍卖活动 ${id || '(empty)'} 不存在`, 404);
  return publicAuctionActivity(activity);
}

export function listAuctionActivities(
  { db }: ExchangeContext,
  input: PageInput & Input<'status' | 'stockCode'> = {},
): ListedAuctionActivity[] {
  const wanted = upperCased(input.status) || 'ALL';
  // The state cannot be filtered in SQL because no column holds it, so all rows for the stock code
  // are loaded and judged first.
  const activities = queryList<CountedActivity & { otc_name: string }>(db, {
    select: `
      SELECT a.*, i.otc_name, ${ORDER_COUNTS}
      FROM auction_activities a
      JOIN instruments i ON i.stock_code = a.stock_code`,
    filter: new Filter().equalsIgnoringCase('a.stock_code', trimmed(input.stockCode)),
    orderBy: 'a.gmt_start DESC, a.activity_id DESC',
  })
    .map(publicAuctionActivity)
    .filter((activity) => wanted === 'ALL' || activity.activity_status_name === wanted);
  // Cut only after the state filter; paging in the query would give short or empty pages while
  // matches remained further on.
  return slicePage(activities, readPage(input, 100, 1000));
}

function readNewActivityId(value: unknown): string {
  // A missing id is replaced by a generated one, but one made of spaces counts as given, trims to
  // nothing and is refused.
  const id = trimmed(value || makeId('ACT'));
  invariant(id && id.length <= 80, 'INVALID_ACTIVITY_ID', '拍卖活动编号不能为空且不能超过 80 个字符');
  // Lookups stop at a "#", so such an activity could never be read back.
  invariant(!id.includes('#'), 'INVALID_ACTIVITY_ID', '拍卖活动编号不能包含 #');
  return id;
}

/** What is offered, when, and to whom. */
function readTerms(input: AuctionActivityInput) {
  // Prices are held in minor units: "50" becomes 5000, so eight pieces come to 40000.
  const price = toMinorUnits(input.sharePrice, 'sharePrice');
  invariant(price > 0, 'INVALID_ACTIVITY_PRICE', '拍卖活动价格必须大于 0');
  const quantity = positiveInteger(input.shareNum, 'shareNum');
  const start = normalizeActivityDateTime(input.startAt, 'startAt');
  const end = normalizeActivityDateTime(input.endAt, 'endAt');
  // Equal times are refused as well, since a period that excludes its end would then contain no
  // moment at all.
  invariant(end > start, 'INVALID_ACTIVITY_WINDOW', '拍卖活动结束时间必须晚于开始时间');
  const mode = upperCased(input.participationMode) || 'OPEN';
  invariant(isOneOf(PARTICIPATION_MODES, mode), 'INVALID_PARTICIPATION_MODE', '参与模式必须是 OPEN 或 DIRECTIONAL');
  return {
    share_price: price,
    share_num: quantity,
    gmt_start: start,
    gmt_end: end,
    participation_mode: mode,
    per_account_limit: nonNegativeInteger(
      input.perAccountLimit || 0,
      'INVALID_ACCOUNT_RESERVATION_LIMIT',
      '账户预约上限必须是非负整数',
    ),
  };
}

/**
 * None of these texts is refused: long ones are cut, and blank names, pictures and sources get a
 * default. patch_info and buy_know are neither trimmed nor replaced, so they may stay empty.
 */
const readPresentation = (input: AuctionActivityInput) => ({
  sort_name: cutText(trimmed(input.sortName), 100) || '艺术藏品',
  list_image: trimmed(input.listImage) || STOCK_PICTURES.banner,
  desc_image: trimmed(input.descImage) || STOCK_PICTURES.info,
  patch_info: cutText(textOf(input.patchInfo), 20_000),
  buy_know: cutText(textOf(input.buyKnow), 20_000),
  stock_source: cutText(trimmed(input.stockSource), 200) || '拍卖交易系统',
});

/**
 * Creates an activity or overwrites one with the same id. An update has to send the whole
 * activity, because an optional field left out goes back to its default instead of keeping its
 * stored value.
 */
export function upsertAuctionActivity(exchange: ExchangeContext, input: AuctionActivityInput): AuctionActivityView {
  const { db } = exchange;
  // A disabled instrument is accepted, so its activities can still be prepared or corrected. The
  // row takes its stock code from the instrument found, not from the input.
  const offered = instrument(exchange, trimmed(input.stockCode), { requireEnabled: false });
  const id = readNewActivityId(input.activityId);
  const name = trimmed(input.name || `${offered.otc_name}拍卖专场`);
  invariant(name, 'MISSING_ACTIVITY_NAME', '拍卖活动名称不能为空');
  const terms = readTerms(input);
  const reserved = queryNumber(db, 'SELECT trade_success_num FROM auction_activities WHERE activity_id = ?', id);
  // Only an update can fail here, as a new id has nothing reserved. With 4 reserved, a total of 3
  // is refused; 4 is accepted and leaves 0, so the activity then reads as ended.
  invariant(terms.share_num >= reserved, 'ACTIVITY_QUANTITY_BELOW_SOLD', '活动总量不能低于已预拍数量', 409);

  const now = nowIso();
  const row = {
    activity_id: id,
    stock_code: offered.stock_code,
    activity_name: name,
    ...terms,
    ...readPresentation(input),
    enabled: toFlag(booleanFlag(input.enabled)),
    created_at: now,
    updated_at: now,
  };
  // On an update the first created_at stays. The row leaves out trade_success_num, so editing the
  // terms does not reset what is already reserved.
  upsertRow<AuctionActivityRow>(db, 'auction_activities', row, { key: ['activity_id'], keep: ['created_at'] });
  // Read back because the row just written lacks the order counts and the derived state that the
  // view and the event need.
  const saved = auctionActivity(exchange, id);
  exchange.eventBus?.publish('auction.activity_updated', saved);
  return saved;
}

export function setAuctionActivityEnabled(
  exchange: ExchangeContext,
  { activityId, enabled }: Input<'activityId' | 'enabled'>,
): AuctionActivityView {
  // An upsert without the flag leaves the activity enabled. Here a blank is refused, so a
  // forgotten field cannot switch an activity on.
  invariant(!isBlank(enabled), 'MISSING_ACTIVITY_STATUS', '必须明确指定活动启用状态');
  updateRows<AuctionActivityRow>(
    exchange.db,
    'auction_activities',
    { enabled: toFlag(booleanFlag(enabled)), updated_at: nowIso() },
    { activity_id: readActivityId(activityId) },
  );
  // Refuses an id that is not found, so nothing is published for it.
  const changed = auctionActivity(exchange, activityId);
  exchange.eventBus?.publish('auction.activity_status_updated', changed);
  return changed;
}
