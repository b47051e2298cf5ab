/** A receipt is shared as a link that names the record only; whoever opens it reads it with their own account. */

import { encodePart } from '#runtime/text.ts';
import { byId, setShown, setTexts } from '../../../shared/elements.ts';
import { copyText } from '../../frame/clipboard.ts';
import { recordReceiptUrl } from '../../frame/route.ts';
import { toast, toastFailure } from '../../frame/toast.ts';
import { RECEIPT_SHARE_NAMES } from '../../kit/vocabulary.ts';
import { receiptShareItem } from '../../receipts/record-receipt.ts';
import { type ReceiptSharePayload, state } from '../../state.ts';

/**
 * Replacing the whole class name drops the previous status, so two never apply at once. The
 * caption stays visible while loading and on error, and is hidden once the code has loaded.
 */
function setCodeStatus(status: 'loading' | 'ready' | 'error', text: string): void {
  const frame = byId('receipt-share-qr');
  frame.className = `receipt-share-qr ${status}`;
  const line = frame.querySelector('span');
  if (!line) return;
  line.textContent = text;
  line.hidden = status === 'ready';
}

/**
 * Type and reference come from the item that receiptShareItem returns, not from the raw arguments.
 * A record without a stock name is titled by its stock code.
 */
function sharePayload(typeText: string, referenceText: string): ReceiptSharePayload {
  const { type, reference_no: reference, stock_name, stock_code } = receiptShareItem(typeText, referenceText);
  const title = `${RECEIPT_SHARE_NAMES[type]} · ${stock_name || stock_code}`;
  return { type, reference, title, url: recordReceiptUrl({ type, reference }) };
}

function showDialog(payload: ReceiptSharePayload): void {
  // Stored for shareReceiptNative, which later shares the same link that the code on screen
  // encodes.
  state.receiptSharePayload = payload;
  setTexts({ 'receipt-share-title': RECEIPT_SHARE_NAMES[payload.type], 'receipt-share-reference': payload.reference });
  setCodeStatus('loading', '正在生成二维码…');
  setShown('receipt-share-backdrop', true);

  const image = byId<HTMLImageElement>('receipt-share-image');
  // Both handlers are set before the source, so neither outcome is missed. Assigning them also
  // replaces those of an earlier opening.
  image.onload = () => setCodeStatus('ready', '');
  image.onerror = () => setCodeStatus('error', '二维码生成失败，请复制链接');
  // The dialog may be open on this very link, and an unchanged source would report no load.
  image.removeAttribute('src');
  image.src = `/api/mobile/receipt-share-qr?data=${encodePart(payload.url)}`;
}

/**
 * The payload is built before showDialog runs, so a failure there only raises a toast and leaves
 * an open dialog and its stored payload as they were.
 */
export function openReceiptShare(type: string, reference: string): void {
  try {
    showDialog(sharePayload(type, reference));
  } catch (error) {
    toastFailure(error);
  }
}

export async function shareReceiptNative(): Promise<void> {
  if (!state.receiptSharePayload) return;
  const { title, reference, url } = state.receiptSharePayload;
  // Without the Web Share API, copying the link is the whole action.
  if (!navigator.share) return copyText(url, '当前浏览器不支持系统分享，链接已复制');
  try {
    await navigator.share({ title, text: `${title}\n业务编号：${reference}`, url });
    toast('凭证链接已分享');
  } catch (error) {
    // Closing the system's share panel rejects with AbortError. That is the user's choice, so it
    // neither copies the link nor shows a message, while other failures fall back to copying.
    const wasCancelled = error instanceof Error && error.name === 'AbortError';
    if (!wasCancelled) await copyText(url, '系统分享不可用，链接已复制');
  }
}
