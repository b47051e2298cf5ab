/*
 * Opens one receipt from the loaded audit events and reports whether the backend can confirm the
 * chain up to it. The receipt's own data appears at once with a provisional verdict, and the
 * verdict is replaced when the check answers or fails. The store's selectedAuditEvent ties a late
 * answer to the receipt it was asked for.
 */
import { html } from '#runtime/markup.ts';
import { byId, draw, openDialog, setShown, setTexts } from '../../../shared/elements.ts';
import { onDismiss } from '../../../shared/events.ts';
import { labelOf } from '../../../shared/labels.ts';
import { facts, setPill } from '../../../shared/pieces.ts';
import { messageOf } from '../../../shared/toast.ts';
import { api } from '../../frame/api.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { AUDIT_ACTION_NAMES } from '../../frame/labels.ts';
import { toastError } from '../../frame/toast.ts';
import { outcomeOf, type Receipt, routeOf } from './receipts.ts';

const DIALOG = 'audit-receipt-dialog';

/**
 * One shape for the states of the check, pending, confirmed, broken and unavailable, so that
 * showVerdict can draw them all alike.
 */
interface ChainVerdict {
  style: 'checking' | 'valid' | 'invalid';
  badge: string;
  summary: string;
  time: string;
  /** Without them the hash lines stay as they are. */
  hashes?: { previous: string; event: string };
}

function showReceipt(receipt: Receipt): void {
  const { error_code, error_message } = receipt;
  setTexts({
    'audit-receipt-title': labelOf(AUDIT_ACTION_NAMES, receipt.action),
    'audit-receipt-detail': JSON.stringify(receipt.detail ?? {}, null, 2),
  });
  setPill('audit-receipt-status', ...outcomeOf(receipt));
  draw(
    'audit-receipt-overview',
    facts([
      ['回执序号', `#${receipt.id}`],
      ['操作时间', dateTime(receipt.created_at)],
      ['可信操作者', receipt.actor],
      ['动作代码', receipt.action],
      ['业务目标', receipt.target || '—'],
      ['请求接口', routeOf(receipt)],
    ]),
  );
  // Either field is enough to show the block, and the markup below fills in a default for the
  // missing one.
  setShown('audit-receipt-error', Boolean(error_code || error_message));
  draw(
    'audit-receipt-error',
    html`<div>
      <strong>${error_code || 'OPERATION_REJECTED'}</strong>
      <span>${error_message || '操作未被后端接受'}</span>
    </div>`,
  );
}

function showVerdict({ style, badge, summary, time, hashes }: ChainVerdict): void {
  // Replaces the whole class list, which removes the style of the previous verdict.
  byId('audit-receipt-chain-status').className = `chain-badge ${style}`;
  byId('audit-receipt-chain-card').className = `fingerprint-card ${style}`;
  setTexts({
    'audit-receipt-chain-status': badge,
    'audit-receipt-chain-summary': summary,
    'audit-receipt-chain-time': time,
  });
  if (hashes) setTexts({ 'audit-receipt-previous-hash': hashes.previous, 'audit-receipt-event-hash': hashes.event });
}

/**
 * Shows the hashes stored with the receipt until the backend's own values arrive.
 */
function pendingVerdict({ previous_hash, event_hash }: Receipt): ChainVerdict {
  return {
    style: 'checking',
    badge: '证据链验签中',
    summary: '正在向后端校验持久化内容与前序链路',
    time: '校验中',
    hashes: { previous: previous_hash || '校验中', event: event_hash || '校验中' },
  };
}

async function verifyReceipt(admin: AdminContext, id: number): Promise<ChainVerdict> {
  const check = await api(admin, 'GET /api/admin/audit-events/:id/verify', { params: [id] });
  const time = `验签 ${dateTime(check.verifiedAt)}`;
  const hashes = { previous: check.previousHash || '—', event: check.eventHash || '—' };
  // Valid only if both the content hash and the chain hold; one failure is enough for the broken
  // verdict.
  if (check.hashValid && check.chainValid) {
    const summary = `已连续校验前 ${check.checkedEventCount} 条回执，内容与链路一致`;
    return { style: 'valid', badge: '证据链验签通过', summary, time, hashes };
  }
  // Names the earliest break the backend found, which may lie before the receipt asked for.
  // Checking #120 with a firstBrokenId of 87 names #87; without one it names #120.
  const summary = `在回执 #${check.firstBrokenId ?? id} 检测到内容或前序链路不一致`;
  return { style: 'invalid', badge: '证据链验签失败', summary, time, hashes };
}

/**
 * Leaves out the hashes, so those drawn by the pending verdict stay on screen when the request
 * fails.
 */
function unavailableVerdict(error: unknown): ChainVerdict {
  return { style: 'invalid', badge: '证据链暂不可验', summary: messageOf(error) || '后端验签请求失败', time: '未完成' };
}

/** Shows one of the loaded receipts, and has the backend check the chain up to it. */
export async function openAdminAuditReceipt(admin: AdminContext, id: number | string): Promise<void> {
  const { store } = admin;
  // The id from a table click is a string and event ids are numbers, so "42" must become 42 for
  // the strict comparison.
  const receipt = store.auditCenter?.events.find((event) => event.id === Number(id));
  if (!receipt) {
    toastError('该操作回执已不在当前查询结果中');
    return;
  }

  // Set before the request starts, since the comparison after the await relies on it.
  store.selectedAuditEvent = receipt;
  showReceipt(receipt);
  showVerdict(pendingVerdict(receipt));
  openDialog(DIALOG);

  // A failed request becomes a verdict of its own, so the dialog does not stay in its checking
  // state.
  const verdict = await verifyReceipt(admin, receipt.id).catch(unavailableVerdict);
  // Another receipt may have taken the dialog meanwhile.
  if (store.selectedAuditEvent?.id === receipt.id) showVerdict(verdict);
}

export function bindReceiptDialog(): void {
  onDismiss(DIALOG, ['audit-receipt-close', 'audit-receipt-done']);
}
