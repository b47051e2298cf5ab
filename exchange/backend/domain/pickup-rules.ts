/*
 * Reads the pickup and logistics fields of a request into the forms used inside: a fixed name, a
 * YYYYMMDD date, an upper-case courier number or a UTC time. Each normalizer cleans the text first
 * and then either returns the checked value or throws a `DomainError` with a code of its own.
 * `pickupStatusCode` goes the other way, from a status to its legacy code, and never refuses.
 */
import { dashedDate, isCalendarDate, nowIso, parseInstant } from './dates.ts';
import { DomainError, invariant } from './errors.ts';
import { isOneOf, trimmed, upperCased } from './input.ts';
import { LOGISTICS_STATUSES, type LogisticsStatus, PICKUP_STATUSES, type PickupStatus } from './statuses.ts';

export type PickupType = 'SELF' | 'DISPATCH';

// The misspelt names are what the legacy pages send.
const SELF_PICKUP_NAMES = ['SELF', '01', 'SELFDILIVERY', 'SELFDELIVERY'];
const DISPATCH_NAMES = ['DISPATCH', '02', 'DISPATCHINGDILIVERY', 'DISPATCHINGDELIVERY'];

/**
 * The `Record` type demands a code for every `PickupStatus`, so a status added to that list fails
 * type checking until it has one here.
 */
const LEGACY_STATUS_CODES: Record<PickupStatus, string> = {
  PENDING: '0',
  REVOKED: '1',
  COMPLETED: '2',
  APPROVED: '3',
  REJECTED: '-1',
};

export function normalizePickupType(value: unknown): PickupType {
  // The codes must arrive as text: the number 1 reads as "1", not "01", and is refused.
  const name = upperCased(value);
  if (SELF_PICKUP_NAMES.includes(name)) return 'SELF';
  if (DISPATCH_NAMES.includes(name)) return 'DISPATCH';
  throw new DomainError('INVALID_PICKUP_TYPE', '提货方式必须为自提或配送');
}

/** Takes a date with or without dashes or slashes and gives YYYYMMDD. */
export function normalizePickupDate(value: unknown): string {
  // Without separators "2026-3-1" is "202631", six digits, and fails the form check; "20260230"
  // passes it and is stopped by the calendar check.
  const date = trimmed(value).replace(/[-/]/g, '');
  invariant(/^\d{8}$/.test(date), 'INVALID_PICKUP_DATE', '提货日期必须使用 YYYYMMDD 格式');
  invariant(isCalendarDate(dashedDate(date)), 'INVALID_PICKUP_DATE', '提货日期无效');
  return date;
}

/**
 * An unknown status gets the same code as PENDING.
 */
export const pickupStatusCode = (status: string): string =>
  isOneOf(PICKUP_STATUSES, status) ? LEGACY_STATUS_CODES[status] : '0';

export function normalizeCourierNo(value: unknown, { required = true } = {}): string {
  const courierNo = upperCased(value);
  // Optional means only that it may be empty; a number that is given must still match the pattern.
  if (!courierNo && !required) return '';
  invariant(/^[A-Z0-9-]{6,40}$/.test(courierNo), 'INVALID_COURIER_NO', '承运单号只能包含 6-40 位字母、数字或短横线');
  return courierNo;
}

export function normalizeLogisticsStatus(value: unknown, fallback = 'IN_TRANSIT'): LogisticsStatus {
  // The fallback passes through the same check, so it must itself be a listed status.
  const status = upperCased(value || fallback);
  invariant(isOneOf(LOGISTICS_STATUSES, status), 'INVALID_LOGISTICS_STATUS', '物流状态无效');
  return status;
}

export function normalizeLogisticsTime(value: unknown): string {
  // An empty value means now, but an unreadable one is refused and not replaced by the current
  // time.
  const instant = value ? parseInstant(value) : nowIso();
  invariant(instant, 'INVALID_LOGISTICS_TIME', '物流时间无效');
  return instant;
}
