import { loadCore } from '../data/core.ts';
import { loadStockDetail } from '../data/instrument.ts';
import { loadRecordsData, loadSafetyData } from '../data/services.ts';
import { showsInstrument } from '../lookups.ts';
import { state } from '../state.ts';
import { setLoading } from './loading.ts';
import { render } from './render.ts';
import { sendFromSheet } from './sheet.ts';
import { toast } from './toast.ts';

async function reloadAfterWrite(): Promise<void> {
  await loadCore();
  if (state.view === 'records') await loadRecordsData();
  if (state.view === 'safety') await loadSafetyData();
  state.stockDetails.delete(state.selectedCode);
  if (showsInstrument()) await loadStockDetail(state.selectedCode, true);
}

/**
 * Runs a confirmed write and shows its effects. `write` must only write: a list that it changes is read again by
 * `reloadOwn`, after the sheet has closed, so that a failed read never offers to repeat the write.
 */
export async function runMutation<Result>(
  write: () => Promise<Result>,
  successMessage: string,
  reloadOwn?: () => Promise<void>,
): Promise<Result> {
  const result = await sendFromSheet(write);
  setLoading(true);
  try {
    await reloadOwn?.();
    await reloadAfterWrite();
    render();
    toast(successMessage);
    return result;
  } finally {
    setLoading(false);
  }
}
