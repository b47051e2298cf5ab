/*
 * Translates waiting approvals, open alerts, pending pickups and shipments in exception into one
 * common shape, from which work items are created and kept up to date. `automaticSources` reads
 * each kind and maps every row through its own function; alerts take a further step that picks the
 * wording and the role by alert code. Nothing is written here. The results must be repeatable: the
 * same row has to give the same key, texts and deadline on each pass, or the sync would see news
 * where there is none.
 */
import type { AlertSeverity } from '../../db/schema/monitoring.ts';
import type { WorkCategory, WorkOwnerRole, WorkPriority } from '../../db/schema/work-items.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { minutesAfter } from '../../domain/dates.ts';
import { isOneOf } from '../../domain/input.ts';
import { listPickupApplications, type PickupView } from '../../pickup/pickups.ts';
import { listLogisticsShipments, type ShipmentView } from '../../pickup/shipments.ts';
import {
  APPROVAL_ACTIONS,
  type ApprovalAction,
  type ApprovalView,
  waitingAdminApprovals,
} from '../approvals/records.ts';
import { ALL_OPEN_ALERTS, type AlertReader, type AlertView } from '../monitor/alerts.ts';

/** A business state that needs an administrator, in the terms of the work item that mirrors it. */
export interface WorkItemSource {
  /**
   * Identity of the item across passes. It must start with one of `SOURCE_KEY_PREFIXES` and must
   * not contain anything that changes while the state lasts, or the old item closes and a second
   * one opens.
   */
  sourceKey: string;
  title: string;
  category: WorkCategory;
  priority: WorkPriority;
  ownerRole: WorkOwnerRole;
  referenceType: string;
  referenceNo: string;
  /**
   * A change of numbers or 64-digit hashes alone updates this text without an event; a change of
   * words is recorded.
   */
  description: string;
  /**
   * Counted from a stored time of the business record, never from the current time, which would
   * move the deadline on each pass.
   */
  dueAt: string;
  /** Hashed as plain JSON: reordering its keys would add a snapshot to every open item. */
  evidence: object;
}

export interface SourceReaders {
  service: ExchangeContext;
  monitor: AlertReader;
}

/**
 * The part of a source that depends on the alert code. `alertSource` adds the rest from the alert
 * itself.
 */
type AlertTask = Omit<WorkItemSource, 'sourceKey' | 'priority' | 'dueAt' | 'evidence'>;

/**
 * The sync closes only items whose key starts with one of these, so a new kind of source needs its
 * prefix here.
 */
export const SOURCE_KEY_PREFIXES = ['APPROVAL:', 'ALERT:', 'PICKUP:', 'LOGISTICS:'];

/**
 * Applies to pickups and to shipments separately; approvals and alerts are read without it.
 */
const MAX_SOURCES_OF_A_KIND = 1000;

const APPROVAL_ACTION_NAMES: Record<ApprovalAction, string> = {
  ACCOUNT_UPSERT: '账户资金调整',
  POSITION_SET: '持仓调整',
  DEMO_RESET: '恢复演示数据',
  BUSINESS_DAY_CLOSE: '业务日收市',
};

/**
 * An alert first seen at 09:00 is due at 11:00 if CRITICAL and at 17:00 if WARNING or INFO.
 */
const ALERT_URGENCY: Record<AlertSeverity, { priority: WorkPriority; hours: number }> = {
  CRITICAL: { priority: 'P0', hours: 2 },
  WARNING: { priority: 'P1', hours: 8 },
  INFO: { priority: 'P2', hours: 8 },
};

const dueAfter = (base: string, hours: number) => minutesAfter(base, hours * 60);

/**
 * The request keeps one key from filing to execution, so approval changes the title of the same
 * item instead of opening another.
 */
function approvalSource(approval: ApprovalView): WorkItemSource {
  const { action, target, requested_by: requester } = approval;
  // An action without a name in the table is shown by its raw code.
  const label = isOneOf(APPROVAL_ACTIONS, action) ? APPROVAL_ACTION_NAMES[action] : action;
  // Written as a word, so that a payload that stops matching counts as news.
  const integrity = approval.payload_integrity ? '通过' : '异常';
  return {
    sourceKey: `APPROVAL:${approval.request_no}`,
    title: `${approval.status === 'PENDING' ? '复核' : '执行已批准'}：${label}`,
    category: 'REVIEW',
    priority: 'P0',
    ownerRole: 'REVIEWER',
    referenceType: 'APPROVAL',
    referenceNo: approval.request_no,
    description: `申请人：${requester}；目标：${target || '—'}；载荷完整性：${integrity}。`,
    dueAt: dueAfter(approval.requested_at, 24),
    evidence: {
      requestNo: approval.request_no,
      action,
      target,
      status: approval.status,
      requestedBy: requester,
      payloadHash: approval.payload_hash,
      payloadIntegrity: approval.payload_integrity,
      requestedAt: approval.requested_at,
    },
  };
}

function auditChainTask({ message, details }: AlertView): AlertTask {
  // A missing id, or 0, becomes an empty reference and shows as a dash in the title. Since the id
  // is in the title, a break at another receipt is recorded as an update.
  const receiptId = String(details.firstBrokenId || '');
  return {
    title: `核查管理回执证据链断点 #${receiptId || '—'}`,
    category: 'AUDIT',
    ownerRole: 'AUDITOR',
    referenceType: 'AUDIT_CHAIN',
    referenceNo: receiptId,
    description: `${message}；链头：${details.headHash || '—'}；请保全数据库副本，验签断点回执并记录调查结论。`,
  };
}

function executionBatchTask({ message, target, details }: AlertView): AlertTask {
  const executionNo = details.executionNo || target;
  // Covers both a missing list and an empty one, whose `join` gives an empty string.
  const issues = details.issueCodes?.join('、') || '待查';
  return {
    title: `核查原子执行批次：${executionNo || '—'}`,
    category: 'AUDIT',
    ownerRole: 'AUDITOR',
    referenceType: 'EXECUTION_BATCH',
    referenceNo: executionNo,
    description: `${message}；异常：${issues}；请核对存储指纹、重算指纹、逐笔路径与主动方资产凭证。`,
  };
}

function alertTask(alert: AlertView): AlertTask {
  const { alert_code: code, message, target } = alert;
  // These two codes yield AUDIT items, which the sync does not close while evidence awaits review.
  // The other codes yield SYSTEM items, which close with their alert.
  if (code === 'ADMIN_AUDIT_INTEGRITY') return auditChainTask(alert);
  if (code === 'EXECUTION_BATCH_INTEGRITY') return executionBatchTask(alert);
  return {
    title: `处理运行告警：${code}`,
    category: 'SYSTEM',
    ownerRole: code === 'WORK_ITEM_EVIDENCE_INTEGRITY' ? 'SUPER_ADMIN' : 'OPERATOR',
    referenceType: 'ALERT',
    referenceNo: code,
    description: target ? `${message}；目标：${target}` : message,
  };
}

function alertSource(alert: AlertView): WorkItemSource {
  const { priority, hours } = ALERT_URGENCY[alert.severity];
  // Severity is not part of the key. A WARNING that turns CRITICAL keeps its item, which goes from
  // P1 to P0 and from 8 to 2 hours after the alert was first seen, a time that may already have
  // passed.
  return {
    sourceKey: `ALERT:${alert.alert_code}:${alert.target || 'GLOBAL'}`,
    ...alertTask(alert),
    priority,
    dueAt: dueAfter(alert.first_seen_at, hours),
    evidence: {
      alertId: alert.id,
      alertCode: alert.alert_code,
      severity: alert.severity,
      target: alert.target,
      message: alert.message,
      details: alert.details,
      firstSeenAt: alert.first_seen_at,
    },
  };
}

/**
 * The amount is a bare number in the description, so a change to it alone rewrites the text but
 * leaves no event.
 */
function pickupSource(pickup: PickupView): WorkItemSource {
  const goods = pickup.otc_name || pickup.stock_code;
  return {
    sourceKey: `PICKUP:${pickup.pickup_no}`,
    title: `审核提货申请：${pickup.pickup_no}`,
    category: 'OPERATIONS',
    priority: 'P1',
    ownerRole: 'OPERATOR',
    referenceType: 'PICKUP',
    referenceNo: pickup.pickup_no,
    description: `账户：${pickup.fund_account}；拍品：${goods}；数量：${pickup.occur_amount}。`,
    dueAt: dueAfter(pickup.created_at, 24),
    evidence: {
      pickupNo: pickup.pickup_no,
      fundAccount: pickup.fund_account,
      stockCode: pickup.stock_code,
      amount: pickup.occur_amount,
      pickupType: pickup.picking_type,
      status: pickup.status,
      createdAt: pickup.created_at,
    },
  };
}

function shipmentSource(shipment: ShipmentView): WorkItemSource {
  const carrier = shipment.carrier_name || shipment.carrier_code || '—';
  return {
    sourceKey: `LOGISTICS:${shipment.courier_no}`,
    title: `处置异常物流：${shipment.courier_no}`,
    category: 'OPERATIONS',
    priority: 'P0',
    ownerRole: 'OPERATOR',
    referenceType: 'LOGISTICS',
    referenceNo: shipment.courier_no,
    description: `提货单：${shipment.pickup_no}；账户：${shipment.fund_account}；承运商：${carrier}。`,
    dueAt: dueAfter(shipment.updated_at, 4),
    evidence: {
      courierNo: shipment.courier_no,
      pickupNo: shipment.pickup_no,
      fundAccount: shipment.fund_account,
      carrierCode: shipment.carrier_code,
      status: shipment.shipping_status,
      // Shipments record no reason; the key is part of the stored snapshots all the same.
      exceptionReason: '',
      updatedAt: shipment.updated_at,
    },
  };
}

/**
 * Whatever is missing from this list counts as ended, and its item is closed. The order here is
 * also the order in which the sync handles the sources.
 */
export function automaticSources({ service, monitor }: SourceReaders): WorkItemSource[] {
  const limit = MAX_SOURCES_OF_A_KIND;
  return [
    ...waitingAdminApprovals(service).map(approvalSource),
    ...monitor.listAlerts(ALL_OPEN_ALERTS).map(alertSource),
    ...listPickupApplications(service, { status: 'PENDING', limit }).map(pickupSource),
    ...listLogisticsShipments(service, { status: 'EXCEPTION', limit }).map(shipmentSource),
  ];
}
