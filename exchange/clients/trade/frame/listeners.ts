/*
 * Connects the page's events to their handlers, once, at start-up. Clicks, input and changes are
 * caught on the document, so they still work for elements that a later render draws. The sheet and
 * the receipt share have buttons and backdrops of their own, looked up by id. History moves lead
 * to a route sync, and visibility changes and unloading govern the market stream.
 */
import { byId } from '../../shared/elements.ts';
import { onClick } from '../../shared/events.ts';
import { state } from '../state.ts';
import { shareReceiptNative } from '../views/records/share.ts';
import { handleDocumentClick } from './clicks.ts';
import { copyText } from './clipboard.ts';
import { handleDocumentChange, handleDocumentInput } from './inputs.ts';
import { closeMarketStream, followVisibility } from './live-refresh.ts';
import { queueRouteSync } from './navigation.ts';
import { closeReceiptShare, closeSheet, confirmSheet } from './sheet.ts';

/** A tap beside a dialog closes it; one inside it only bubbles through the backdrop. */
function onBackdropClick(id: string, action: () => void): void {
  // The element is looked up at installation, so the backdrop must be in the page by then.
  const backdrop = byId(id);
  backdrop.addEventListener('click', (event) => {
    if (event.target === backdrop) action();
  });
}

async function copyReceiptLink(): Promise<void> {
  if (state.receiptSharePayload) await copyText(state.receiptSharePayload.url, '凭证链接已复制');
}

export function installListeners(): void {
  document.addEventListener('click', handleDocumentClick);
  document.addEventListener('input', handleDocumentInput);
  document.addEventListener('change', handleDocumentChange);

  onClick('sheet-close', closeSheet);
  onClick('sheet-cancel', closeSheet);
  onBackdropClick('sheet-backdrop', closeSheet);
  onClick('sheet-confirm', confirmSheet);

  onClick('receipt-share-close', closeReceiptShare);
  onBackdropClick('receipt-share-backdrop', closeReceiptShare);
  onClick('receipt-share-copy', copyReceiptLink);
  onClick('receipt-share-native', shareReceiptNative);

  // Going back between two hashes can fire both events; `queueRouteSync` restarts its timer, so
  // the route is followed once.
  addEventListener('popstate', queueRouteSync);
  addEventListener('hashchange', queueRouteSync);
  document.addEventListener('visibilitychange', followVisibility);
  addEventListener('beforeunload', closeMarketStream);
  addEventListener('keydown', (event) => {
    if (event.key === 'Escape') closeReceiptShare();
  });
}
