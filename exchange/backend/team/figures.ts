import { money } from '../domain/money.ts';

/** Rounds to one decimal, ties away from zero. */
export function oneDecimal(value: number): number {
  return roundAway(value * 10) / 10;
}

/** `part` of `total` in percent with one decimal; 0 for a total of 0. */
export function percentage(part: number, total: number): number {
  // Dividing last keeps a tie between whole numbers exact.
  return total ? roundAway((part * 1000) / total) / 10 : 0;
}

function roundAway(value: number): number {
  return (value < 0 ? -Math.round(-value) : Math.round(value)) || 0;
}

/** The cents of a text that `money` made. */
export function centsOf(moneyText: string): number {
  return Number(moneyText.replace('.', ''));
}

/** The named amounts of a record as money texts. */
export function moneyTexts<Name extends string>(amounts: Record<Name, number>): Record<Name, string> {
  const texts = Object.entries<number>(amounts).map(([name, cents]) => [name, money(cents)]);
  return Object.fromEntries(texts);
}

/** `cents` at a rate in basis points, rounded to whole cents with halves up. */
export function share(cents: number, rateBp: number): number {
  // Split first: the plain product of a large turnover and a rate leaves the safe-integer range.
  const rest = cents % 10_000;
  return ((cents - rest) / 10_000) * rateBp + Math.floor((rest * rateBp + 5000) / 10_000);
}

export function ratePercent(rateBp: number): number {
  return rateBp / 100;
}

/** A rate in basis points as it stands in sentences: "4.50%". */
export function rateText(rateBp: number): string {
  return `${ratePercent(rateBp).toFixed(2)}%`;
}

/** A change with "+" before it unless it is negative. */
export function signed(change: number | string): string {
  return Number(change) >= 0 ? `+${change}` : String(change);
}

/** A raw score as a whole number from 0 to 100. */
export function limitedScore(raw: number): number {
  return Math.min(100, Math.max(0, Math.round(raw) || 0));
}

const MOMENTUM_DAYS = 15;

/** Growth in percent of the last 15 of a series of daily turnovers over the 15 before them. */
export function momentum(dailyTurnovers: readonly number[]): number {
  const recent = sum(dailyTurnovers.slice(-MOMENTUM_DAYS));
  const previous = sum(dailyTurnovers.slice(-2 * MOMENTUM_DAYS, -MOMENTUM_DAYS));
  return percentage(recent - previous, previous);
}

export function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
