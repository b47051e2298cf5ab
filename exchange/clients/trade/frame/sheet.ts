/** The action sheet: the one place where the member confirms a command or reads a receipt. */
import { type MarkupValue, setMarkup } from '#runtime/markup.ts';
import { byId, queryAll, setDisabled, setShown, setText, setTexts } from '../../shared/elements.ts';
import { state } from '../state.ts';
import { underMask } from './loading.ts';
import { routedReceipt, syncRecordRoute } from './route.ts';
import { toastFailure } from './toast.ts';

export interface Sheet {
  kicker?: string;
  title: string;
  body: MarkupValue;
  confirm?: string;
  tone?: 'red' | 'green';
  /** What it throws is shown as a toast and the sheet stays open. A sheet without one just closes. */
  onConfirm?: () => unknown;
}

const CONFIRM = 'sheet-confirm';

let sheetHandler: (() => unknown) | undefined;

export const isSheetOpen = () => sheetHandler !== undefined;

export function setConfirmButton(label: string, { busy = false } = {}): void {
  setText(CONFIRM, label);
  setDisabled(CONFIRM, busy);
}

/** Replaces the sheet that is open, if one is. */
export function openSheet({
  kicker = '交易确认',
  title,
  body,
  confirm = '确认',
  tone = 'red',
  onConfirm,
}: Sheet): void {
  setTexts({ 'sheet-kicker': kicker, 'sheet-title': title });
  setMarkup(byId('sheet-body'), body);
  byId(CONFIRM).className = `primary-button ${tone}`;
  setConfirmButton(confirm);
  sheetHandler = onConfirm ?? (() => closeSheet());
  setShown('sheet-backdrop', true);
  requestAnimationFrame(() => {
    byId('action-sheet').scrollTop = 0;
  });
}

/** Opens a sheet whose content has to be read first. A failed read is shown as a toast and opens nothing. */
export function loadThenOpen(load: () => Promise<Sheet>): Promise<void> {
  return underMask(async () => openSheet(await load()));
}

/** Makes one button of a switch in the sheet the active one. The buttons are those that carry the attribute. */
export function activateChoice(attribute: string, chosen: Element): void {
  for (const button of queryAll(`[${attribute}]`, byId('sheet-body'))) {
    button.classList.toggle('active', button === chosen);
  }
}

export function activeChoice(attribute: string): string | undefined {
  return byId('sheet-body').querySelector(`[${attribute}].active`)?.getAttribute(attribute) ?? undefined;
}

export function closeReceiptShare(): void {
  setShown('receipt-share-backdrop', false);
  byId('receipt-share-image').removeAttribute('src');
  state.receiptSharePayload = null;
}

export function closeSheet({ clearReceiptRoute = true } = {}): void {
  closeReceiptShare();
  setShown('sheet-backdrop', false);
  sheetHandler = undefined;
  if (clearReceiptRoute && routedReceipt()) syncRecordRoute();
}

export async function confirmSheet(): Promise<void> {
  try {
    await sheetHandler?.();
  } catch (error) {
    toastFailure(error);
  }
}

/** Sends the sheet's command. Once it has succeeded the sheet is closed, so that it cannot be sent twice. */
export async function sendFromSheet<Result>(command: () => Promise<Result>): Promise<Result> {
  setConfirmButton('处理中…', { busy: true });
  try {
    const result = await command();
    closeSheet();
    return result;
  } catch (error) {
    setConfirmButton('重试');
    throw error;
  }
}
