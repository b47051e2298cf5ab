import type { HealthRecord } from '../../../backend/api/health.ts';
import type { TeamWorkspace } from '../../../backend/team/workspace/bootstrap.ts';
import type { Query } from '../../shared/requests.ts';
import type { FormType } from '../forms/catalogue.ts';
import type { ExplainedAnswer } from '../views/duty/checklist-answers.ts';
import type { Answer } from './api.ts';
import type { ViewId } from './roles.ts';

export type State = Answer<'GET /api/admin/state'>;
export type VenueCenter = Answer<'GET /api/admin/venue-center'>;
export type MarketSnapshot = Answer<'GET /api/admin/market/:stockCode'>;
export type Administrator = Answer<'GET /api/admin/me'>;

/** One record of a list of the state, as in `StateRow<'accounts'>`. */
export type StateRow<List extends Exclude<keyof State, 'regions'>> = State[List] extends (infer Row)[] ? Row : never;
export type VenueRow<List extends Exclude<keyof VenueCenter, 'summary'>> = VenueCenter[List] extends (infer Row)[]
  ? Row
  : never;

/** What a full load brings. The optional records are absent until the first load has succeeded. */
export interface Loaded {
  state: State;
  executionBatchAudit?: Answer<'GET /api/admin/execution-batches'>;
  venueCenter: VenueCenter;
  audit?: Answer<'GET /api/admin/audit'>;
  auctionAudit?: Answer<'GET /api/admin/auction-audit'>;
  logisticsAudit?: Answer<'GET /api/admin/logistics-audit'>;
  returnAudit?: Answer<'GET /api/admin/return-audit'>;
  operatingReport?: Answer<'GET /api/admin/operating-report'>;
  riskDashboard?: Answer<'GET /api/admin/risk-dashboard'>;
  teamCenter?: Answer<'GET /api/admin/team-center'>;
  settlementCenter?: Answer<'GET /api/admin/settlement-center'>;
  /** Taken whatever the status of its answer, so it may be an error body without any of these fields. */
  health?: Partial<HealthRecord>;
  auditCenter?: Answer<'GET /api/admin/audit-center'>;
  riskEvents: Answer<'GET /api/admin/risk-events'>;
  ledgerAudit?: Answer<'GET /api/admin/ledger-audit'>;
  ledgerEntries: Answer<'GET /api/admin/ledger'>;
  fundFlows: Answer<'GET /api/admin/fund-flows'>;
  fundTransfers: Answer<'GET /api/admin/fund-transfers'>;
  adminMessages: Answer<'GET /api/admin/messages'>;
  reconciliations: Answer<'GET /api/admin/reconciliations'>;
  settlements: Answer<'GET /api/admin/settlements'>;
  approvals: Answer<'GET /api/admin/approvals'>;
  tradingCalendar: Answer<'GET /api/admin/trading-calendar'>;
  backups: Answer<'GET /api/admin/backups'>;
  workItems: Answer<'GET /api/admin/work-items'>;
  shiftSchedules: Answer<'GET /api/admin/shift-schedules'>;
  shiftScheduleMembers: Answer<'GET /api/admin/shift-schedules/members'>;
  shiftHandovers: Answer<'GET /api/admin/shift-handovers'>;
  handoverReceivers: Answer<'GET /api/admin/shift-handovers/receivers'>;
  /** Absent while nobody is signed in. */
  me?: Administrator;
  adminUsers: Administrator[];
  operationalAlerts: Answer<'GET /api/admin/alerts'>;
  requestMetrics?: Answer<'GET /api/admin/metrics'>;
  outboxEvents: Answer<'GET /api/admin/outbox'>;
}

/** The records that the forms act on. A form whose selection is empty makes a new record. */
export interface FormSelections {
  selectedBookOrder?: MarketSnapshot['buyBook'][number];
  selectedAccount?: StateRow<'accounts'>;
  selectedCustomer?: StateRow<'customerProfiles'>;
  selectedAddress?: StateRow<'customerAddresses'>;
  selectedPickup?: StateRow<'pickupApplications'>;
  selectedShipment?: StateRow<'logisticsShipments'>;
  selectedActivity?: StateRow<'auctionActivities'>;
  selectedEligibility?: StateRow<'auctionEligibility'>;
  selectedPreAuction?: StateRow<'preAuctionOrders'>;
  selectedVenue?: VenueRow<'venues'>;
  selectedHall?: VenueRow<'halls'>;
  selectedVenueSession?: VenueRow<'sessions'>;
  selectedVenueGood?: VenueRow<'goods'>;
  selectedAdminUser?: Administrator;
  selectedShiftSchedule?: Loaded['shiftSchedules'][number] | Answer<'GET /api/admin/shift-schedules/:scheduleNo'>;
}

/** What the team view holds between a preview and its command. */
interface TeamDrafts {
  teamNetworkSelectedMemberId?: string;
  /** Its key is made with it, so that a repeated move is a new command and a retry is not. */
  teamNetworkPreview?: Answer<'POST /api/admin/team-network/preview'> & { idempotencyKey: string };
  teamDividendPreview?: Answer<'POST /api/admin/team-dividend/preview'>;
  /** The payout form holds unsaved edits, which a refresh must leave alone. */
  teamDividendEdited?: boolean;
  selectedTeamMember?: TeamWorkspace['members'][number];
}

export interface Store extends Loaded, FormSelections, TeamDrafts {
  view: ViewId;
  /** The form that was opened last. */
  formType?: FormType;

  market?: MarketSnapshot;
  selectedStock?: string;
  /** The filters that `executionBatchAudit` was read with. */
  executionAuditQuery: Query;
  selectedExecutionBatch?: string;

  selectedApproval?: Loaded['approvals'][number];
  selectedWorkItem?: Answer<'GET /api/admin/work-items/:workNo'>;
  /** Ticked for a bulk claim, in the order of ticking. */
  selectedWorkItemNos: Set<string>;
  selectedHandover?: Answer<'GET /api/admin/shift-handovers/:handoverNo'>;
  pendingChecklistAnswer?: ExplainedAnswer;

  selectedSettlementNo: string;
  selectedStatementNo?: string;
  selectedAuditEvent?: Answer<'GET /api/admin/audit-center'>['events'][number];
}

/** Stands for the current day's trial settlement, which has no number yet. */
export const SETTLEMENT_PREVIEW = 'PREVIEW';

function emptyState(): State {
  return {
    accounts: [],
    customerProfiles: [],
    customerAddresses: [],
    regions: {},
    instruments: [],
    auctionActivities: [],
    auctionEligibility: [],
    preAuctionOrders: [],
    pickupApplications: [],
    logisticsShipments: [],
    positions: [],
    entrusts: [],
    trades: [],
    tradeReturns: [],
    returnEligibility: [],
  };
}

function emptyVenueCenter(): VenueCenter {
  const summary = {
    venue_count: 0,
    active_venue_count: 0,
    hall_count: 0,
    session_count: 0,
    goods_count: 0,
    reserved_count: 0,
    checked_in_count: 0,
    cancelled_count: 0,
    capacity: 0,
  };
  return { venues: [], halls: [], sessions: [], sections: [], goods: [], appointments: [], summary };
}

export function createStore(): Store {
  return {
    view: 'dashboard',
    state: emptyState(),
    venueCenter: emptyVenueCenter(),
    riskEvents: [],
    ledgerEntries: [],
    fundFlows: [],
    fundTransfers: [],
    adminMessages: [],
    reconciliations: [],
    settlements: [],
    approvals: [],
    tradingCalendar: [],
    backups: [],
    workItems: [],
    shiftSchedules: [],
    shiftScheduleMembers: [],
    shiftHandovers: [],
    handoverReceivers: [],
    adminUsers: [],
    operationalAlerts: [],
    outboxEvents: [],
    executionAuditQuery: {},
    selectedWorkItemNos: new Set(),
    selectedSettlementNo: SETTLEMENT_PREVIEW,
  };
}
