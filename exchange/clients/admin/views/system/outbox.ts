/*
 * Lists the events queued for outside systems and lets an operator replay those that did not get
 * through. A row's status decides whether it has a replay button, and its event number travels
 * from the button through the confirmation to the retry request. A replay puts the event back in
 * the queue; the message reports that and not a delivery.
 */
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { longText, rowButton, type Status, shortHash, statusPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import type { Store } from '../../frame/store.ts';

type OutboxEvent = Store['outboxEvents'][number];

/**
 * FAILED is worded as waiting for another attempt, whereas DEAD has a label and tone of its own.
 */
const STATUSES: Record<string, Status> = {
  PENDING: ['待投递', 'pending'],
  PROCESSING: ['投递中', 'pending'],
  FAILED: ['等待重试', 'rejected'],
  DELIVERED: ['已送达', 'success'],
  DEAD: ['死信', 'denied'],
};

/**
 * Events that are pending, in progress or delivered cannot be replayed from here. The check only
 * controls the button; retryOutbox does not repeat it.
 */
const canRetry = ({ status }: OutboxEvent) => status === 'FAILED' || status === 'DEAD';

/**
 * Two columns change meaning by row. The time is the delivery time once there is one, otherwise
 * the next attempt. The last column shows the latest error if there is one, otherwise a shortened
 * payload hash.
 */
const COLUMNS: Columns<OutboxEvent> = {
  '创建时间 / 事件号': (row) => twoLines(dateTime(row.created_at), row.event_no),
  主题: (row) => twoLines(row.topic, row.aggregate_type),
  业务对象: (row) => row.aggregate_id,
  状态: (row) => statusPill(STATUSES, row.status, 'pending'),
  尝试: (row) => number(row.attempt_count),
  '计划 / 送达': (row) =>
    row.delivered_at
      ? twoLines(dateTime(row.delivered_at), '送达时间')
      : twoLines(dateTime(row.next_attempt_at), '下次尝试'),
  '载荷校验 / 错误': (row) => (row.last_error ? longText(row.last_error) : shortHash(row.payload_hash, 12)),
  操作: (row) => (canRetry(row) ? rowButton('重放', { 'data-retry-outbox': row.event_no }) : '—'),
};

export function renderOutbox({ outboxEvents }: Store): void {
  setText('outbox-count', `${outboxEvents.length} 条最近事件`);
  drawTable('outbox-table', { columns: COLUMNS, rows: outboxEvents, empty: '尚无外部集成事件' });
}

function retryOutbox(admin: AdminContext, eventNo: string): void {
  // Only the confirmation uses this record. If the event has left the store's list, dashes appear
  // and the request can still be sent by its number.
  const event = admin.store.outboxEvents.find(({ event_no }) => event_no === eventNo);
  const confirmation: ConfirmationRequest = {
    kicker: 'EVENT REDELIVERY',
    title: '重放外部集成事件',
    summary: '事件将重新进入投递队列，并按现有下游配置再次发送。',
    objects: [
      ['事件编号', eventNo],
      ['事件类型', event?.topic ?? '—'],
      ['当前状态', event?.status ?? '—'],
      ['既有尝试', `${number(event?.attempt_count)} 次`],
    ],
    impact: '接收方必须按事件编号幂等消费；否则重放可能造成重复外部动作。',
    tone: 'warning',
    confirmLabel: '确认重放',
  };
  // The receiver may see the same event twice, which is why the dialog above asks for consumption
  // that is idempotent by event number.
  confirmedCommand(admin, confirmation, async () => {
    await api(admin, 'POST /api/admin/outbox/:eventNo/retry', { params: [eventNo], body: {} });
    return '集成事件已重新进入投递队列';
  });
}

export function bindOutbox(admin: AdminContext): void {
  delegateClicks('outbox-table', { 'data-retry-outbox': (eventNo) => retryOutbox(admin, eventNo) });
}
