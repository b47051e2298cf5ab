/*
 * Replaces `Intl` and the `toLocale...` methods of dates and numbers with calls to the bridge.
 * Both routes meet in `formatDate` and `formatNumber`, which reduce the value to a plain number
 * and let `settingsOf` decide whether the locale travels along. `formatToParts` makes a bridge
 * call of its own and leaves the locale out.
 */
import { type Bridge, defineGlobals } from '../bridge.ts';

interface LocaleOptions {
  bridge: Bridge;
  /** Name the caller's locale to the host; otherwise the host formats in its own. */
  sendsLocale: boolean;
}

type DateOptions = Intl.DateTimeFormatOptions;

const DAY: DateOptions = { year: 'numeric', month: '2-digit', day: '2-digit' };
const MINUTE: DateOptions = { hour: '2-digit', minute: '2-digit' };
const SECOND: DateOptions = { ...MINUTE, second: '2-digit' };

/** The engine has no locale data: dates and numbers are formatted by the host. */
export function installLocale({ bridge, sendsLocale }: LocaleOptions): void {
  // When the locale is not sent, the host gets an options record in any case, if need be an empty
  // one.
  const settingsOf = <Options>(locale?: string, options?: Options) =>
    sendsLocale ? { locale, options } : { options: options ?? {} };

  const formatDate = (date: Date | number, locale?: string, options?: DateOptions) =>
    bridge('formatDate', { time: Number(date), ...settingsOf(locale, options) });

  const formatNumber = (value: number, locale?: string, options?: Intl.NumberFormatOptions) =>
    bridge('formatNumber', { value: Number(value), ...settingsOf(locale, options) });

  class DateTimeFormat {
    constructor(
      private readonly locale?: string,
      private readonly options?: DateOptions,
    ) {}

    /**
     * An arrow field keeps its instance when it is passed on alone, as in
     * `dates.map(formatter.format)`.
     */
    format = (date: Date | number = Date.now()) => formatDate(date, this.locale, this.options);

    formatToParts(date: Date | number = Date.now()) {
      return bridge('dateParts', { time: Number(date), options: this.options ?? {} });
    }
  }

  class NumberFormat {
    constructor(
      private readonly locale?: string,
      private readonly options?: Intl.NumberFormatOptions,
    ) {}

    format = (value: number) => formatNumber(value, this.locale, this.options);
  }

  defineGlobals({ Intl: { DateTimeFormat, NumberFormat } });
  Object.assign(Date.prototype, {
    toLocaleString(this: Date, locale?: string, options?: DateOptions) {
      // The caller's options come last: `{ hour: 'numeric' }` changes the hour and keeps the day
      // and the minute.
      return formatDate(this, locale, { ...DAY, ...MINUTE, ...options });
    },
    toLocaleDateString(this: Date, locale?: string, options?: DateOptions) {
      return formatDate(this, locale, options ?? DAY);
    },
    toLocaleTimeString(this: Date, locale?: string, options?: DateOptions) {
      // Options that name an hour are taken as they are. Others are laid over the defaults, so `{
      // hour12: false }` still asks for hour, minute and second.
      return formatDate(this, locale, options?.hour ? options : { ...SECOND, ...options });
    },
  });
  Object.assign(Number.prototype, {
    toLocaleString(this: number, locale?: string, options?: Intl.NumberFormatOptions) {
      return formatNumber(this, locale, options);
    },
  });
}
