import { reloadFailure } from '../../shared/toast.ts';
import { loadCore } from '../data/core.ts';
import { loadStockDetail } from '../data/instrument.ts';
import { loadRecordsData, loadSafetyData } from '../data/services.ts';
import { showsInstrument } from '../lookups.ts';
import { state } from '../state.ts';
import { clearPreflights } from '../views/trade/form.ts';
import { queueTradePreflight } from '../views/trade/preflight.ts';
import { setLoading } from './loading.ts';
import { render } from './render.ts';
import { sendFromSheet } from './sheet.ts';
import { refuse, toast } from './toast.ts';

interface Effects {
  /** Reads again what the write has changed. */
  reload(): Promise<void>;
  /** Opens the sheet that the member gets for it, over the reloaded view. */
  showResult?(): unknown;
}

interface Aftermath<Result> {
  /** Reads again a list that only this write changes. */
  reloadOwn?(): Promise<void>;
  showResult?(result: Result): unknown;
}

async function reloadAfterWrite(): Promise<void> {
  if (!showsInstrument()) state.stockDetails.delete(state.selectedCode);
  await loadCore();
  if (state.view === 'records') await loadRecordsData();
  if (state.view === 'safety') await loadSafetyData();
  if (showsInstrument()) await loadStockDetail(state.selectedCode, { force: true });
}

/**
 * Says what a write has done, and shows its effects. A read that fails now is told behind what was done: alone, it would
 * invite the member to do it again. For the same reason the trade form waits for a new check.
 */
export async function showEffects(done: string, { reload, showResult }: Effects): Promise<void> {
  clearPreflights();
  setLoading(true);
  try {
    await reload().finally(render);
    toast(done);
    await showResult?.();
  } catch (error) {
    refuse(reloadFailure(error, done));
    if (state.view === 'trade') queueTradePreflight();
  } finally {
    setLoading(false);
  }
}

/** Sends the sheet's command. `write` must only write, or a failed read would offer to repeat it. */
export async function runMutation<Result>(
  write: () => Promise<Result>,
  done: string | ((result: Result) => string),
  { reloadOwn, showResult }: Aftermath<Result> = {},
): Promise<void> {
  const result = await sendFromSheet(write);
  await showEffects(typeof done === 'string' ? done : done(result), {
    async reload() {
      await reloadOwn?.();
      await reloadAfterWrite();
    },
    showResult: () => showResult?.(result),
  });
}
