/** The trading client means something else by these two names, so they stay where it cannot import them. */
import { yuan } from '../../shared/format.ts';
import { asNumber, type Figure } from '../../shared/numbers.ts';
import type { Instant } from '../../shared/time.ts';

/** An amount in fen, shown in yuan. */
export const money = (fen: Figure): string => yuan(asNumber(fen) / 100);

export function dateTime(instant: Instant): string {
  const date = new Date(instant || Number.NaN);
  return Number.isNaN(date.getTime()) ? '—' : date.toLocaleString('zh-CN', { hour12: false });
}
