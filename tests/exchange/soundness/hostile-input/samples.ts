import { MEMBER } from '../../requests.ts';

/**
 * A valid request for each command, so that a spoilt field meets the code that reads it and not an earlier refusal.
 * A name with a colon is a path parameter, and an undefined field is one that only an attack sends.
 */

/** A value that is read from the store just before each request. */
export class Stored {
  constructor(readonly sql: string) {}
}

export type Sample = Record<string, unknown>;
type Samples = Record<string, Sample>;

const newest = (column: string, table: string, condition = '1') =>
  new Stored(`SELECT ${column} FROM ${table} WHERE ${condition} ORDER BY rowid DESC LIMIT 1`);

const optional = (names: string): Sample => Object.fromEntries(names.split(/\s+/).map((name) => [name, undefined]));

const OWN = `fund_account = '${MEMBER}'`;
const ROOT_GOAL = "leader_id = 'TL1000'";
const OFFER = newest('entrust_no', 'entrusts', `stock_code = 'KVTC' AND side = 'SELL' AND remaining_amount > 0`);
const OWN_ORDER = newest('entrust_no', 'entrusts', `${OWN} AND remaining_amount > 0`);
const ANY_ORDER = newest('entrust_no', 'entrusts', 'remaining_amount > 0');
const PURCHASE = newest('business_no', 'trades', 'business_no NOT IN (SELECT business_no FROM trade_returns)');
const PICKUP = newest('pickup_no', 'pickup_applications');
const ADDRESS_ID = newest('id', 'customer_addresses', OWN);
const RESERVATION = newest('pre_auction_no', 'pre_auction_orders');
const APPOINTMENT = newest('appointment_no', 'venue_appointments');
const APPROVAL = newest('request_no', 'admin_approval_requests', "status = 'PENDING'");
const WORK_ITEM = newest('work_no', 'admin_work_items');
const SHIFT = newest('schedule_no', 'admin_shift_schedules');
const HANDOVER = newest('handover_no', 'admin_shift_handovers');

const REASON = '按客户的书面要求办理';
const MOBILE = '13800001001';
const NEXT_WEEK = '2026-03-18T02:00:00.000Z';
const HOLDING = { fundAccount: MEMBER, stockCode: 'KVTC' };
const REGION = { provinceCode: '310000', cityCode: '310100', countyCode: '310115' };
const ADDRESS = {
  contactor: '林先生',
  tel: MOBILE,
  address: '世纪大道',
  ...REGION,
  districtCode: '310115004',
  isDefault: true,
};
const PROFILE = {
  personName: '林先生',
  ...optional('mobile certNo bankAccount provinceCode personAddress profileStatus'),
};
const LISTED = optional('id sortOrder enabled');
const SWEEP = { stock_code: 'KVTC', amount: 1, max_level_price: '67.50', ...optional('min_level_price plan_hash') };
const SCHEME = { rates: [650, 450, 300, 150], config: { payout_cap_bp: 900 } };

const PICKUP_APPLICATION = {
  otc_code: 'KVTC',
  occur_amount: 1,
  picking_type: 'DISPATCH',
  picking_date: '20260318',
  picking_address: '世纪大道',
  picking_name: '林先生',
  phone_code: MOBILE,
  ...optional('id_card remark'),
};

const memberTrading: Samples = {
  'POST /619003.htm': {
    otc_code: 'KVTC',
    entrust_amount: 1,
    entrust_price: '66.00',
    otc_prop: 1,
    ...optional('anonymous protocol_id idempotency_key fund_account'),
  },
  'POST /619004.htm': { entrust_no: OWN_ORDER },
  'POST /310971.htm': {
    stock_code: 'KVTC',
    entrust_no: OFFER,
    entrust_amount: 1,
    entrust_bs: 2,
    level_price: undefined,
  },
  'POST /310973.htm': { ...SWEEP, entrust_bs: 2 },
  'POST /api/mobile/trade/continuous/preflight': { ...SWEEP, side: 'BUY' },
  'POST /api/mobile/trade/preflight': {
    stock_code: 'KVTC',
    side: 'BUY',
    amount: 1,
    price: '66.00',
    entrust_no: undefined,
  },
  'POST /619001.htm': { otc_code: 'KVTC', entrust_price: '66.00' },
  'POST /331107.htm': { buy_id: PURCHASE, ...optional('stock_code buy_amount') },
  'POST /333000.htm': { transfer_direction: 1, occur_balance: '1.00', ...optional('terminal remark') },
  'POST /619501.htm': PICKUP_APPLICATION,
  'POST /api/mobile/pickups/cancel': { pickup_no: PICKUP, reason: REASON },
};

const memberServices: Samples = {
  'POST /319223.htm': { activity_id: 'ACT-DEMO-001', trade_num: 1, paid_account: undefined },
  'POST /api/mobile/pre-auction/cancel': { pre_auction_no: RESERVATION, reason: REASON },
  'POST /314023.htm': { id: 'SESSION-DEMO-002' },
  'POST /api/mobile/venue-appointments/cancel': { appointment_no: APPOINTMENT, reason: REASON },
  'POST /api/mobile/watchlist/toggle': { stock_code: 'KVTC', favorite: true },
  'POST /api/mobile/price-alerts/set': { stock_code: 'KVTC', direction: 'ABOVE', target_price: '70.00' },
  'POST /api/mobile/price-alerts/cancel': { alert_no: newest('alert_no', 'price_alerts') },
  'POST /2001808208.htm': { ...PROFILE, userId: undefined },
  'POST /314052.htm': ADDRESS,
  'POST /314053.htm': { id: ADDRESS_ID, ...ADDRESS },
  'POST /api/mobile/team-alerts/:alertNo/status': {
    ':alertNo': 'TA-20260829-003',
    status: 'ACKNOWLEDGED',
    note: REASON,
  },
};

const desk: Samples = {
  'POST /api/admin/entrusts': {
    ...HOLDING,
    amount: 1,
    price: '66.00',
    otcProp: 1,
    ...optional('anonymous protocolId'),
  },
  'POST /api/admin/delist': {
    ...HOLDING,
    entrustNo: OFFER,
    amount: 1,
    entrustBs: 2,
    ...optional('levelPrice request_id'),
  },
  'POST /api/admin/entrusts/:entrustNo/cancel': { ':entrustNo': ANY_ORDER, fundAccount: undefined },
  'POST /api/admin/fund-transfers': { fundAccount: MEMBER, direction: 'DEPOSIT', amount: '1.00', remark: REASON },
  'POST /api/admin/returns': { fundAccount: MEMBER, buyId: PURCHASE, ...optional('stockCode amount') },
  'POST /619501.htm': PICKUP_APPLICATION,
  'POST /api/admin/pickups/:pickupNo/status': { ':pickupNo': PICKUP, status: 'APPROVED', note: REASON },
  'POST /api/admin/logistics': {
    pickupNo: newest('pickup_no', 'pickup_applications', "status = 'APPROVED'"),
    ...optional('courierNo carrierCode carrierName recipientName recipientMobile shippingAddress'),
  },
  'POST /api/admin/logistics/:courierNo/events': {
    ':courierNo': newest('courier_no', 'logistics_shipments'),
    eventStatus: '运输中',
    ...optional('eventTime location shippingStatus'),
  },
  'POST /api/admin/messages': {
    type: 'PERSONAL_MESSAGE',
    fundAccount: MEMBER,
    subject: '通知',
    text: REASON,
    referenceNo: 'R',
  },
  'POST /api/admin/customers/:fundAccount': { ':fundAccount': MEMBER, ...PROFILE },
  'POST /api/admin/customer-addresses': { fundAccount: MEMBER, ...ADDRESS },
  'POST /api/admin/customer-addresses/:id': { ':id': ADDRESS_ID, fundAccount: undefined, ...ADDRESS },
  'POST /api/admin/accounts/:fundAccount/trading-status': {
    ':fundAccount': 'DEMOBUY2',
    status: 'SELL_ONLY',
    reason: REASON,
  },
};

const catalogue: Samples = {
  'POST /api/admin/venues': {
    name: '新馆',
    ...LISTED,
    ...optional('picUrl address introduction businessHours contactPhone'),
  },
  'POST /api/admin/exhibition-halls': { venueId: 'VENUE-DEMO-001', name: '新厅', ...LISTED, description: REASON },
  'POST /api/admin/venue-sessions': {
    hallId: 'HALL-DEMO-001',
    name: '早场',
    startTime: '09:00',
    endTime: '10:00',
    capacity: 5,
    ...LISTED,
  },
  'POST /api/admin/venue-goods': {
    id: 'VGOOD-DEMO-001',
    venueId: 'VENUE-DEMO-001',
    sessionId: 'SESSION-DEMO-001',
    sectionName: '书画珍品',
    stockCode: 'wuhu1',
    applyPrice: '100.00',
    ...optional('sectionId boothNo sortOrder'),
  },
  'POST /api/admin/venue-appointments/:appointmentNo/status': {
    ':appointmentNo': APPOINTMENT,
    status: 'CANCELLED',
    reason: REASON,
  },
  'POST /api/admin/auction-activities': {
    activityId: 'ACT-DEMO-002',
    stockCode: 'DDD',
    name: '新专场',
    sharePrice: '88.00',
    shareNum: 10,
    startAt: '2026-03-10T02:00:00.000Z',
    endAt: NEXT_WEEK,
    ...optional('sortName listImage patchInfo participationMode perAccountLimit enabled'),
  },
  'POST /api/admin/auction-eligibility': {
    activityId: 'ACT-DEMO-004',
    fundAccount: MEMBER,
    maxQuantity: 2,
    note: REASON,
  },
  'POST /api/admin/pre-auction-orders/:preAuctionNo/cancel': { ':preAuctionNo': RESERVATION, reason: REASON },
  'POST /api/admin/instruments': {
    stockCode: 'DDD',
    name: '长城',
    lastPrice: '88.00',
    ...optional('commissionRate minFee otcPercent maxOrderAmount enabled'),
  },
};

const control: Samples = {
  'POST /api/admin/users': {
    username: 'olga',
    role: 'OPERATOR',
    apiKey: 'a-key-of-her-own',
    ...optional('displayName enabled'),
  },
  'POST /api/admin/trading-calendar': {
    businessDate: '2026-03-18',
    isOpen: true,
    ...optional('name sessionStart sessionEnd'),
  },
  'POST /api/admin/reconcile': { businessDate: '20260311' },
  'POST /api/admin/market-control': optional('tradingEnabled allowWeekends sessionStart sessionEnd timezone'),
  'POST /api/admin/accounts': { fundAccount: 'NEW1', userName: '新客户', balance: '1.00', idempotencyKey: undefined },
  'POST /api/admin/positions': { ...HOLDING, amount: 1, costPrice: '66.00' },
  'POST /api/admin/settlements/close': { businessDate: '2026-03-11' },
  'POST /api/admin/approvals/:requestNo/reject': { ':requestNo': APPROVAL, note: REASON },
};

const duties: Samples = {
  'POST /api/admin/work-items': {
    title: '核对凭证',
    ...optional('category priority ownerRole referenceType referenceNo description dueAt'),
  },
  'POST /api/admin/work-items/bulk-claim': { workNos: [WORK_ITEM] },
  'POST /api/admin/work-items/:workNo/notes': { ':workNo': WORK_ITEM, note: REASON },
  'PATCH /api/admin/work-items/:workNo': {
    ':workNo': WORK_ITEM,
    priority: 'P0',
    ...optional('status claim assignee ownerRole dueAt resolution'),
  },
  'POST /api/admin/shift-schedules': {
    shiftLabel: '白班',
    // Each shift begins where the last one ends, or all but the first would be refused as overlapping.
    startAt: new Stored("SELECT IFNULL(MAX(end_at), '2026-03-11T02:00:00.000Z') FROM admin_shift_schedules"),
    endAt: new Stored(`
      SELECT strftime('%Y-%m-%dT%H:%M:%fZ', IFNULL(MAX(end_at), '2026-03-11T02:00:00.000Z'), '+1 hour')
      FROM admin_shift_schedules`),
    ...optional('ownerRole shiftCode assignee backupUsername notes shiftDate'),
  },
  'POST /api/admin/shift-schedules/:scheduleNo/checklist/:itemId': {
    ':scheduleNo': newest('schedule_no', 'admin_shift_schedules', "start_at = '2026-03-11T02:00:00.000Z'"),
    ':itemId': 1,
    result: 'ISSUE',
    note: REASON,
    ...optional('status priority'),
  },
  'POST /api/admin/shift-schedules/:scheduleNo/status': { ':scheduleNo': SHIFT, status: 'CANCELLED', note: REASON },
  'POST /api/admin/shift-handovers': {
    shiftLabel: '白班',
    summary: REASON,
    ...optional('scheduleNo ownerRole shiftCode toUsername'),
  },
  'POST /api/admin/shift-handovers/:handoverNo/cancel': { ':handoverNo': HANDOVER, reason: REASON },
};

const team: Samples = {
  'POST /api/team/dividend-scheme/preview': { ...SCHEME, scope_id: undefined },
  'PATCH /api/team/dividend-scheme': { ...SCHEME, reason: REASON, idempotency_key: undefined },
  'POST /api/team/dividend-calculator': { seller_member_id: 'M1111', amount_cents: 10_000 },
  'POST /api/team/announcements': { category: 'NOTICE', priority: 'NORMAL', title: '本周例会', summary: REASON },
  'PATCH /api/team/goals/:goalId': {
    ':goalId': newest('goal_id', 'team_goals', ROOT_GOAL),
    target_value: newest('target_value - 1', 'team_goals', ROOT_GOAL),
    reason: REASON,
  },
  'POST /api/team/metric-actions': {
    metric_id: 'GV',
    due_at: NEXT_WEEK,
    ...optional('owner_member_id action_index priority'),
  },
  'PATCH /api/team/actions/:taskId': {
    ':taskId': newest('task_id', 'team_action_tasks'),
    status: 'COMPLETED',
    note: REASON,
  },
  'PATCH /api/team/alerts/:alertNo': { ':alertNo': 'TA-20260829-003', status: 'ACKNOWLEDGED', note: REASON },
  'POST /api/team/members/:memberId/followups': {
    ':memberId': 'M1112',
    objective: REASON,
    scheduled_at: NEXT_WEEK,
    ...optional('owner_member_id followup_type note'),
  },
  'PATCH /api/team/followups/:followupNo': {
    ':followupNo': newest('followup_no', 'team_member_followups'),
    status: 'COMPLETED',
    result: REASON,
    next_followup_at: undefined,
  },
  'POST /api/team/members/:memberId/fund-observations': {
    ':memberId': 'M1112',
    objective: REASON,
    review_at: NEXT_WEEK,
    ...optional('owner_member_id observation_type note'),
  },
  'PATCH /api/team/fund-observations/:observationNo': {
    ':observationNo': newest('observation_no', 'team_fund_observations'),
    status: 'WATCHING',
    note: REASON,
    review_at: NEXT_WEEK,
  },
  'POST /api/admin/team-network/preview': { member_id: 'M1110', new_parent_id: 'TL1200' },
  'POST /api/admin/team-dividend': { root_member_id: 'TL1000', ...SCHEME, rates: [700, 450, 300, 150], reason: REASON },
  'POST /api/admin/team-members/:memberId/control': {
    ':memberId': 'M1311',
    member_status: 'ACTIVE',
    risk_level: 'LOW',
    reason: REASON,
  },
};

/** Each group has a backend to itself, and its commands run in this order. */
export const COMMAND_SAMPLES = { memberTrading, memberServices, desk, catalogue, control, duties, team };

/** Serves every route without a sample of its own: the look-ups, filters and pages of all of them together. */
export const GENERAL_SAMPLE: Sample = {
  ':stockCode': 'KVTC',
  stock_code: 'KVTC',
  otc_code: 'KVTC',
  entrust_bs: 2,
  ...optional(
    `
    limit offset page page_no pageNo page_size pageSize request_num current_page current_page_num levels risk_limit
    startDate endDate start_date end_date search_start_date search_end_date query status side type tab proof order_str
    fundAccount stockCode activityId activity_id venueId venue_id sessionId session_info_id section_id id name code
    entrust_no business_no return_no statement_no execution_no flow_no courier_no referenceNo settlementNo parentCode
    transCode trans_code direction unread enabled role scope priority actor action outcome data protocol_code
    min_level_price max_level_price access_key mobile note reason decision target_value member_id rates config`.trim(),
  ),
};
