/*
 * Answers three questions about a rollout authorization: how its window reads as text, whether
 * that window is open now, and how much of the exposure cap the ledger entries take up.
 */
import type { ExposureEntry, RolloutAuthorization } from '../../domain/rollouts.ts';
import { formatDate } from '../../kit/format.ts';
import { sumOf } from '../../kit/lists.ts';

export function formatWindow({ startsAt, endsAt }: RolloutAuthorization): string {
  return `${formatDate(startsAt, 'monthDay')}—${formatDate(endsAt, 'monthDay')}`;
}

/**
 * The start belongs to the window and the end doesn't. A time that can't be parsed becomes NaN,
 * which fails its comparison, so the window counts as closed.
 */
export function isWindowOpen({ startsAt, endsAt }: RolloutAuthorization): boolean {
  const now = Date.now();
  return now >= Date.parse(startsAt) && now < Date.parse(endsAt);
}

/** Consumed exposure stays reserved: only a release makes room under the cap. */
export function exposureOf(entries: readonly ExposureEntry[], capMinor: number) {
  const total = (wanted: ExposureEntry['kind']) =>
    sumOf(entries, ({ kind, amountMinor }) => (kind === wanted ? amountMinor : 0));
  // With RESERVE 500, RELEASE 200 and CONSUME 100, reservedMinor is 300 and consumedMinor 100.
  // Against a cap of 1200 that is 25 percent.
  const reservedMinor = total('RESERVE') - total('RELEASE');
  // A cap of zero or less yields 0 instead of a division by zero, and the upper limit of 100 keeps
  // the bar inside its track.
  const percent = capMinor > 0 ? Math.min(100, (reservedMinor * 100) / capMinor) : 0;
  return { reservedMinor, consumedMinor: total('CONSUME'), percent };
}
