/** Each role's own figures, tasks and shortcuts on the workbench. */

import type { AdminRole } from '../../../../backend/db/schema/control.ts';
import { number } from '../../../shared/format.ts';
import { sumOf } from '../../../shared/numbers.ts';
import type { Metric } from '../../../shared/pieces.ts';
import { dateTime } from '../../frame/format.ts';
import { approvalActionName } from '../../frame/labels.ts';
import type { Administrator, StateRow, Store } from '../../frame/store.ts';
import { activeOrders } from './active-orders.ts';
import { commonTasks, HANDOVER_ACTION, type WorkbenchModel, type WorkbenchTask } from './workbench-model.ts';

type Approval = Store['approvals'][number];
/**
 * A desk receives the shared tasks ready made and places them in its own list. All four desks put
 * them first.
 */
type RoleDesk = (store: Store, common: WorkbenchTask[]) => WorkbenchModel;

/**
 * The const assertion keeps the literal view name. Widened to string, the object would no longer
 * fit Destination.
 */
const SYSTEM = { view: 'system' } as const;
const RISK = { view: 'risk' } as const;
const PICKUPS = { view: 'pickups' } as const;

const count = (label: string, value: number, note: string): Metric => ({ label, value: number(value), note });

/** A count of things that wait for somebody. */
function backlog(label: string, value: number, note: string): Metric {
  // The attention flag goes up with the first waiting item, so a backlog of 0 is drawn like an
  // ordinary count.
  return { ...count(label, value, note), attention: value > 0 };
}

/**
 * The result keeps the store's order, whatever order the statuses are given in. A desk that wants
 * pending requests ahead of approved ones has to call this twice and join the lists.
 */
const approvalsIn = (store: Store, ...statuses: Approval['status'][]) =>
  store.approvals.filter((request) => statuses.includes(request.status));

function alertTasks({ operationalAlerts }: Store, defaultTarget: string): WorkbenchTask[] {
  // Nothing is sorted by severity here, so the store's order decides which two alerts are shown.
  // An empty target falls back to the desk's default just as a missing one does.
  return operationalAlerts.slice(0, 2).map((alert) => ({
    tone: alert.severity === 'CRITICAL' ? 'high' : 'medium',
    title: alert.message,
    detail: `${alert.alert_code} · ${alert.target || defaultTarget}`,
    to: SYSTEM,
  }));
}

/**
 * Callers pass only PENDING or APPROVED requests, so whatever is not pending is worded as waiting
 * for execution. The button opens the request itself, for somebody who is to act on it.
 */
function reviewTask({ status, action, requested_by, target, request_no }: Approval): WorkbenchTask {
  const name = approvalActionName(action);
  return {
    tone: status === 'PENDING' ? 'high' : 'medium',
    title: status === 'PENDING' ? `待复核：${name}` : `待执行：${name}`,
    detail: `${requested_by} · ${target || request_no}`,
    to: { approval: request_no },
  };
}

/**
 * The requester's side of the same two states. It leads to the system view instead of opening the
 * request for review, and its tone stays medium because the next step is not the requester's.
 */
function ownRequestTask({ status, action, target, request_no }: Approval): WorkbenchTask {
  const name = approvalActionName(action);
  return {
    tone: 'medium',
    title: status === 'PENDING' ? `申请等待复核：${name}` : `申请等待执行：${name}`,
    detail: `${request_no} · ${target}`,
    to: SYSTEM,
  };
}

/**
 * The anchor travels with the view on the same button, and the click handler scrolls to that table
 * after switching. The caller leaves this task out when the number is 0.
 */
function disabledAdministratorsTask(disabled: number): WorkbenchTask {
  return {
    tone: 'medium',
    title: `${disabled} 个管理身份处于停用状态`,
    detail: '可编辑身份资料并重新启用',
    to: { view: 'system', anchor: 'admin-user-table' },
  };
}

function pickupTask(pickup: StateRow<'pickupApplications'>): WorkbenchTask {
  return {
    tone: 'high',
    title: `提货申请待审核：${pickup.pickup_no}`,
    detail: `${pickup.fund_account} · ${pickup.otc_name} · ${number(pickup.occur_amount)} 件`,
    to: PICKUPS,
  };
}

/**
 * The last event may be missing or have an empty status, and both cases show the follow-up text.
 */
function shipmentTask(shipment: StateRow<'logisticsShipments'>): WorkbenchTask {
  return {
    tone: 'high',
    title: `物流异常：${shipment.courier_no}`,
    detail: `${shipment.pickup_no} · ${shipment.latest_event?.event_status || '等待跟进'}`,
    to: PICKUPS,
  };
}

/**
 * Used by the reviewer desk only when its task list is otherwise empty. If there are no refusals
 * either, the list stays empty and the workbench draws its own text for that.
 */
function spotCheckTasks({ riskEvents }: Store): WorkbenchTask[] {
  if (riskEvents.length === 0) return [];
  const detail = `最近记录 ${riskEvents.length} 条风控拒绝，可继续抽查`;
  return [{ tone: 'success', title: '当前没有待处理复核申请', detail, to: RISK }];
}

function integrityTasks({ audit, ledgerAudit }: Store): WorkbenchTask[] {
  // Issues are typed unknown because they may be plain text or objects; objects are shown as JSON.
  // The limit applies after joining, with the first audit ahead: two issues there and four in the
  // ledger give two and one.
  const issues: unknown[] = [...(audit?.issues ?? []), ...(ledgerAudit?.issues ?? [])];
  return issues.slice(0, 3).map((issue) => ({
    tone: 'high',
    title: '资产完整性异常',
    detail: typeof issue === 'string' ? issue : JSON.stringify(issue),
    to: SYSTEM,
  }));
}

function refusalTasks({ auditCenter }: Store): WorkbenchTask[] {
  // Everything but SUCCESS counts as a refusal. DENIED alone is worded as a failed authorisation,
  // and the other outcomes as business refusals.
  const refusals = auditCenter?.events.filter((event) => event.outcome !== 'SUCCESS') ?? [];
  return refusals.slice(0, 2).map(({ outcome, action, actor, target }) => ({
    tone: 'medium',
    title: outcome === 'DENIED' ? `鉴权拒绝：${action}` : `业务拒绝：${action}`,
    detail: `${actor} · ${target || '—'}`,
    to: SYSTEM,
  }));
}

/**
 * Takes the first entry as the newest, so the store must hold backups newest first. An older valid
 * backup does not help: if the first one is not VALID, or there is none, the figure asks for
 * attention.
 */
function backupStat({ backups: [newest] }: Store): Metric {
  const isValid = newest?.status === 'VALID';
  const note = newest ? dateTime(newest.created_at) : '尚无可恢复备份';
  return { label: '最近数据库备份', value: isValid ? '有效' : '待创建', note, attention: !isValid };
}

function settlementStat({ settlementCenter }: Store): Metric {
  // Without a loaded settlement centre this is undefined, so the figure reads as abnormal and asks
  // for attention, while the note falls back to the preview wording.
  const isSound = settlementCenter?.audit.ok;
  const note = (settlementCenter?.mode ?? 'PREVIEW') === 'PREVIEW' ? '当前业务日试算' : '正式批次';
  return { label: '结算审计', value: isSound ? '正常' : '异常', note, attention: !isSound };
}

function reconciliationStat({ reconciliations }: Store): Metric {
  // Only the first snapshot decides the note and the attention flag, while the figure counts them
  // all. Three snapshots with a failed one in front show 3, flagged.
  const hasPassed = reconciliations[0]?.status === 'PASSED';
  const note = hasPassed ? '最近一次对账通过' : '等待有效对账快照';
  return { ...count('日终对账快照', reconciliations.length, note), attention: !hasPassed };
}

const superAdminDesk: RoleDesk = (store, common) => {
  const pending = approvalsIn(store, 'PENDING');
  const registered = store.adminUsers.length;
  // The enabled figure is worked out from this: 8 registered and 2 disabled give 6. The same
  // number decides whether the reminder about disabled identities appears.
  const disabled = store.adminUsers.filter((user) => !user.enabled).length;
  return {
    kicker: 'EXECUTIVE CONTROL',
    title: '全局治理与权限待办',
    subtitle: '集中处理管理员授权、运行告警、高风险复核和灾备状态。',
    stats: [
      count('启用管理身份', registered - disabled, `${registered} 个身份已登记`),
      backlog('待复核申请', pending.length, `${approvalsIn(store, 'APPROVED').length} 项已批准待执行`),
      backlog('开放运行告警', store.operationalAlerts.length, '严重与警告合并统计'),
      backupStat(store),
    ],
    tasks: [
      ...common,
      ...alertTasks(store, '系统运行'),
      ...pending.slice(0, 3).map(reviewTask),
      ...(disabled > 0 ? [disabledAdministratorsTask(disabled)] : []),
    ],
    actions: [
      { label: '新增管理员', note: '分配独立角色密钥', to: { action: 'adminUser' } },
      { label: '运行健康巡检', note: '立即刷新运行告警', to: { command: 'health' } },
      { label: '创建数据库备份', note: '生成可校验恢复点', to: { command: 'backup' } },
      { label: '查看审计中心', note: '操作、账本与风控', to: SYSTEM },
    ],
  };
};

/**
 * The figures count whole lists, but the tasks are capped at three pickups, two shipments and two
 * own requests, so a figure can be higher than the number of tasks below it.
 */
const operatorDesk: RoleDesk = (store, common) => {
  const { auctionActivities, pickupApplications, logisticsShipments } = store.state;
  const running = auctionActivities.filter((activity) => activity.enabled);
  const pickups = pickupApplications.filter((pickup) => pickup.status === 'PENDING');
  const troubled = logisticsShipments.filter((shipment) => shipment.shipping_status === 'EXCEPTION');
  // The operator's own requests that are still open, whether they wait for review or for
  // execution. Ownership is decided by username.
  const own = approvalsIn(store, 'PENDING', 'APPROVED').filter((row) => row.requested_by === store.me?.username);
  const { orders, buys, sells } = activeOrders(store.state);
  return {
    kicker: 'OPERATIONS QUEUE',
    title: '今日运营任务台',
    subtitle: '从活动配置、交易委托到提货交割，按业务紧迫程度集中处理。',
    stats: [
      count('进行中活动', running.length, `${auctionActivities.length} 个活动`),
      count('活动委托', orders.length, `${buys} 买 / ${sells} 卖`),
      backlog('待审核提货', pickups.length, '需核验账户与交付信息'),
      backlog('异常物流', troubled.length, '需运营跟进轨迹'),
    ],
    tasks: [
      ...common,
      ...pickups.slice(0, 3).map(pickupTask),
      ...troubled.slice(0, 2).map(shipmentTask),
      ...own.slice(0, 2).map(ownRequestTask),
    ],
    actions: [
      { label: '新建委托', note: '为账户提交买卖委托', to: { action: 'order' } },
      { label: '创建拍卖活动', note: '配置拍品与参与资格', to: { action: 'activity' } },
      { label: '新增拍品', note: '维护交易参数与状态', to: { action: 'instrument' } },
      { label: '处理提货交割', note: '审核、发货与签收', to: PICKUPS },
    ],
  };
};

const reviewerDesk: RoleDesk = (store, common) => {
  const pending = approvalsIn(store, 'PENDING');
  const approved = approvalsIn(store, 'APPROVED');
  // The cap applies to the joined list, so pending requests crowd out approved ones: 4 pending and
  // 5 approved give 4 and 2, and 6 or more pending leave no room for approved ones.
  const tasks = [...common, ...[...pending, ...approved].slice(0, 6).map(reviewTask)];
  return {
    kicker: 'FOUR-EYES REVIEW',
    title: '高风险操作复核台',
    subtitle: '核对申请人、业务目标、载荷哈希与当前状态后，再批准、驳回或执行。',
    stats: [
      backlog('待复核', pending.length, '尚未作出决定'),
      backlog('已批准待执行', approved.length, '可执行已批准申请'),
      count('风控拒绝记录', store.riskEvents.length, '最近 100 条事件'),
      settlementStat(store),
    ],
    tasks: tasks.length > 0 ? tasks : spotCheckTasks(store),
    actions: [
      { label: '打开复核队列', note: '查看全部申请与状态', to: SYSTEM },
      { label: '查看风控报告', note: '账户与拍品风险分层', to: RISK },
      { label: '核验结算中心', note: '试算、日结单与哈希', to: { view: 'settlement' } },
      { label: '校验数据库备份', note: '进入备份完整性列表', to: SYSTEM },
    ],
  };
};

const auditorDesk: RoleDesk = (store, common) => {
  const audits = [store.audit, store.ledgerAudit, store.auctionAudit, store.logisticsAudit, store.returnAudit];
  // An audit that has not been loaded has no length to give, hence the optional access. This total
  // covers five audits while integrityTasks lists issues from the first two only, so the figure
  // may exceed the tasks.
  const issueCount = sumOf(audits, (audit) => audit?.issues.length);
  return {
    kicker: 'AUDIT OBSERVATORY',
    title: '审计异常与证据台',
    subtitle: '只读追踪账本完整性、运行告警、拒绝事件和日终对账证据。',
    stats: [
      backlog('完整性异常', issueCount, '资金、账本、库存、物流与退款'),
      backlog('开放运行告警', store.operationalAlerts.length, '仅查看，不改变运行状态'),
      count('风控拒绝', store.riskEvents.length, '最近 100 条拒绝事件'),
      reconciliationStat(store),
    ],
    tasks: [...common, ...integrityTasks(store), ...alertTasks(store, '运行监控'), ...refusalTasks(store)],
    actions: [
      { label: '查看管理留痕', note: '操作者、结果与摘要', to: SYSTEM },
      { label: '查看资产账本', note: '余额变化与哈希链', to: SYSTEM },
      { label: '分析风控事件', note: '按账户与拍品筛选', to: RISK },
      { label: '导出当前证据', note: '下载当前模块 JSON', to: { command: 'export' } },
    ],
  };
};

/**
 * The Record type makes the compiler demand a desk for each role, so a new role cannot be added
 * without one.
 */
const ROLE_DESKS: Record<AdminRole, RoleDesk> = {
  SUPER_ADMIN: superAdminDesk,
  OPERATOR: operatorDesk,
  REVIEWER: reviewerDesk,
  AUDITOR: auditorDesk,
};

export function roleWorkbenchModel(store: Store, me: Administrator): WorkbenchModel {
  // The fallback covers a role value that arrives at run time without being in the type. It gets
  // the auditor desk, whose own actions lead only to views and the export.
  const desk = (ROLE_DESKS[me.role] ?? auditorDesk)(store, commonTasks(store, me));
  // The handover action is appended here, so no desk lists it and it comes last for every role.
  // The desk's own array is copied rather than changed.
  return { ...desk, actions: [...desk.actions, HANDOVER_ACTION] };
}
