/*
 * Gathers what an application has set up and scores how ready it is for production.
 * `integrationOf` collects the connection, mappings, credentials and events, and
 * `launchReadinessOf` turns these, the shadow ledger and the review state into a checklist.
 * Nothing is stored: the score is worked out afresh on each call.
 */
import type { LaunchCheck } from '#quelm/lib/developer.ts';
import type { SandboxConnection } from '#quelm/lib/webhooks.ts';
import { isReviewed } from './applications.ts';
import { type ApplicationRow, type CardStore, ownedBy } from './store.ts';

/**
 * Caps the events that are returned; the ledger check below does not depend on it.
 */
const RECENT_EVENTS = 30;

/**
 * Uses the first connection row and copies just three of its fields. Null means that no sandbox
 * has been started, which the checklist relies on.
 */
function connectionOf(store: CardStore, applicationId: string): SandboxConnection | null {
  const [row] = ownedBy(store.connections, applicationId);
  return row ? { id: row.id, status: row.status, environment: row.environment } : null;
}

/** What an application has set up and sent so far, newest first and without any hash. */
export function integrationOf(store: CardStore, { id }: ApplicationRow) {
  return {
    connection: connectionOf(store, id),
    mappings: ownedBy(store.mappings, id),
    credentials: ownedBy(store.credentials, id).map(({ keyHash: _, ...credential }) => credential),
    events: ownedBy(store.webhookEvents, id).slice(0, RECENT_EVENTS),
  };
}

/** The six conditions for going to production, and the share of them that is met. */
export function launchReadinessOf(store: CardStore, application: ApplicationRow) {
  const { connection, mappings, credentials, events } = integrationOf(store, application);
  // Read from the whole ledger rather than from the recent events, so a type that was booked once
  // still counts after its event has dropped out of the list.
  const bookedTypes = new Set(ownedBy(store.shadowLedger, application.id).map(({ eventType }) => eventType));
  const checklist: LaunchCheck[] = [
    {
      key: 'review',
      label: '平台初审',
      detail: '申请已经推进到沙盒就绪',
      passed: isReviewed(application),
    },
    { key: 'connection', label: '沙盒连接', detail: '在沙盒中心启动标准沙盒', passed: connection !== null },
    { key: 'mapping', label: '字段映射', detail: '至少发布一个Adapter版本', passed: mappings.length > 0 },
    {
      key: 'credential',
      label: 'API密钥',
      detail: '持有至少一把有效密钥',
      passed: credentials.some(({ status }) => status === 'active'),
    },
    { key: 'events', label: '三类事件', detail: '授权、入账与退款都已写入影子账本', passed: bookedTypes.size === 3 },
    {
      key: 'health',
      label: '链路健康',
      detail: '最近一条Webhook处理成功',
      passed: events[0]?.processingStatus === 'processed',
    },
  ];
  // Conditions weigh the same: four of six give 66.67, rounded to 67.
  const passed = checklist.filter((check) => check.passed).length;
  return { checklist, launchScore: Math.round((100 * passed) / checklist.length) };
}
