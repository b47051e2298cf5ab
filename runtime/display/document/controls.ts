/*
 * Gives the document model's form controls the properties that scripts expect, along with helpers
 * that read, check and write their state. After `installControls` has run, a select's choice lives
 * in the `selected` attributes of its options, and a text control's value goes through the model's
 * own accessor with its default kept beside it. `controlState` and `writeInput` work through these
 * properties, so the installation has to come first.
 */
import { host } from '../../bridge.ts';
import type { OptionRecord } from '../../trees.ts';
import { dom, extend, reflectFlags, reflectTexts } from './model.ts';
import { isDisabled } from './nodes.ts';

export type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;
type TextControl = HTMLInputElement | HTMLTextAreaElement;

export function controlsOf(container: Element): Control[] {
  return [...container.querySelectorAll<Control>('input, select, textarea')];
}

export function isCheckable(control: Element): control is HTMLInputElement {
  const type = control.getAttribute('type');
  return type === 'checkbox' || type === 'radio';
}

/** Whether a number lies below the control's `min` or above its `max`. */
export function isOutOfRange(control: Element, value: number): boolean {
  const min = control.getAttribute('min');
  const max = control.getAttribute('max');
  // The limits themselves are allowed, and a missing or empty one does not count: with `min` 1 and
  // `max` 10, 0 and 11 are out of range while 1 and 10 are not.
  return Boolean((min && value < Number(min)) || (max && value > Number(max)));
}

export function isSubmitButton(element: Element): boolean {
  // A button without a `type`, or with an empty one, submits, as in HTML.
  return element.localName === 'button' && (element.getAttribute('type') || 'submit') === 'submit';
}

export function askToCheckInput(): void {
  host('notice', { text: '请检查必填项和输入范围' });
}

/** Writes what the user has entered into the element that the host addressed. */
export function writeInput(element: Element, { value, checked }: { value?: string; checked?: boolean }): void {
  // Only undefined means that nothing was given; an empty string is a real value and clears the
  // control. The assignment runs the element's setters.
  if (value !== undefined) Object.assign(element, { value });
  if (checked !== undefined) Object.assign(element, { checked });
}

function optionsOf(select: Element): HTMLOptionElement[] {
  return [...select.getElementsByTagName('option')];
}

/** What a control's record holds in place of children; nothing for an element that is no control. */
export function controlState(
  element: Element,
): { value: string; checked: boolean } | { value: string; options: OptionRecord[] } | undefined {
  const { localName } = element;
  if (localName === 'input' || localName === 'textarea') {
    const { value, checked } = element as HTMLInputElement;
    return { value, checked: Boolean(checked) };
  }
  if (localName !== 'select') return undefined;
  const options = optionsOf(element).map((option) => ({
    label: option.textContent,
    value: option.value,
    disabled: isDisabled(option),
  }));
  return { value: (element as HTMLSelectElement).value, options };
}

function installSelects(): void {
  extend(dom.HTMLOptionElement, {
    get value(): string {
      return this.getAttribute('value') ?? this.textContent;
    },
    set value(value: string) {
      this.setAttribute('value', value);
    },
    get selected(): boolean {
      return this.hasAttribute('selected');
    },
    set selected(selected: boolean) {
      // Selecting an option takes the mark from the others in its select. When deselecting, or
      // outside a select, the loop has nothing to do and only this option changes.
      const select = selected ? this.closest('select') : null;
      for (const option of select ? optionsOf(select) : []) option.toggleAttribute('selected', option === this);
      this.toggleAttribute('selected', Boolean(selected));
    },
  });
  extend(dom.HTMLSelectElement, {
    get selectedOptions(): HTMLOptionElement[] {
      return optionsOf(this).filter((option) => option.selected);
    },
    get value(): string {
      const options = optionsOf(this);
      // With no option marked, the first one counts as chosen, as in a browser's drop-down list; a
      // select without options gives the empty string.
      return (options.find((option) => option.selected) ?? options[0])?.value ?? '';
    },
    set value(value: string) {
      // One pass sets the new mark and clears the old one. Comparing as text lets the number 2
      // match `2`, and an option without a `value` attribute is matched by its text.
      for (const option of optionsOf(this)) option.toggleAttribute('selected', option.value === String(value));
    },
  });
}

/**
 * The model keeps a text control's value in the document itself, so that every write is a mutation. What the markup
 * said before the first write is set aside here, as the control's default.
 */
const defaultValues = new WeakMap<Element, string>();

function installTextControl(Class: { prototype: TextControl }): void {
  // Taken before `extend` installs the new accessors, which need the model's own pair to reach the
  // stored value.
  const stored = Object.getOwnPropertyDescriptor(Class.prototype, 'value');
  extend(Class, {
    get value(): string {
      return stored?.get?.call(this);
    },
    set value(value: string) {
      // Has to precede the write, and happens only once: with `a` in the markup, writing `b` and
      // then `c` leaves the default at `a`.
      if (!defaultValues.has(this)) defaultValues.set(this, this.value);
      stored?.set?.call(this, String(value ?? ''));
    },
    get defaultValue(): string {
      return defaultValues.get(this) ?? this.value;
    },
    set defaultValue(value: string) {
      // After a first write only the remembered default changes, so the entered value stays.
      // Before that, default and value are the same text; it goes straight to the stored setter,
      // which keeps the control counted as unwritten, and equal text is skipped to spare a
      // mutation.
      if (defaultValues.has(this)) defaultValues.set(this, String(value));
      else if (String(value) !== this.value) stored?.set?.call(this, value);
    },
  });
  reflectFlags(Class, ['required', 'readOnly']);
}

export function installControls(): void {
  installSelects();
  installTextControl(dom.HTMLInputElement);
  installTextControl(dom.HTMLTextAreaElement);
  reflectFlags(dom.HTMLInputElement, ['checked', 'multiple']);
  reflectTexts(dom.HTMLInputElement, ['min', 'max', 'step', 'accept']);
  reflectFlags(dom.HTMLSelectElement, ['required']);
  reflectFlags(dom.HTMLOptionElement, ['disabled']);
  reflectTexts(dom.HTMLButtonElement, ['value']);
  extend(dom.HTMLOutputElement, {
    get value(): string {
      return this.textContent;
    },
    set value(value: string) {
      this.textContent = value;
    },
  });
}
