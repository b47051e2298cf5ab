/*
 * Holds the rules for when a task deserves notice or a new check, with the formatting and
 * addresses that the page's sections share.
 */
import { type ConsumerTask, isActive, type WatchChange, type WatchCheck } from '../../lib/consumer-intent.ts';
import { formatMinor, formatTime } from '../../lib/format.ts';
import { withQuery } from '../../lib/service.ts';

const DAY_MS = 86_400_000;
const staleCheckAge = DAY_MS;
/**
 * A first or unchanged result is left out, so it raises no alert.
 */
const attentionChanges: WatchChange[] = ['better_match', 'fee_down', 'fee_up', 'no_match'];

export const NEW_SELECTION = '/quelm/#selection';

export const checkChangeLabels: Record<WatchChange, string> = {
  first_check: '首次结果',
  unchanged: '暂无变化',
  better_match: '最佳匹配变化',
  fee_down: '费用降低',
  fee_up: '费用变化',
  no_match: '暂无可信匹配',
};

export type CheckedTask = ConsumerTask & { latestCheck: WatchCheck };

export function needsAttention(task: ConsumerTask): task is CheckedTask {
  const change = task.latestCheck?.change;
  return isActive(task) && attentionChanges.some((notable) => notable === change);
}

/**
 * An expired or paused task is never stale. A missing check time parses to NaN, which fails the
 * comparison and so makes a live task stale.
 */
export function isStale(task: ConsumerTask): boolean {
  const now = Date.now();
  const watched = isActive(task) && Date.parse(task.expiresAt) > now;
  const checkedLately = Date.parse(task.lastCheckedAt ?? '') > now - staleCheckAge;
  return watched && !(task.latestCheck && checkedLately);
}

/**
 * Rounds up, so 36 hours left shows 2 days, and a past time shows 0.
 */
export const daysLeft = (time: string) => Math.max(0, Math.ceil((Date.parse(time) - Date.now()) / DAY_MS));

export const formatCheckTime = (time: string) =>
  formatTime(time, { month: 'short', day: 'numeric', hour: '2-digit', minute: '2-digit' }, '时间未知');

export const formatCurrencyMinor = (minor: number, currency: string) => `${currency} ${formatMinor(minor)}`;

/** The selection home, opened on a task's conditions. */
export const continueAddress = (task: ConsumerTask) => `${withQuery('/quelm/', { task: task.id })}#selection`;
