/** The exchange's codes as the member reads them. A tone is the class name that colours a label. */

import type { Labels } from '../../shared/labels.ts';
import type { ReceiptType } from '../state.ts';

export interface StatusLabel {
  label: string;
  tone: string;
}

/**
 * Adds the single character that stands for the kind of entry.
 */
interface MarkedLabel extends StatusLabel {
  mark: string;
}

type Statuses = Readonly<Record<string, StatusLabel>>;

/**
 * A numeric code is turned into text for the lookup, so 5 and '5' find the same entry. A code that
 * the table lacks reads as still being processed instead of failing.
 */
export function statusOf(statuses: Statuses, code: string | number): StatusLabel {
  return statuses[code] ?? { label: '处理中', tone: 'pending' };
}

/**
 * The leading zero is part of the key: '01' is found here, '1' is not.
 */
const FLOW_META: Readonly<Record<string, MarkedLabel>> = {
  '01': { label: '成交退款 / 货款', mark: '入', tone: 'in' },
  '02': { label: '成交支付', mark: '出', tone: 'out' },
  '03': { label: '委托冻结', mark: '冻', tone: 'locked' },
  '04': { label: '委托解冻', mark: '解', tone: 'unlocked' },
  '07': { label: '交易手续费', mark: '费', tone: 'fee' },
  '101': { label: '资金充值', mark: '充', tone: 'in' },
  '102': { label: '资金提现', mark: '提', tone: 'out' },
};

export function flowMeta(flow: { trans_code: string; trans_name: string }): MarkedLabel {
  // For an unlisted code the flow's own name is shown, and the general wording only if that name
  // is empty.
  return FLOW_META[flow.trans_code] ?? { label: flow.trans_name || '账务变动', mark: '账', tone: 'locked' };
}

/**
 * Both announcement types deliberately read the same; types not listed here get the general notice
 * label from `messageMeta`.
 */
const MESSAGE_META: Readonly<Record<string, MarkedLabel>> = {
  NEWS_ANNOUNCE: { label: '公告', mark: '公', tone: 'notice' },
  JS_NEWS_ANNOUNCE: { label: '公告', mark: '公', tone: 'notice' },
  PERSONAL_MESSAGE: { label: '账户', mark: '账', tone: 'personal' },
  APPLY_MESSAGE: { label: '申请', mark: '申', tone: 'apply' },
  TRADE_SUCCESS: { label: '成交', mark: '成', tone: 'trade' },
};

export function messageMeta(type: string): MarkedLabel {
  return MESSAGE_META[type] ?? { label: '通知', mark: '信', tone: 'personal' };
}

/**
 * The order of the tests decides. A trade is done whatever its status, a final status outranks
 * `active`, and only then does `active` count: status '9' with `active` true is 'denied', not
 * 'active'.
 */
export function timelineRecordTone({ type, status, active }: { type: string; status: string; active: boolean }) {
  if (type === 'TRADE' || status === 'VERIFIED' || status === '8') return 'done';
  if (status === 'INVALID' || status === '9') return 'denied';
  return active || status === '2' || status === '7' ? 'active' : 'muted';
}

/** How the two sides of a trade are shown: buying is red and selling green, as on every Chinese exchange. */
const SIDES = {
  BUY: { name: '买入', mark: '买', tone: 'rise', variant: 'buy' },
  SELL: { name: '卖出', mark: '卖', tone: 'fall', variant: 'sell' },
} as const;

/**
 * Only the exact text 'SELL' gives the selling side; any other value is shown as a buy.
 */
export const sideOf = (side: string) => (side === 'SELL' ? SIDES.SELL : SIDES.BUY);

/**
 * The type demands a name for each receipt type, so adding a type without naming it fails the type
 * check.
 */
export const RECEIPT_SHARE_NAMES: Readonly<Record<ReceiptType, string>> = {
  ENTRUST: '委托生命周期凭证',
  TRADE: '成交账本凭证',
  EXECUTION_BATCH: '原子批次凭证',
};

/**
 * Codes have meaning only within their own table: 2 is an expired reservation here but a completed
 * pickup in `PICKUP_STATUS`. Pass `statusOf` the table that belongs to the record.
 */
export const PRE_AUCTION_STATUS: Statuses = {
  1: { label: '待确认', tone: 'pending' },
  2: { label: '已失效', tone: 'muted' },
  3: { label: '待审核', tone: 'pending' },
  4: { label: '审核驳回', tone: 'denied' },
  5: { label: '预约有效', tone: 'approved' },
  6: { label: '审核通过', tone: 'approved' },
  7: { label: '已取消', tone: 'muted' },
  8: { label: '代采审核', tone: 'pending' },
  9: { label: '代采驳回', tone: 'denied' },
};

export const VENUE_APPOINTMENT_STATUS: Statuses = {
  RESERVED: { label: '待到场', tone: 'approved' },
  CHECKED_IN: { label: '已核销', tone: 'done' },
  CANCELLED: { label: '已取消', tone: 'muted' },
};

/**
 * '-1' has to be quoted, as a negative number can't be written as a plain property name. A numeric
 * -1 still finds it.
 */
export const PICKUP_STATUS: Statuses = {
  '0': { label: '待审核', tone: 'pending' },
  '1': { label: '已撤销', tone: 'muted' },
  '2': { label: '已完成', tone: 'done' },
  '3': { label: '审核通过', tone: 'approved' },
  '-1': { label: '审核不通过', tone: 'denied' },
};

export const SHIPPING_STATUS: Labels = {
  PREPARING: '待出库',
  SHIPPED: '已发货',
  IN_TRANSIT: '运输中',
  DELIVERING: '派送中',
  DELIVERED: '已签收',
  EXCEPTION: '物流异常',
};

/**
 * Plain names without a tone, so a caller that wants colour must choose it separately.
 */
export const TRADING_STATUS_NAMES: Labels = {
  ACTIVE: '交易正常',
  BUY_ONLY: '仅允许买入',
  SELL_ONLY: '仅允许卖出',
  SUSPENDED: '交易已暂停',
};

export const RISK_OPERATION_NAMES: Labels = {
  ENTRUST_CREATE: '委托提交',
  DELIST_EXECUTE: '摘牌成交',
  ENTRUST_CANCEL: '单笔撤单',
  ENTRUST_CANCEL_ALL: '批量撤单',
  FUND_TRANSFER: '银商转账',
  PICKUP_APPLY: '提货申请',
};

export const TEAM_STATUS_NAMES: Labels = {
  ACTIVE: '活跃',
  PENDING: '待完善',
  DORMANT: '待唤醒',
  SUSPENDED: '已限制',
  TODO: '待处理',
  IN_PROGRESS: '处理中',
  COMPLETED: '已完成',
  OPEN: '待处理',
  ACKNOWLEDGED: '跟进中',
  RESOLVED: '已解决',
  HEALTHY: '健康',
  WATCH: '关注',
  ACTION: '行动',
};

/**
 * Names the effect on the ledger, not the member's action: ENTRUST_CREATE is a freeze of funds
 * here and a submitted order in `RISK_OPERATION_NAMES`. The title of each event card in a receipt
 * comes from this table.
 */
export const LEDGER_EVENT_NAMES: Labels = {
  MIGRATION_BASELINE: '账本期初余额',
  ACCOUNT_ADJUSTMENT: '账户资金调整',
  FUND_DEPOSIT: '银商资金转入',
  FUND_WITHDRAWAL: '银商资金转出',
  ENTRUST_CREATE: '委托资金冻结',
  ENTRUST_CANCEL: '撤单资金解冻',
  ACCOUNT_TRADING_STATUS: '账户状态撤单解冻',
  EOD_ENTRUST_EXPIRY: '日终委托解冻',
  TRADE_SETTLEMENT: '成交资金结算',
  GOODS_RETURN: '退货退款结算',
  POSITION_ADJUSTMENT: '持仓调整',
  PICKUP_APPLY: '提货申请冻结',
  PICKUP_REVOKED: '提货撤销解冻',
  PICKUP_REJECTED: '提货驳回解冻',
  PICKUP_COMPLETED: '提货完成交割',
};
