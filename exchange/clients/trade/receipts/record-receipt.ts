/** A receipt opened in the records view is part of the route, so that it can be shared and reopened. */
import { html, type Markup } from '#runtime/markup.ts';
import { byId } from '../../shared/elements.ts';
import type { TradingTimelineItem } from '../answers.ts';
import { type NamedReceipt, pushReceiptRoute, routedReceipt, syncRecordRoute } from '../frame/route.ts';
import { isSheetOpen } from '../frame/sheet.ts';
import { toastFailure } from '../frame/toast.ts';
import { type ReceiptType, state } from '../state.ts';
import { openEntrustReceipt } from './entrust-receipt.ts';
import { openContinuousExecutionReceiptByNo } from './execution-receipt.ts';
import { openTradeReceipt } from './trade-receipt.ts';

/**
 * Typed over ReceiptType, so adding a type there will not compile until it has an opener here.
 */
const OPENERS: Record<ReceiptType, (reference: string) => Promise<void>> = {
  ENTRUST: openEntrustReceipt,
  TRADE: openTradeReceipt,
  EXECUTION_BATCH: openContinuousExecutionReceiptByNo,
};

/**
 * A trade with reference 88 becomes "TRADE:88". The type is part of the key because references of
 * different types could be equal.
 */
const keyOf = ({ type, reference }: NamedReceipt) => `${type}:${reference}`;

/**
 * The key tells which receipt was opened last, not whether it is still on screen, so the sheet
 * must be open as well.
 */
const isShown = (receipt: NamedReceipt) => isSheetOpen() && state.openedRecordReceiptKey === keyOf(receipt);

/** The loaded record that a receipt belongs to; it throws when there is none or it has no receipt. */
export function receiptShareItem(type: string, reference: string): TradingTimelineItem {
  // The type is matched in upper case and the reference without outer spaces, so "trade" and " 88
  // " find the TRADE row 88.
  const item = state.recordTimeline.find(
    (row) => row.type === type.toUpperCase() && row.reference_no === reference.trim(),
  );
  if (!item) throw new Error('当前账期或账户下未找到该交易记录');
  if (!item.receipt_available) throw new Error('该历史记录尚未补录逐笔账本凭证');
  return item;
}

function receiptShareToolbar({ type, reference }: NamedReceipt): Markup {
  return html`
    <div class="list-row boxed receipt-share-toolbar">
      <div><strong>分享可信凭证</strong><small>${reference}</small></div>
      <button class="small-button" data-open-record-share="${reference}" data-record-share-type="${type}">
        二维码 / 分享
      </button>
    </div>`;
}

/**
 * Checks the receipt against the loaded records before it touches the route or the key, then opens
 * it and adds the share toolbar.
 */
async function openRecordReceipt(receipt: NamedReceipt, { updateRoute = true } = {}): Promise<void> {
  try {
    if (!receipt.reference) throw new Error('凭证链接参数无效');
    receiptShareItem(receipt.type, receipt.reference);
  } catch (error) {
    // The route is synced again only when it names a receipt. Otherwise it is left as it was.
    if (routedReceipt()) syncRecordRoute();
    return toastFailure(error);
  }

  // A receipt that came from the route is already named there, so it is not pushed a second time.
  if (updateRoute) pushReceiptRoute(receipt);
  // Set before the wait. If another receipt is opened meanwhile, the key changes, isShown fails
  // for this one, and its toolbar does not land on the other sheet.
  state.openedRecordReceiptKey = keyOf(receipt);
  await OPENERS[receipt.type](receipt.reference);

  const body = byId('sheet-body');
  // The second test keeps a body that already has a toolbar from getting another.
  if (isShown(receipt) && !body.querySelector('.receipt-share-toolbar')) {
    body.insertAdjacentHTML('afterbegin', String(receiptShareToolbar(receipt)));
  }
}

export function openReceipt(type: ReceiptType, reference: string): Promise<void> {
  // Other views skip the record check, the route and the share toolbar.
  if (state.view === 'records') return openRecordReceipt({ type, reference: reference.trim() });
  return OPENERS[type](reference);
}

export async function openRecordReceiptFromRoute(): Promise<void> {
  // Does nothing when the named receipt is already on screen. The timeline must be loaded before
  // this runs, as the record is looked up there.
  const receipt = routedReceipt();
  if (receipt && !isShown(receipt)) await openRecordReceipt(receipt, { updateRoute: false });
}
