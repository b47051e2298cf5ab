/** The loaders of the service views. Each keeps what it had when a read fails. */

import { asNumber } from '../../shared/numbers.ts';
import type { TeamWorkspaceAnswer } from '../answers.ts';
import { dataOf, own, post, postForm } from '../api.ts';
import { fundDateRange, recordDateRange } from '../kit/period.ts';
import { state, type ViewName } from '../state.ts';

/**
 * Each type gets a request of its own in `loadMessages`, so adding one here adds a request.
 */
const OWN_MESSAGE_TYPES = ['PERSONAL_MESSAGE', 'APPLY_MESSAGE', 'TRADE_SUCCESS'];

/**
 * The list sits inside the first row of `data`, not in `data` itself. No row, or a row without a
 * list, gives an empty list.
 */
async function readAddresses() {
  return dataOf(await post('/314051.htm', own({ page_size: 1000 })))[0]?.list ?? [];
}

async function readPreAuctionOrders() {
  return dataOf(await post('/319225.htm', { tradeAccount: state.account }));
}

/**
 * Sends one request for each personal type and one for the announcements, at the same time, then
 * joins the answers into a single list. If one of them fails, the old messages stay.
 */
export async function loadMessages(): Promise<void> {
  const paging = { page_size: 100, current_page: 1 };
  const lists = await Promise.all([
    ...OWN_MESSAGE_TYPES.map((type) => post('/310960.htm', own({ type, ...paging }))),
    post('/310964.htm', { type: 'NEWS_ANNOUNCE', ...paging }),
  ]);
  // Newest first: with send times 100 and 200, comparing 200 to 100 gives 100 - 200 = -100, which
  // puts 200 in front. The sort works on the fresh array from `flatMap`, not on an answer.
  state.messages = lists.flatMap(dataOf).sort((one, other) => asNumber(other.gmtSendTime) - asNumber(one.gmtSendTime));
}

export async function loadPickupData(): Promise<void> {
  const [records, addresses] = await Promise.all([post('/619503.htm', own({ request_num: 1000 })), readAddresses()]);
  state.pickupRecords = dataOf(records);
  state.addresses = addresses;
}

export async function loadSettingsData(): Promise<void> {
  state.addresses = await readAddresses();
}

/**
 * Flows and transfers cover the same period, but the two routes take its ends under different
 * field names. Without a bank row the state gets an empty object, so views can read its fields
 * without a null check.
 */
export async function loadFundsData(): Promise<void> {
  const { start, end } = fundDateRange();
  const [flows, transfers, bank] = await Promise.all([
    post('/332251.htm', own({ search_start_date: start, search_end_date: end, request_num: 1000 })),
    post('/332250.htm', own({ start_date: start, end_date: end, request_num: 1000 })),
    post('/331157.htm', own()),
  ]);
  state.fundFlows = dataOf(flows);
  state.fundTransfers = dataOf(transfers);
  state.bank = dataOf(bank)[0] ?? {};
}

export async function loadReturnsData(): Promise<void> {
  const query = { stock_account: state.account, current_page_num: 1, request_num: 1000 };
  const [eligible, history] = await Promise.all([post('/331106.htm', query), post('/331108.htm', query)]);
  state.eligibleReturns = dataOf(eligible);
  state.returnHistory = dataOf(history);
}

async function loadStatementsData(): Promise<void> {
  const { preview, statements } = await post('/api/mobile/statements', own({ current_page_num: 1, request_num: 100 }));
  state.statementPreview = preview;
  state.statements = statements;
}

export async function loadRecordsData(): Promise<void> {
  const { start, end } = recordDateRange();
  // This route is sent dates without dashes: 2024-05-01 would go out as 20240501. `fundDateRange`
  // values are sent unchanged to their own routes.
  const period = { start_date: start.replaceAll('-', ''), end_date: end.replaceAll('-', '') };
  const { records } = await post('/api/mobile/trading-records', own({ ...period, request_num: 1000 }));
  state.orderHistory = records.orders;
  state.recordTimeline = records.timeline;
  state.recordSummary = records.summary;
}

/**
 * Pre-auction orders are also read by `loadAuctionData`, so either view brings the same state
 * field up to date.
 */
export async function loadReservationsData(): Promise<void> {
  const [orders, appointments] = await Promise.all([
    readPreAuctionOrders(),
    post('/api/mobile/venue-appointments', own({ page_size: 1000 })),
  ]);
  state.preAuctionOrders = orders;
  state.venueAppointments = dataOf(appointments);
}

async function loadDiscoveryData(): Promise<void> {
  state.venues = (await post('/314020.htm', { page_no: 1, page_size: 100 })).list;
}

/** The given activity, else the selected one, else the first. */
export async function loadAuctionData(activityId = state.selectedActivityId): Promise<void> {
  // The parameter's default covers only undefined; an empty id gets past it and falls to the first
  // activity here. The choice is stored before the reads, so it stands even when one of them
  // fails.
  state.selectedActivityId = activityId || (state.activities[0]?.activity_id ?? '');
  const activity_id = state.selectedActivityId;
  // With no activity to show, nothing is requested and the earlier detail is left alone.
  if (!activity_id) return;
  const [detail, eligibility, orders] = await Promise.all([
    post('/319221.htm', { activity_id }),
    post('/319222.htm', { activity_id, trade_account: state.account }),
    readPreAuctionOrders(),
  ]);
  state.activityDetail = detail;
  state.activityEligibility = dataOf(eligibility)[0] ?? {};
  state.preAuctionOrders = orders;
}

/** The selected venue and hall, else the first of each. */
export async function loadVenueData(): Promise<void> {
  // The venue list is needed only to pick a first venue, so it is skipped when one is already
  // selected or the list has been read.
  if (!state.selectedVenueId && state.venues.length === 0) await loadDiscoveryData();
  state.selectedVenueId ||= state.venues[0]?.id ?? '';
  const id = state.selectedVenueId;
  if (!id) return;

  const contents = { venue_id: id, page_no: 1, page_size: 100 };
  const [venue, sections, goods] = await Promise.all([
    post('/314021.htm', { id }),
    post('/314013.htm', contents),
    post('/314014.htm', contents),
  ]);
  state.venueDetail = venue;
  state.venueSections = dataOf(sections)[0]?.list ?? [];
  state.venueGoods = dataOf(goods)[0]?.list ?? [];

  // The halls are known only from the venue's answer, so the hall read cannot join the batch
  // above. A hall id left from another venue is not found and gives way to the first hall; a venue
  // without halls gets an empty id and an empty detail.
  const hall = venue.hall_list.find((candidate) => candidate.id === state.selectedHallId) ?? venue.hall_list[0];
  state.selectedHallId = hall?.id ?? '';
  state.hallDetail = hall ? await post('/314022.htm', { id: hall.id, fund_account: state.account }) : {};
  // A section chosen in another venue may not exist in this one, and keeping it would filter by an
  // id that matches no section here.
  if (!state.venueSections.some((section) => section.id === state.selectedVenueSection)) {
    state.selectedVenueSection = 'ALL';
  }
}

export async function loadSafetyData(): Promise<void> {
  state.tradingSafety = (await post('/api/mobile/trading-safety', own({ risk_limit: 20 }))).safety;
}

export async function loadTeamData(): Promise<void> {
  // The answer type is named by hand because `postForm` takes any path, whereas `post` accepts
  // only those typed in `MemberAnswers`.
  state.teamWorkspace = await postForm<TeamWorkspaceAnswer>('/api/mobile/team-workspace', own());
}

/**
 * Views without a row have no loader here. Loaders are called with no argument, so
 * `loadAuctionData` falls back to the selected activity.
 */
const SERVICE_LOADERS: Partial<Record<ViewName, () => Promise<void>>> = {
  team: loadTeamData,
  messages: loadMessages,
  pickup: loadPickupData,
  settings: loadSettingsData,
  funds: loadFundsData,
  returns: loadReturnsData,
  statements: loadStatementsData,
  records: loadRecordsData,
  reservations: loadReservationsData,
  discover: loadDiscoveryData,
  auction: loadAuctionData,
  venue: loadVenueData,
  safety: loadSafetyData,
};

export const hasOwnLoader = (view: ViewName) => view in SERVICE_LOADERS;

/**
 * Resolves without a request for a view that has no loader; a loader's rejection goes on to the
 * caller.
 */
export async function loadSecondary(view: ViewName): Promise<void> {
  await SERVICE_LOADERS[view]?.();
}
