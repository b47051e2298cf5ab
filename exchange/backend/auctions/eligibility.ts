/*
 * Answers whether an account may reserve in an auction activity and how much, and maintains the
 * whitelist rows that feed the answer. The entry points that take raw ids resolve them to an
 * activity and an account first, then eligibilityOf combines the whitelist row, the account's
 * active orders and the activity's own figures into one view. Listing and saving return that same
 * view, so they agree with a single lookup. Saving and deleting write before they publish, and
 * publishing is skipped when the exchange has no event bus.
 */
import { ORDER_ACTIVE } from '../../shared/pre-auction-status.ts';
import { account, statusAllows } from '../accounts/accounts.ts';
import { Filter } from '../db/filter.ts';
import { execute, queryList, queryNumber, queryOne, upsertRow } from '../db/query.ts';
import type { AccountRow } from '../db/schema/accounts.ts';
import type { AuctionEligibilityRow } from '../db/schema/auctions.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { booleanFlag, textField, toFlag, trimmed } from '../domain/input.ts';
import { nonNegativeInteger } from '../domain/money.ts';
import { type PageInput, readPage } from '../domain/paging.ts';
import { type AuctionActivityView, auctionActivity } from './activities.ts';

type EligibilityReason =
  | 'ACTIVITY_NOT_ACTIVE'
  | 'ACCOUNT_TRADING_RESTRICTED'
  | 'WHITELIST_ENTRY_DISABLED'
  | 'NOT_IN_WHITELIST'
  | 'ACCOUNT_LIMIT_REACHED'
  | 'ELIGIBLE';

/**
 * Derived from the return value of eligibilityOf, so a field added there also reaches the list,
 * the saved result and the published event.
 */
export type AuctionEligibility = ReturnType<typeof eligibilityOf>;

type EntryKey = Input<'activityId' | 'fundAccount'>;

interface Standing {
  activity: AuctionActivityView;
  member: AccountRow;
  entry: AuctionEligibilityRow | undefined;
  accountRemaining: number;
}

/**
 * Two placeholders, which callers must bind in this order: activity first, account second. The
 * text fits both tables because they use the same column names.
 */
const OF_ACCOUNT_IN_ACTIVITY = 'WHERE activity_id = ? AND fund_account = ?';

/**
 * The first failing check wins, so an account with several obstacles is told about one: activity
 * state, then trading status, then whitelist, then limit.
 */
function eligibilityReason({ activity, member, entry, accountRemaining }: Standing): EligibilityReason {
  if (activity.activity_status_name !== 'ACTIVE') return 'ACTIVITY_NOT_ACTIVE';
  if (!statusAllows(member.trading_status, 'BUY')) return 'ACCOUNT_TRADING_RESTRICTED';
  // Outside DIRECTIONAL mode a missing or disabled entry does not block the account.
  if (activity.participation_mode === 'DIRECTIONAL') {
    if (!entry) return 'NOT_IN_WHITELIST';
    if (!entry.enabled) return 'WHITELIST_ENTRY_DISABLED';
  }
  return accountRemaining > 0 ? 'ELIGIBLE' : 'ACCOUNT_LIMIT_REACHED';
}

/** Whether, and how much, the account may reserve in the activity right now. */
export function eligibilityOf({ db }: ExchangeContext, activity: AuctionActivityView, member: AccountRow) {
  const key = [activity.activity_id, member.fund_account];
  const entry = queryOne<AuctionEligibilityRow>(
    db,
    `SELECT * FROM auction_activity_eligibility ${OF_ACCOUNT_IN_ACTIVITY}`,
    ...key,
  );
  // Cancelled orders are left out of the sum, so cancelling gives the account its allowance back.
  const reserved = queryNumber(
    db,
    `SELECT SUM(trade_num) FROM pre_auction_orders ${OF_ACCOUNT_IN_ACTIVITY} AND trade_status = ${ORDER_ACTIVE}`,
    ...key,
  );
  // An entry's own limit holds even while the entry is disabled, and in an open activity too.
  const accountLimit = Math.min(
    entry?.max_quantity || activity.per_account_limit || activity.share_num,
    activity.share_num,
  );
  // A limit of 0 falls through to the next one. With max_quantity 0, per_account_limit 500 and
  // share_num 300 the limit is 300, and 120 reserved leaves 180. The floor of 0 matters when a
  // limit is lowered afterwards: limit 100 with 150 reserved gives 0, not -50.
  const accountRemaining = Math.max(0, accountLimit - reserved);
  const reason = eligibilityReason({ activity, member, entry, accountRemaining });
  // trade_num is the smaller of what the activity and the account have left: 50 and 180 give 50.
  // It is worked out apart from reason, so it can be above 0 while can_buy is false.
  return {
    activity_id: activity.activity_id,
    activity_name: activity.activity_name,
    fund_account: member.fund_account,
    user_name: member.user_name,
    participation_mode: activity.participation_mode,
    directional: activity.participation_mode === 'DIRECTIONAL',
    can_buy: reason === 'ELIGIBLE',
    trade_num: Math.min(activity.remaining_num, accountRemaining),
    reserved_num: reserved,
    account_limit: accountLimit,
    account_remaining: accountRemaining,
    activity_remaining: activity.remaining_num,
    whitelist_entry: Boolean(entry),
    whitelist_enabled: Boolean(entry?.enabled),
    configured_max_quantity: entry?.max_quantity ?? 0,
    note: entry?.note ?? '',
    reason,
  };
}

const findParties = (exchange: ExchangeContext, { activityId, fundAccount }: EntryKey) => ({
  activity: auctionActivity(exchange, activityId),
  member: account(exchange, trimmed(fundAccount)),
});

export function auctionEligibility(exchange: ExchangeContext, input: EntryKey): AuctionEligibility {
  const { activity, member } = findParties(exchange, input);
  return eligibilityOf(exchange, activity, member);
}

export function listAuctionEligibility(
  exchange: ExchangeContext,
  input: PageInput & Input<'activityId' | 'query'> = {},
): AuctionEligibility[] {
  // Fetches just the two keys of a page of entries. The joins serve the name search and also drop
  // entries whose activity or account row is gone. The ids in the sort break ties between equal
  // update times, which keeps paging steady.
  const entries = queryList<EntryKey>(exchange.db, {
    select: `
      SELECT e.activity_id AS activityId, e.fund_account AS fundAccount
      FROM auction_activity_eligibility e
      JOIN auction_activities a ON a.activity_id = e.activity_id
      JOIN accounts u ON u.fund_account = e.fund_account`,
    filter: new Filter()
      .equals('e.activity_id', trimmed(input.activityId))
      .search(['e.fund_account', 'a.activity_name', 'u.user_name'], textField(input.query, '', 100)),
    orderBy: 'e.updated_at DESC, e.activity_id, e.fund_account',
    page: readPage(input, 100, 1000),
  });
  // Runs the full calculation per entry, so the cost grows with the page size.
  return entries.map((entry) => auctionEligibility(exchange, entry));
}

export function upsertAuctionEligibility(
  exchange: ExchangeContext,
  input: EntryKey & Input<'maxQuantity' | 'enabled' | 'note'>,
): AuctionEligibility {
  const { activity, member } = findParties(exchange, input);
  const now = nowIso();
  // A missing or empty maxQuantity is stored as 0, which eligibilityOf reads as having no limit of
  // its own, not as a ban.
  const row: AuctionEligibilityRow = {
    activity_id: activity.activity_id,
    fund_account: member.fund_account,
    max_quantity: nonNegativeInteger(
      input.maxQuantity || 0,
      'INVALID_ELIGIBILITY_LIMIT',
      '白名单预约上限必须是非负整数',
    ),
    enabled: toFlag(booleanFlag(input.enabled)),
    note: textField(input.note),
    created_at: now,
    updated_at: now,
  };
  // An activity and account pair has one row, so saving again updates it, and keep preserves the
  // first created_at.
  upsertRow<AuctionEligibilityRow>(exchange.db, 'auction_activity_eligibility', row, {
    key: ['activity_id', 'fund_account'],
    keep: ['created_at'],
  });
  // Calculated after the write, so the result and the event carry the new limit and flag.
  const eligibility = eligibilityOf(exchange, activity, member);
  exchange.eventBus?.publish('auction.eligibility_updated', eligibility);
  return eligibility;
}

/** Takes the account off the whitelist. What it has already reserved stays reserved. */
export function deleteAuctionEligibility(exchange: ExchangeContext, input: EntryKey) {
  const { activity, member } = findParties(exchange, input);
  const { changes } = execute(
    exchange.db,
    `DELETE FROM auction_activity_eligibility ${OF_ACCOUNT_IN_ACTIVITY}`,
    activity.activity_id,
    member.fund_account,
  );
  // Zero deleted rows means the account had no entry, so a second delete fails with 404 and
  // publishes nothing.
  invariant(changes, 'AUCTION_ELIGIBILITY_NOT_FOUND', '活动资格记录不存在', 404);
  const deletion = { activity_id: activity.activity_id, fund_account: member.fund_account, deleted: true };
  exchange.eventBus?.publish('auction.eligibility_deleted', deletion);
  return deletion;
}
