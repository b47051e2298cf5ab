/** The accounting periods of the records and funds views, which are chosen in the same way. */
import { html, type Markup } from '#runtime/markup.ts';
import { fieldValue } from '../../shared/elements.ts';
import { type DatePreset, state } from '../state.ts';
import { type Choice, chips } from './blocks.ts';
import { businessInputDate, shiftInputDate } from './dates.ts';
import { field, input } from './fields.ts';

/**
 * These words are spliced into state keys, element ids and data attributes, for example
 * `recordDatePreset`, `record-start-date` and `data-apply-record-date`. Renaming one means
 * renaming all of those.
 */
export type PeriodKind = 'record' | 'fund';

/** YYYY-MM-DD, both included; empty for an open end. */
interface DateRange {
  start: string;
  end: string;
}

/**
 * Lengths in days for the presets that are counted back from the business day; 'ALL' and 'CUSTOM'
 * are handled before this table is read.
 */
const PRESET_DAYS = { '7D': 7, '30D': 30, '90D': 90 };
const PRESETS: Choice[] = [
  ['7D', '近 7 日'],
  ['30D', '近 30 日'],
  ['90D', '近 90 日'],
  ['ALL', '全部'],
  ['CUSTOM', '自定义'],
];

/**
 * Both ends count, hence 1 - days: seven days ending 2026-03-11 start on 2026-03-05.
 */
const firstOfDays = (days: number, end: string) => shiftInputDate(end, 1 - days);

function dateRange(kind: PeriodKind): DateRange {
  const preset = state[`${kind}DatePreset`];
  if (preset === 'ALL') return { start: '', end: '' };
  if (preset === 'CUSTOM') return { start: state[`${kind}StartDate`], end: state[`${kind}EndDate`] };
  const end = businessInputDate();
  return { start: firstOfDays(PRESET_DAYS[preset], end), end };
}

function dateSummary(kind: PeriodKind): string {
  const { start, end } = dateRange(kind);
  if (start && end) return `${start} 至 ${end}`;
  return kind === 'record' ? '全部历史' : '全部账期';
}

export const recordDateRange = () => dateRange('record');
export const fundDateRange = () => dateRange('fund');
export const recordDateSummary = () => dateSummary('record');

/** A custom period that has no dates yet starts out as the period that was shown. */
export function setPreset(kind: PeriodKind, preset: DatePreset): void {
  // Must be read before the preset changes, because `dateRange` follows the stored preset.
  const shown = dateRange(kind);
  state[`${kind}DatePreset`] = preset;
  if (preset !== 'CUSTOM') return;
  // Dates from an earlier custom period are kept. The end is filled first since the start may be
  // counted from it: coming from 'ALL' on business day 2026-03-11, the period becomes 2026-02-10
  // to 2026-03-11.
  state[`${kind}EndDate`] ||= shown.end || businessInputDate();
  state[`${kind}StartDate`] ||= shown.start || firstOfDays(PRESET_DAYS['30D'], state[`${kind}EndDate`]);
}

/** Takes the typed dates as the custom period, or says why not. */
export function takeTypedPeriod(kind: PeriodKind): string | undefined {
  const start = fieldValue(`${kind}-start-date`);
  const end = fieldValue(`${kind}-end-date`);
  if (!start || !end) return '请选择完整的开始和结束日期';
  // Dates written as YYYY-MM-DD sort as text in calendar order. Equal dates pass and give a period
  // of one day.
  if (start > end) return '开始日期不能晚于结束日期';
  // Stored only after both checks, so refused input leaves the previous period in place.
  state[`${kind}StartDate`] = start;
  state[`${kind}EndDate`] = end;
  return undefined;
}

function customDates(kind: PeriodKind): Markup {
  // The ids passed to this helper must match those that `takeTypedPeriod` reads.
  const date = (label: string, id: string, value: string) =>
    field({ label, control: input({ id, type: 'date', value }) });
  return html`
    <div class="period-custom">
      ${date('开始日期', `${kind}-start-date`, state[`${kind}StartDate`])}
      <span>—</span>
      ${date('结束日期', `${kind}-end-date`, state[`${kind}EndDate`])}
      <button class="secondary-button" data-apply-${kind}-date>查询</button>
    </div>`;
}

/** `count` says how many rows the period shows. */
export function periodPicker(kind: PeriodKind, count: Markup): Markup {
  const preset = state[`${kind}DatePreset`];
  return html`
    <section class="card period-picker">
      <header class="list-row"><div><small>查询账期</small><strong>${dateSummary(kind)}</strong></div>${count}</header>
      ${chips(`data-${kind}-date-preset`, PRESETS, preset)}
      ${preset === 'CUSTOM' && customDates(kind)}
    </section>`;
}
