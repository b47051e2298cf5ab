/** The receipt of the last verified export, which stays on the device. */
import { html, type Markup } from '#runtime/markup.ts';
import { accountSessionStorage, accountStorage } from '../../../shared/account.ts';
import { mark } from '../../kit/blocks.ts';
import { dateTime } from '../../kit/dates.ts';
import { type RecordExportReceipt, state } from '../../state.ts';

const STORAGE_KEY = 'kvt-h5-last-record-export';
/** The second is used only when the first fails. */
const STORES = [accountStorage, accountSessionStorage];
const HASH_SHOWN = 18;

export const isSha256 = (value: unknown): value is string => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value);

function storedText(): string | undefined {
  for (const store of STORES) {
    try {
      const text = store.getItem(STORAGE_KEY);
      if (text) return text;
    } catch {
      // A store that cannot be read holds no receipt.
    }
  }
  return undefined;
}

export function recordExportReceipt(): RecordExportReceipt | null {
  try {
    const receipt = JSON.parse(storedText() ?? 'null');
    return isSha256(receipt?.sha256) ? receipt : null;
  } catch {
    return null;
  }
}

export function keepExportReceipt(receipt: RecordExportReceipt): void {
  state.recordExportReceipt = receipt;
  for (const store of STORES) {
    try {
      store.setItem(STORAGE_KEY, JSON.stringify(receipt));
      return;
    } catch {
      // The file is worth saving even when its receipt lasts only as long as the page.
    }
  }
}

export function ownExportReceipt(): RecordExportReceipt | undefined {
  return state.recordExportReceipt?.account === state.account ? state.recordExportReceipt : undefined;
}

export function renderRecordExportReceipt(): Markup | false {
  const receipt = ownExportReceipt();
  if (!receipt || !isSha256(receipt.filterSha256)) return false;
  return html`
    <button class="record-export-receipt card list-row" data-record-export-receipt>
      ${mark('✓', 'done')}
      <div>
        <strong>最近导出 · 已校验</strong>
        <small>${receipt.count} 条 · ${dateTime(receipt.exportedAt)}</small>
        <code>${receipt.sha256.slice(0, HASH_SHOWN)}…</code>
      </div>
      <span class="link">查看回执 ›</span>
    </button>`;
}

export function updateRecordExportReceipt(): void {
  document.querySelector('.record-export-receipt')?.remove();
  const card = html`${renderRecordExportReceipt()}`;
  document.querySelector('.record-export-panel')?.insertAdjacentHTML('afterend', String(card));
}
