// What users type, in the units that the server counts in. An empty entry reads as 0; an entry that is
// no number reads as NaN, which travels as null.

/** Percent to basis points, halves upward. */
export function toBps(percent: number | string): number {
  return Math.round(Number(percent) * 100);
}

/** Currency units to minor units, halves upward. */
export function toMinor(amount: number | string): number {
  return Math.round(Number(amount) * 100);
}

/** The number that a text gives: 0 while there is none, as in "" or "-". */
export function readNumber(text: string): number {
  const value = Number(text);
  return Number.isFinite(value) ? value : 0;
}

/** The attributes of an `Input` or a `Field` whose value is held as a number, namely what `read` makes of the text. */
export function numberEntry(value: number, store: (value: number) => void, read = readNumber) {
  const shown = Number.isNaN(value) ? '' : value;
  return { type: 'number', value: shown, read, onChange: (typed: string) => store(read(typed)) };
}

export function isBlank(text: string): boolean {
  return text.trim() === '';
}

/** Evidence references, typed with commas between them. */
export function refs(text: string): string[] {
  return text
    .split(',')
    .map((piece) => piece.trim())
    .filter(Boolean);
}
