/** What each role sees. Hiding is a convenience: the backend checks every call again. */

import type { Permission } from '../../../backend/api/admin-auth.ts';
import type { AdminRole } from '../../../backend/db/schema/control.ts';
import type { Choice } from '../../shared/select.ts';

/**
 * The keys are the source of the view ids, and the values are the headings that `switchView`
 * writes. A key added here reaches `SUPER_ADMIN` and `OPERATOR` at once through `ALL_VIEWS`, and
 * the type checker then asks for its entry in `VIEW_DATA`. Other roles need it listed by hand.
 */
export const pageTitles = {
  dashboard: '拍卖总览',
  tasks: '任务中心',
  handovers: '交接班',
  market: '拍卖行情',
  activities: '拍卖活动',
  venues: '展厅预约',
  instruments: '拍品管理',
  entrusts: '委托管理',
  trades: '成交记录',
  returns: '退货退款',
  accounts: '账户资金',
  customers: '客户资料',
  team: '团队运营',
  positions: '持仓管理',
  pickups: '提货交割',
  messages: '消息中心',
  risk: '风控中心',
  settlement: '结算中心',
  reports: '经营报表',
  system: '系统审计',
} as const;

/**
 * Derived from the titles, so an id without a title cannot exist.
 */
export type ViewId = keyof typeof pageTitles;

/**
 * The texts are only displayed. What a role may do comes from the permissions in `store.me`, so
 * changing a description grants or removes nothing.
 */
interface RolePresentation {
  /**
   * Shown in the badge and beside the user name, and offered as the choice text by `roleChoices`.
   */
  label: string;
  /** The mark in the avatar. */
  short: string;
  kicker: string;
  title: string;
  description: string;
  /**
   * Plain strings rather than `ViewId`, because `roleCanView` looks up raw attribute values from
   * the page, which may be any text.
   */
  views: readonly string[];
}

/**
 * `Object.keys` gives all twenty ids, in the order in which the titles are written.
 */
const ALL_VIEWS = Object.keys(pageTitles);
/**
 * `REVIEWER` gets these eight views as they are, and `AUDITOR` gets eleven by adding three. Keep
 * `dashboard` in every role's list: `applyRoleAccess` falls back to it, and `switchView` would
 * refuse the move and leave the forbidden view shown.
 */
const OVERSIGHT_VIEWS: ViewId[] = [
  'dashboard',
  'tasks',
  'handovers',
  'team',
  'risk',
  'settlement',
  'reports',
  'system',
];

/**
 * The `Record` type demands an entry for each `AdminRole`. `AUDITOR` doubles as the fallback of
 * `presentationOf`, so widening its views also widens what an unknown role sees.
 */
export const ROLE_UI: Record<AdminRole, RolePresentation> = {
  SUPER_ADMIN: {
    label: '超级管理员',
    short: '超',
    kicker: '全局管理驾驶舱',
    title: '全域业务、权限与系统状态集中管控',
    description: '拥有全部业务配置、角色授权、高风险申请与审计能力。',
    views: ALL_VIEWS,
  },
  OPERATOR: {
    label: '运营专员',
    short: '运',
    kicker: '运营执行工作台',
    title: '拍卖活动、委托交易与交割业务一站处理',
    description: '负责日常交易运营，可发起高风险申请，但不能管理角色或执行复核。',
    views: ALL_VIEWS,
  },
  REVIEWER: {
    label: '风险复核员',
    short: '复',
    kicker: '风险复核工作台',
    title: '高风险操作、结算结果与备份完整性集中复核',
    description: '独立于运营执行链路，负责审批、执行已批准申请和风险核验。',
    views: OVERSIGHT_VIEWS,
  },
  AUDITOR: {
    label: '审计观察员',
    short: '审',
    kicker: '只读审计驾驶舱',
    title: '从成交到资产流水，完整追踪每一笔业务变动',
    description: '只读查看经营与审计数据，可校验备份，不可修改交易或业务配置。',
    views: [...OVERSIGHT_VIEWS, 'trades', 'accounts', 'positions'],
  },
};

/** A role that the console does not know is shown as the one that may do least. */
export const presentationOf = (role: AdminRole): RolePresentation => ROLE_UI[role] ?? ROLE_UI.AUDITOR;

/**
 * Keeps the order of the arguments, so the caller decides how the list reads:
 * `roleChoices('REVIEWER')` gives one pair, `REVIEWER` with the label 风险复核员. Unlike
 * `presentationOf`, it has no fallback for a role missing from `ROLE_UI`.
 */
export const roleChoices = (...roles: AdminRole[]): Choice[] => roles.map((role) => [role, ROLE_UI[role].label]);

/** By form type. The five forms without a row open only from row controls, which are restricted below. */
export const ACTION_PERMISSIONS: Partial<Record<string, Permission>> = {
  activity: 'CONFIG',
  eligibility: 'CONFIG',
  cancelPreAuction: 'CONFIG',
  venue: 'CONFIG',
  exhibitionHall: 'CONFIG',
  venueSession: 'CONFIG',
  venueGood: 'CONFIG',
  instrument: 'CONFIG',
  deliveryAddress: 'CONFIG',
  messagePublish: 'CONFIG',
  marketControl: 'CONFIG',
  calendar: 'CONFIG',
  order: 'TRADE',
  fundTransfer: 'TRADE',
  account: 'REQUEST_HIGH_RISK',
  position: 'REQUEST_HIGH_RISK',
  adminUser: 'USER_ADMIN',
  workItem: 'TASK_CREATE',
  shiftSchedule: 'TASK_WORK',
  handover: 'TASK_WORK',
};

/** Besides the form buttons: the buttons that need a permission, each named by "#id" or by its marker attribute. */
export const RESTRICTED_SELECTORS: [Permission, string[]][] = [
  ['TRADE', ['data-book-order', 'data-cancel-order']],
  [
    'CONFIG',
    [
      'data-edit-activity',
      'data-toggle-activity',
      'data-edit-eligibility',
      'data-delete-eligibility',
      'data-cancel-pre-auction',
      'data-edit-venue',
      'data-edit-hall',
      'data-edit-venue-session',
      'data-edit-venue-good',
      'data-venue-check-in',
      'data-venue-cancel',
      'data-account-status',
      'data-edit-customer',
      'data-add-customer-address',
      'data-edit-customer-address',
      'data-delete-customer-address',
      'data-admin-return',
      'data-pickup-status',
      'data-create-shipment',
      'data-logistics-event',
      'data-complete-shipment',
      'data-delete-trading-day',
    ],
  ],
  ['REQUEST_HIGH_RISK', ['#reset-button', '#close-day-button']],
  ['RECONCILE', ['#reconcile-button']],
  ['MONITOR_CONTROL', ['#health-check-button', '#outbox-dispatch-button', 'data-retry-outbox']],
  ['BACKUP_CREATE', ['#backup-button']],
  ['USER_ADMIN', ['data-edit-admin-user', 'data-disable-admin-user']],
  ['REVIEW_HIGH_RISK', ['data-review-request']],
  ['BACKUP_VALIDATE', ['data-validate-backup']],
];

/** By the id of a system table, the roles that see its card. */
export const CARD_ROLES: Record<string, readonly AdminRole[]> = {
  'operational-alert-table': ['SUPER_ADMIN', 'OPERATOR', 'AUDITOR'],
  'request-metric-table': ['SUPER_ADMIN', 'OPERATOR', 'AUDITOR'],
  'outbox-table': ['SUPER_ADMIN', 'OPERATOR'],
  'admin-user-table': ['SUPER_ADMIN'],
  'approval-table': ['SUPER_ADMIN', 'OPERATOR', 'REVIEWER'],
  'calendar-table': ['SUPER_ADMIN', 'OPERATOR'],
  'backup-table': ['SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR'],
};

/**
 * Kept apart from `CARD_ROLES` because `gateSystemCards` finds this card by its class inside the
 * panel, not through the id of a table. `REVIEWER` and `AUDITOR` do not see it.
 */
export const ENDPOINT_CARD_ROLES: readonly AdminRole[] = ['SUPER_ADMIN', 'OPERATOR'];
