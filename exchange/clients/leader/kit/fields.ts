/** The fields and buttons of the drawers' forms. */

import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { type Attributes, attributes } from '../../shared/pieces.ts';
import { type Choice, options } from '../../shared/select.ts';
import type { Member } from '../workspace.ts';

const MAX_NOTE_LENGTH = 500;

function field(label: string, control: Markup): Markup {
  // The label encloses its control, which ties the two together without an `id` and a `for`.
  return html`<label class="form-field"><span>${label}</span>${control}</label>`;
}

export function inputField(label: string, control: Attributes): Markup {
  // The attributes follow the tag name directly, so `attributes` has to bring its own leading
  // space.
  return field(label, html`<input${attributes(control)}>`);
}

export function dateTimeField(label: string, control: Attributes): Markup {
  // The type stands before the spread, so a `type` inside `control` would replace it.
  return inputField(label, { type: 'datetime-local', ...control });
}

export function noteArea(control: Attributes): Markup {
  return html`<textarea rows="3" maxlength="${MAX_NOTE_LENGTH}"${attributes(control)}></textarea>`;
}

export function noteField(label: string, control: Attributes): Markup {
  return field(label, noteArea(control));
}

/** Starts at the wanted choice if that is offered, else at the first. */
export function selectField(label: string, control: Attributes, choices: readonly Choice[], wanted?: string): Markup {
  // `find` yields a whole choice, of which the outer pattern takes the value. With choices A and
  // B, a wanted B gives B, while a wanted C or none gives A. An empty list falls through to `[]`
  // and leaves `chosen` undefined.
  const [chosen] = choices.find(([value]) => value === wanted) ?? choices[0] ?? [];
  return field(label, html`<select${attributes(control)}>${options(choices, chosen)}</select>`);
}

export function ownerChoices(members: readonly Member[]): Choice[] {
  return members.map((member) => [member.member_id, `${member.member_name} · ${member.member_role}`]);
}

/**
 * The button's submit type is what `submitButtonOf` looks for, so `whileSubmitting` can disable it
 * while the form is being sent.
 */
export function drawerForm(id: string, fields: MarkupValue, submitLabel: string, note?: string): Markup {
  return html`<form id="${id}" class="drawer-form">
    ${fields}
    ${note && html`<p class="field-hint">${note}</p>`}
    <button type="submit" class="primary-button">${submitLabel}</button>
  </form>`;
}

export type Transition = readonly [status: string, label: string, tone?: 'primary'];

/** One button for each status that a record can move to; `markers` gives the data attributes that name the move. */
export function transitionButtons(transitions: readonly Transition[], markers: (status: string) => Attributes): Markup {
  // `markers` is called once for each transition, with the target status. The explicit button type
  // matters inside a form, where a plain button would submit it.
  const buttons = transitions.map(
    ([status, label, tone]) =>
      html`<button type="button" class="${tone}"${attributes(markers(status))}>${label}</button>`,
  );
  return html`<div class="button-row">${buttons}</div>`;
}
