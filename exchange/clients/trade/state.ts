import type { RecordFilter } from '../../shared/record-filter.ts';
import type { FontSize } from '../shared/font-size.ts';
import type * as Answer from './answers.ts';

export const VIEW_NAMES = [
  'home',
  'market',
  'detail',
  'trade',
  'asset',
  'profile',
  'team',
  'discover',
  'auction',
  'venue',
  'reservations',
  'messages',
  'pickup',
  'settings',
  'funds',
  'returns',
  'statements',
  'records',
  'safety',
] as const;
export const DATE_PRESETS = ['7D', '30D', '90D', 'ALL', 'CUSTOM'] as const;
export const RECEIPT_TYPES = ['ENTRUST', 'TRADE', 'EXECUTION_BATCH'] as const;

export type ViewName = (typeof VIEW_NAMES)[number];
export type DatePreset = (typeof DATE_PRESETS)[number];
export type ReceiptType = (typeof RECEIPT_TYPES)[number];
export type Side = 'BUY' | 'SELL';
export type LiveStatus = 'CONNECTING' | 'POLLING' | 'LIVE' | 'RECONNECTING' | 'PAUSED';
export type RegionLevel = 'province' | 'city' | 'county' | 'street';
/** Region code to name. */
export type RegionCatalog = Record<string, string>;

export interface StockDetail {
  sellBook: Answer.Listing[];
  buyBook: Answer.Listing[];
  trades: Answer.Trade[];
  /** Daily closing prices, oldest first. */
  closes: number[];
  depth?: Answer.Depth;
  /** Why some of this could not be read. */
  suspension?: string;
}

export interface Verdict {
  allowed: boolean;
  blocking: { code: string; message: string }[];
}

/** A check that could not be made has a verdict and no figures. */
export type CheckResult<Figures> = Verdict & Partial<Omit<Figures, keyof Verdict>>;

export interface RecordExportReceipt {
  account: string;
  filename: string;
  count: number;
  total: number;
  truncated: boolean;
  size: number;
  sha256: string;
  filterSha256: string;
  exportedAt: string;
  period: string;
  scope: string;
}

export interface ReceiptSharePayload {
  type: ReceiptType;
  reference: string;
  title: string;
  url: string;
}

/** Everything that the screens show. Views draw from it; actions change it and then render. */
class State {
  /** The bound fund account; empty until the boot has found it. */
  account = '';
  fontSize: FontSize = 'comfortable';
  /** The loading mask is shown. */
  loading = false;

  // Navigation.
  view: ViewName = 'home';
  previousView: ViewName = 'market';
  /** Where a service page's back control leads. */
  returnView: ViewName = 'profile';
  /** Where the back control of an auction or a venue leads. */
  contentReturnView: ViewName = 'discover';

  // The core data, which every refresh reads anew.
  stocks: Answer.Stock[] = [];
  funds: Partial<Answer.Funds> = {};
  positions: Answer.Position[] = [];
  portfolio: Answer.Portfolio | null = null;
  /** The active orders only. */
  orders: Answer.Order[] = [];
  /** Those of the current business day. */
  trades: Answer.Trade[] = [];
  profile: Partial<Answer.Profile> = {};
  unread = 0;
  activities: Answer.Activity[] = [];
  schedule: Partial<Answer.Schedule> = {};
  watchlist: Answer.WatchlistItem[] = [];
  priceAlerts: Answer.PriceAlert[] = [];
  marketOverview: Partial<Answer.MarketOverview> = {};

  // Market.
  marketRankTab: 'ACTIVE' | 'GAINERS' | 'LOSERS' = 'ACTIVE';
  marketFilter: 'ALL' | 'FAVORITES' | 'ACTIVE' | 'RISE' | 'PRICE' = 'ALL';
  marketSearch = '';
  liveStream: { status: LiveStatus; lastRefreshAt: string; lastError?: string } = {
    status: 'CONNECTING',
    lastRefreshAt: '',
  };
  selectedCode = 'wuhu1';
  stockDetails = new Map<string, StockDetail>();

  // The trade form. Prices are yuan, as typed.
  tradeMode: Side = 'BUY';
  buyExecutionMode: 'SINGLE' | 'SWEEP' = 'SINGLE';
  sellExecutionMode: 'LIST' | 'SWEEP' = 'LIST';
  selectedOrderNo = '';
  tradeAmount = 1;
  sellAmount = 1;
  sellPrice = '';
  sweepMaxPrice = '';
  sweepMinPrice = '';
  tradePreflight: CheckResult<Answer.TradePreflight> | null = null;
  preflightLoading = false;
  sweepPreflight: CheckResult<Answer.SweepPreflight> | null = null;
  sweepPreflightLoading = false;

  // Assets.
  assetTab: 'POSITIONS' | 'ORDERS' | 'TRADES' = 'POSITIONS';
  assetVisible = true;

  // Records.
  orderHistory: Answer.TradingRecords['orders'] = [];
  recordTimeline: Answer.TradingTimelineItem[] = [];
  recordSummary: Partial<Answer.TradingRecordsSummary> = {};
  recordTab: RecordFilter['tab'] = 'ALL';
  recordDirectionFilter: RecordFilter['side'] = 'ALL';
  recordProofFilter: RecordFilter['proof'] = 'ALL';
  recordOrderFilter: RecordFilter['status'] = 'ALL';
  recordChartMetric: 'AMOUNT' | 'COUNT' = 'AMOUNT';
  recordSearch = '';
  recordDatePreset: DatePreset = '30D';
  recordStartDate = '';
  recordEndDate = '';
  /** The receipt that the route names. */
  recordReceiptType: ReceiptType | '' = '';
  recordReceiptRef = '';
  /** "type:reference" of the receipt last opened in the records view. */
  openedRecordReceiptKey = '';
  recordExportReceipt: RecordExportReceipt | null = null;
  /** Present while the share dialog is open. */
  receiptSharePayload: ReceiptSharePayload | null = null;

  // Funds and statements.
  fundFlows: Answer.FundFlow[] = [];
  fundTransfers: Answer.FundTransfer[] = [];
  bank: Partial<Answer.Bank> = {};
  fundTab: 'FLOWS' | 'TRANSFERS' = 'FLOWS';
  fundFilter: 'ALL' | 'TRADE' | 'TRANSFER' | 'FEE' = 'ALL';
  fundDatePreset: DatePreset = '30D';
  fundStartDate = '';
  fundEndDate = '';
  statementPreview: Partial<Answer.StatementPreview> = {};
  statements: Answer.Statement[] = [];

  // Returns, messages and pickup.
  eligibleReturns: Answer.EligibleReturn[] = [];
  returnHistory: Answer.PastReturn[] = [];
  returnTab: 'ELIGIBLE' | 'HISTORY' = 'ELIGIBLE';
  messages: Answer.Message[] = [];
  messageTab: 'ALL' | 'NEWS' | 'TRADE_SUCCESS' | 'APPLY_MESSAGE' | 'PERSONAL_MESSAGE' = 'ALL';
  pickupRecords: Answer.PickupRecord[] = [];
  pickupTab: 'AVAILABLE' | 'RECORDS' = 'AVAILABLE';

  // The address book and its editor.
  addresses: Answer.Address[] = [];
  regionCatalog: Record<'provinces' | 'cities' | 'counties' | 'streets', RegionCatalog> = {
    provinces: {},
    cities: {},
    counties: {},
    streets: {},
  };
  addressRegion: Record<RegionLevel, string> = { province: '', city: '', county: '', street: '' };

  // Auctions, venues and reservations.
  discoveryTab: 'AUCTIONS' | 'VENUES' = 'AUCTIONS';
  venues: Answer.Venue[] = [];
  selectedActivityId = '';
  activityDetail: Partial<Answer.ActivityDetail> = {};
  activityEligibility: Partial<Answer.ActivityEligibility> = {};
  preAuctionOrders: Answer.PreAuctionOrder[] = [];
  venueAppointments: Answer.VenueAppointment[] = [];
  reservationTab: 'PRE_AUCTION' | 'VENUE' = 'PRE_AUCTION';
  selectedVenueId = '';
  selectedHallId = '';
  selectedVenueSection = 'ALL';
  venueDetail: Partial<Answer.VenueDetail> = {};
  hallDetail: Partial<Answer.HallDetail> = {};
  venueSections: Answer.VenueSection[] = [];
  venueGoods: Answer.VenueGood[] = [];

  // Safety and team.
  tradingSafety: Partial<Answer.TradingSafety> = {};
  teamWorkspace: Answer.TeamWorkspaceAnswer | null = null;
  teamTab: 'OVERVIEW' | 'PEOPLE' | 'PERFORMANCE' | 'MANAGEMENT' = 'OVERVIEW';
}

export type { State };

export const state = new State();
