/** A report's date range is chosen in "<prefix>-start-date" and "<prefix>-end-date", and told in "<prefix>-range-label". */

import { controlValue, controlValues, setControlValue, setText, whileBusy } from '../../shared/elements.ts';
import { onClick } from '../../shared/events.ts';
import { number } from '../../shared/format.ts';
import { attempt, toast } from './toast.ts';

export interface DateRange {
  startDate: string;
  endDate: string;
}

const TREND_DAYS = 14;

const inputsOf = (prefix: string): DateRange => ({ startDate: `${prefix}-start-date`, endDate: `${prefix}-end-date` });

/** An empty bound asks for the backend's default. */
export const chosenRange = (prefix: string) => controlValues(inputsOf(prefix));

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

/** Binds "<prefix>-refresh-button". `generate` reads and draws the report, and answers the text of its success. */
export function onGenerate(prefix: string, generate: () => Promise<string>): void {
  const button = `${prefix}-refresh-button`;
  onClick(button, () => whileBusy(button, '生成中…', () => attempt(async () => toast(await generate()))));
}
