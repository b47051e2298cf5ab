/** Names for the parts of the backend's answers that the client keeps or passes around. */
import type { MemberAnswers, MemberRow, TeamAnswers } from '../../backend/api/answers.ts';

/**
 * Names only these fields of a quote row, so code typed with Stock cannot read another field until
 * it is added here. A full row still fits, since it has all of them.
 */
export type Stock = Pick<
  MemberRow<'/310981.htm'>,
  | 'stock_code'
  | 'stock_name'
  | 'otc_name'
  | 'last_price'
  | 'match_price'
  | 'close_price'
  | 'open_price'
  | 'high_price'
  | 'low_price'
  | 'change_price'
  | 'business_amount'
  | 'status'
>;
export type Schedule = MemberRow<'/310982.htm'>;
export type MarketOverview = MemberAnswers['/api/mobile/market-overview']['overview'];
export type Depth = MemberAnswers['/api/mobile/market-depth']['depth'];
export type Listing = MemberRow<'/310979.htm'>;
/**
 * Indexing with number gives the type of one entry of the list, so it follows the answer's type
 * without being written out again.
 */
export type WatchlistItem = MemberAnswers['/api/mobile/watchlist']['items'][number];
export type PriceAlert = MemberAnswers['/api/mobile/price-alerts']['alerts'][number];

export type Funds = MemberRow<'/310984.htm'>;
/**
 * The whole answer rather than one field of it. Its positions list supplies one half of the
 * Position union.
 */
export type Portfolio = MemberAnswers['/api/mobile/portfolio'];
/** The plain position list, which stands in for a missing portfolio, has no valuation. */
export type Position = MemberRow<'/619008.htm'> | Portfolio['positions'][number];
export type PositionDetail = MemberAnswers['/api/mobile/positions/detail']['detail'];
export type Order = MemberRow<'/619005.htm'>;
export type Trade = MemberRow<'/619007.htm'>;

export type TradePreflight = MemberAnswers['/api/mobile/trade/preflight']['preflight'];
/**
 * Taken from the continuous route's own preflight, so its fields may differ from those of
 * TradePreflight.
 */
export type SweepPreflight = MemberAnswers['/api/mobile/trade/continuous/preflight']['preflight'];
export type Execution = MemberAnswers['/api/mobile/trade/continuous']['execution'];
export type EntrustReceipt = MemberAnswers['/api/mobile/entrusts/receipt']['receipt'];
export type TradeReceipt = MemberAnswers['/api/mobile/trades/receipt']['receipt'];

export type TradingRecords = MemberAnswers['/api/mobile/trading-records']['records'];
/**
 * Derived through TradingRecords, as is the summary, so that the route is named once and a change
 * to its records reaches all three types.
 */
export type TradingTimelineItem = TradingRecords['timeline'][number];
export type TradingRecordsSummary = TradingRecords['summary'];
export type TradingSafety = MemberAnswers['/api/mobile/trading-safety']['safety'];

export type FundFlow = MemberRow<'/332251.htm'>;
export type FundFlowReceipt = MemberAnswers['/api/mobile/fund-flows/receipt']['receipt'];
export type FundTransfer = MemberRow<'/332250.htm'>;
export type Bank = MemberRow<'/331157.htm'>;
export type Statement = MemberAnswers['/api/mobile/statements']['statements'][number];
/**
 * Comes in the same answer as the statements list, but as a field beside it, not as an entry of
 * it.
 */
export type StatementPreview = MemberAnswers['/api/mobile/statements']['preview'];
export type EligibleReturn = MemberRow<'/331106.htm'>;
export type PastReturn = MemberRow<'/331108.htm'>;
export type ReturnReceipt = MemberAnswers['/api/mobile/returns/receipt']['receipt'];

export type Profile = MemberRow<'/619820.htm'>;
export type Message = MemberRow<'/310960.htm'>;
export type PickupRecord = MemberRow<'/619503.htm'>;
/**
 * Here the row itself holds a list, and an address is one entry of that list, not the row.
 */
export type Address = MemberRow<'/314051.htm'>['list'][number];

export type Activity = MemberRow<'/319220.htm'>;
export type ActivityDetail = MemberAnswers['/319221.htm'];
export type ActivityEligibility = MemberRow<'/319222.htm'>;
export type PreAuctionOrder = MemberRow<'/319225.htm'>;
/**
 * The list sits directly on this answer, so no MemberRow is needed, unlike for VenueSection and
 * VenueGood.
 */
export type Venue = MemberAnswers['/314020.htm']['list'][number];
export type VenueDetail = MemberAnswers['/314021.htm'];
export type HallDetail = MemberAnswers['/314022.htm'];
export type HallSession = HallDetail['session_list'][number];
export type VenueSection = MemberRow<'/314013.htm'>['list'][number];
export type VenueGood = MemberRow<'/314014.htm'>['list'][number];
export type VenueAppointment = MemberRow<'/api/mobile/venue-appointments'>;

/**
 * The key carries the method as well as the path, unlike the member routes above.
 */
export type TeamWorkspaceAnswer = TeamAnswers['POST /api/mobile/team-workspace'];
/**
 * Extract keeps only the variant whose available is true, and the workspace type is read from that
 * one. Code that holds the answer should check available before it treats the workspace as
 * present.
 */
export type TeamWorkspace = Extract<TeamWorkspaceAnswer, { available: true }>['workspace'];
export type TeamGoal = TeamWorkspace['goal_forecast']['goals'][number];
