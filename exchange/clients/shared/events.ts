import { closeDialog, elementAt, type Place } from './elements.ts';

/** By marker attribute, in the order in which they are tried. An action is given the marker's value. */
export type ClickActions = Record<`data-${string}`, (value: string, control: HTMLElement) => unknown>;

export function on(place: Place, type: string, listener: (event: Event) => unknown): void {
  elementAt(place).addEventListener(type, listener);
}

/** A host may deliver a tap that crossed the disabling of its button or the closing of its dialog; it is dropped. */
function isUsable(control: Element): boolean {
  return !control.hasAttribute('disabled') && !control.closest('dialog:not([open])');
}

export function onClick(place: Place, action: () => unknown): void {
  const control = elementAt(place);
  control.addEventListener('click', () => {
    if (isUsable(control)) action();
  });
}

/** Submissions are dropped while the form's submit button cannot be used. */
export function onSubmit(place: Place, action: (form: HTMLFormElement) => unknown): void {
  const form = elementAt(place) as HTMLFormElement;
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    if (isUsable(form.querySelector('[type="submit"]') ?? form)) action(form);
  });
}

export function onEnter(place: Place, action: () => unknown): void {
  on(place, 'keydown', (event) => (event as KeyboardEvent).key === 'Enter' && action());
}

/** One listener for the controls that are drawn into a container later. The first marker found decides. */
export function delegateClicks(container: Place, actions: ClickActions): void {
  on(container, 'click', (event) => {
    for (const [marker, action] of Object.entries(actions)) {
      const control = (event.target as Element).closest<HTMLElement>(`[${marker}]`);
      if (!control) continue;
      if (isUsable(control)) action(control.getAttribute(marker) ?? '', control);
      return;
    }
  });
}

/** Every way out of a dialog (its close controls, which Back also presses, and Escape) closes it, or runs `dismiss`. */
export function onDismiss(dialog: string, closeControls: readonly string[], dismiss = () => closeDialog(dialog)): void {
  for (const id of closeControls) onClick(id, dismiss);
  on(dialog, 'cancel', (event) => {
    event.preventDefault();
    dismiss();
  });
}
