/*
 * Reads a form's controls, either to collect their names and values or to find the first one that
 * blocks a submission. Both uses pass over disabled controls. The collected pairs are a copy, so
 * later edits of the form do not reach them, nor does `set` write back.
 */
import { type Control, controlsOf, isCheckable, isOutOfRange } from '../document/controls.ts';
import { isDisabled } from '../document/nodes.ts';

type Entry = [name: string, value: string];

/** The `FormData` of the exchange clients. */
export class FormEntries {
  private pairs: Entry[];

  constructor(form?: Element | null) {
    this.pairs = (form ? controlsOf(form) : [])
      .filter((control) => control.name && !isDisabled(control) && (!isCheckable(control) || control.checked))
      .map((control) => [control.name, control.value]);
  }

  get(name: string): string | null {
    return this.pairs.find((entry) => entry[0] === name)?.[1] ?? null;
  }

  set(name: string, value: string): void {
    // Replaces every pair of that name and moves it to the end: a=1, b=2 with a set to 3 becomes
    // b=2, a=3.
    this.pairs = [...this.pairs.filter((entry) => entry[0] !== name), [name, value]];
  }

  entries(): IterableIterator<Entry> {
    return this.pairs.values();
  }

  [Symbol.iterator](): IterableIterator<Entry> {
    return this.entries();
  }
}

export function radioGroup(radio: HTMLInputElement): HTMLInputElement[] {
  // A checkbox or a nameless radio is a group of its own.
  if (radio.type !== 'radio' || !radio.name) return [radio];
  return [...document.getElementsByTagName('input')].filter(
    ({ type, name }) => type === 'radio' && name === radio.name,
  );
}

function isMissing(control: Control): boolean {
  if (!control.hasAttribute('required')) return false;
  // One checked radio satisfies its whole group; a text of mere spaces counts as missing.
  return isCheckable(control) ? !radioGroup(control).some(({ checked }) => checked) : !control.value.trim();
}

function isBadNumber(control: Control): boolean {
  // An empty field passes, since `Number('')` would be 0; `isMissing` judges emptiness.
  if (control.getAttribute('type') !== 'number' || !control.value) return false;
  const value = Number(control.value);
  return !Number.isFinite(value) || isOutOfRange(control, value);
}

/** The first control in an element that would block a submission. */
export function invalid(container: Element): Control | undefined {
  return controlsOf(container)
    .filter((control) => !isDisabled(control) && control.getAttribute('type') !== 'hidden')
    .find((control) => isMissing(control) || isBadNumber(control));
}
