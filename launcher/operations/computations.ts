import { createHash, createHmac, randomBytes, randomUUID } from 'node:crypto';
import type { Operations } from '#runtime/protocol.ts';
import { OperationError } from './dispatch.ts';

const DEVICE_LOCALE = 'zh-CN';

/** Making a formatter costs far more than using one, and the apps use only a few. */
function remembered<Options, Formatter>(make: new (locale: string, options?: Options) => Formatter) {
  const formatters = new Map<string, Formatter>();
  return (locale: string, options?: Options): Formatter => {
    const key = JSON.stringify([locale, options]);
    const formatter = formatters.get(key) ?? new make(locale, options);
    formatters.set(key, formatter);
    return formatter;
  };
}

const dateFormat = remembered<Intl.DateTimeFormatOptions, Intl.DateTimeFormat>(Intl.DateTimeFormat);
const numberFormat = remembered<Intl.NumberFormatOptions, Intl.NumberFormat>(Intl.NumberFormat);

/** JSON writes a number that is not finite as null. */
const numberOf = (value: number | null) => value ?? Number.NaN;

type Computation = 'uuid' | 'random' | 'hash' | 'formatDate' | 'dateParts' | 'formatNumber' | 'url';

/** The operations that keep nothing. */
export const computations: Pick<Operations, Computation> = {
  uuid: () => randomUUID(),
  random: ({ size }) => randomBytes(size).toString('base64'),
  hash({ algorithm, data, key }) {
    if (algorithm !== 'sha256') throw new OperationError(`Unknown algorithm ${algorithm}`, 'UNKNOWN_ALGORITHM');
    const hash = typeof key === 'string' ? createHmac(algorithm, Buffer.from(key, 'base64')) : createHash(algorithm);
    return hash.update(data, 'base64').digest('base64');
  },

  formatDate: ({ time, locale, options }) => dateFormat(locale ?? DEVICE_LOCALE, options).format(numberOf(time)),
  // Parts are read by code, not by people: English weekdays and ASCII digits.
  dateParts: ({ time, options }) => dateFormat('en-US', options).formatToParts(numberOf(time)),
  formatNumber: ({ value, locale, options }) => numberFormat(locale ?? DEVICE_LOCALE, options).format(numberOf(value)),

  url({ value, base }) {
    const { href, origin, protocol, host, hostname, pathname, search, hash } = new URL(value, base);
    return { href, origin, protocol, host, hostname, pathname, search, hash };
  },
};
