/*
 * Changes the period that a view covers, by preset or by typed dates, and then reloads that view.
 */
import { oneOf } from '../kit/format.ts';
import { type PeriodKind, setPreset, takeTypedPeriod } from '../kit/period.ts';
import { DATE_PRESETS } from '../state.ts';
import { reloadView } from './navigation.ts';
import { render } from './render.ts';
import { syncRecordRoute } from './route.ts';
import { refuse } from './toast.ts';

/** A custom period loads nothing until its dates are applied. */
export async function choosePreset(kind: PeriodKind, value: string): Promise<void> {
  // An unknown value falls back to the 30-day preset.
  const preset = oneOf(DATE_PRESETS, value) ?? '30D';
  setPreset(kind, preset);
  // The record filters are mirrored in the hash before the reload, so the address is right even if
  // loading fails.
  if (kind === 'record') syncRecordRoute();
  if (preset === 'CUSTOM') render();
  else await reloadView();
}

export async function applyCustomPeriod(kind: PeriodKind): Promise<void> {
  const refusal = takeTypedPeriod(kind);
  if (refusal) return refuse(refusal);
  if (kind === 'record') syncRecordRoute();
  await reloadView();
}
