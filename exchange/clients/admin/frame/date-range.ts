/**
 * A report's date range is chosen in "<prefix>-start-date" and "<prefix>-end-date". The shown report's is told in
 * "<prefix>-range-label", and why the chosen one was refused in "<prefix>-range-refusal".
 */

import { controlValue, controlValues, setControlValue, setText, whileBusy } from '../../shared/elements.ts';
import { on, onClick } from '../../shared/events.ts';
import { number } from '../../shared/format.ts';
import { isRefusedQuery } from './api.ts';
import { attempt } from './toast.ts';

export interface DateRange {
  startDate: string;
  endDate: string;
}

const TREND_DAYS = 14;

const inputsOf = (prefix: string): DateRange => ({ startDate: `${prefix}-start-date`, endDate: `${prefix}-end-date` });

/** An empty bound asks for the backend's default. */
export const chosenRange = (prefix: string) => controlValues(inputsOf(prefix));

/** An empty text takes the refusal back. */
export const showRangeRefusal = (prefix: string, refusal: string) => setText(`${prefix}-range-refusal`, refusal);

/** A date that the administrator has chosen stays; an empty one takes the report's. */
export function showRange(prefix: string, range: DateRange & { dayCount: number }): void {
  const inputs = inputsOf(prefix);
  for (const bound of ['startDate', 'endDate'] as const) {
    if (!controlValue(inputs[bound])) setControlValue(inputs[bound], range[bound]);
  }
  setText(`${prefix}-range-label`, `${range.startDate} 至 ${range.endDate} · ${number(range.dayCount)} 天`);
}

/** A trend's rows, oldest first: the newest days that had activity or, when none had, just the newest days. */
export function trendDays<Day>(newestFirst: readonly Day[], hadActivity: (day: Day) => boolean): Day[] {
  const active = newestFirst.filter(hadActivity);
  return (active.length > 0 ? active : newestFirst).slice(0, TREND_DAYS).reverse();
}

/** Binds the dates and "<prefix>-refresh-button". `generate` reads and shows the report. */
export function bindRange(prefix: string, generate: () => Promise<void>): void {
  const button = `${prefix}-refresh-button`;
  const takeRefusalBack = () => showRangeRefusal(prefix, '');
  for (const input of Object.values(inputsOf(prefix))) on(input, 'input', takeRefusalBack);
  onClick(button, () => {
    takeRefusalBack();
    return whileBusy(button, '生成中…', () =>
      attempt(() =>
        generate().catch((error) => {
          if (isRefusedQuery(error)) showRangeRefusal(prefix, error.message);
          throw error;
        }),
      ),
    );
  });
}
