/** A report's date range is chosen in "<prefix>-start-date" and "<prefix>-end-date", and told in "<prefix>-range-label". */

import { controlValue, controlValues, setControlValue, setText } from '../../shared/elements.ts';
import { number } from '../../shared/format.ts';

export interface DateRange {
  startDate: string;
  endDate: string;
}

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
