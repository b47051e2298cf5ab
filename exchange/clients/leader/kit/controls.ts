/** Reading and marking the controls that are on the page. */

import { controlValue, elementAt, type Place, whileDisabled } from '../../shared/elements.ts';

/** Of a container's children, only the one whose marker attribute has this value is active. */
export function markActive(container: Place, marker: `data-${string}`, value: string): void {
  for (const child of elementAt(container).children) {
    child.classList.toggle('active', child.getAttribute(marker) === value);
  }
}

export const passesChoice = (choice: string, value: string | number): boolean =>
  choice === 'ALL' || choice === String(value);

export const passesSelect = (selectId: string, value: string | number): boolean =>
  passesChoice(controlValue(selectId), value);

/** The named fields of a form, as typed. */
export function formFields(form: HTMLFormElement): Partial<Record<string, string>> {
  return Object.fromEntries([...new FormData(form)].map(([name, value]) => [name, String(value)]));
}

export const submitButtonOf = (form: Element | undefined) => form?.querySelector('[type="submit"]');

export function whileSubmitting(form: Element | undefined, work: () => Promise<void>): Promise<void> {
  const button = submitButtonOf(form);
  return button ? whileDisabled(button, work) : work();
}
