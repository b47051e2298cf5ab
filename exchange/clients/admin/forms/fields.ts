/** The building blocks of every form. A control's `name` is the key under which its value is sent, as text. */

import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { attributes } from '../../shared/pieces.ts';
import { type Choice, options } from '../../shared/select.ts';
import { dateTimeLocal, HOUR_MS } from '../../shared/time.ts';

type Value = string | number | null | undefined;

interface FieldOptions {
  /** Without one, the control's id is "field-" and its name. */
  id?: string;
  required?: boolean;
  /** Spans the dialog's whole width. */
  full?: boolean;
  note?: string;
}

/** Besides the field's own options, these go to the control as attributes. */
interface InputOptions extends FieldOptions {
  type?: 'text' | 'number' | 'tel' | 'password' | 'date' | 'time' | 'datetime-local';
  value?: Value;
  placeholder?: string;
  readonly?: boolean;
  min?: Value;
  max?: Value;
  step?: Value;
  minlength?: number;
  maxlength?: number;
  pattern?: string;
  inputmode?: string;
}

type TextAreaOptions = Omit<InputOptions, 'type'> & { rows?: number };

const PICTURE_FOLDER = '/apps/exchange/assets/static/images/';

export const YUAN = { type: 'number', min: '0.01', step: '0.01', required: true } as const;
export const WHOLE_NUMBER = { type: 'number', step: 1, required: true } as const;
export const MOBILE = { type: 'tel', inputmode: 'numeric', pattern: '1[0-9]{10}', maxlength: 11 } as const;

export const fieldId = (name: string): string => `field-${name}`;

/** A price in fen, as a number field takes it. */
export const yuanText = (fen: number): string => (fen / 100).toFixed(2);

export const timeFromNow = (hours: number): string => dateTimeLocal(Date.now() + hours * HOUR_MS);

function field(label: string, id: string, control: Markup, { full, note }: FieldOptions): Markup {
  return html`<div class="form-field ${full && 'full'}">
    <label for="${id}">${label}</label>${control}${note && html`<small>${note}</small>`}
  </div>`;
}

export function input(name: string, label: string, settings: InputOptions = {}): Markup {
  const { id = fieldId(name), type = 'text', full, note, ...rest } = settings;
  return field(label, id, html`<input${attributes({ id, name, type, ...rest })}>`, { full, note });
}

export function textArea(name: string, label: string, settings: TextAreaOptions = {}): Markup {
  const { id = fieldId(name), rows = 3, value, ...rest } = settings;
  const control = html`<textarea${attributes({ id, name, rows, ...rest })}>${value}</textarea>`;
  return field(label, id, control, { full: true });
}

export function select(
  name: string,
  label: string,
  choices: readonly Choice[],
  { id = fieldId(name), required, value, ...layout }: FieldOptions & { value?: string | null } = {},
): Markup {
  const control = html`<select${attributes({ id, name, required })}>${options(choices, value)}</select>`;
  return field(label, id, control, layout);
}

/** Sends "true" or "false". A record that has no such flag yet starts at yes. */
export function yesOrNo(name: string, label: string, [yes, no]: [string, string], flag?: boolean | number): Markup {
  const choices: Choice[] = [
    ['true', yes],
    ['false', no],
  ];
  return select(name, label, choices, { value: String(Boolean(flag ?? true)) });
}

export function hidden(name: string, value: Value): Markup {
  return html`<input type="hidden" name="${name}" value="${value}">`;
}

/** A record's number: fixed when it is edited, and left to the backend when it is left empty. */
export function recordNumber(name: string, label: string, value: string | undefined): Markup {
  return input(name, label, { value, readonly: value !== undefined, placeholder: '留空则自动生成', full: true });
}

export function picture(name: string, label: string, stored: string | undefined, standardFile: string): Markup {
  return input(name, label, { required: true, full: true, value: stored || PICTURE_FOLDER + standardFile });
}

/** Names the record that the form acts on; the first value is the bold one. */
export function summary(...pairs: [caption: string, value: MarkupValue][]): Markup {
  const rows = pairs.map(([caption, value], index) => {
    const shown = index === 0 ? html`<strong>${value}</strong>` : html`<span>${value}</span>`;
    return html`<div><small>${caption}</small>${shown}</div>`;
  });
  return html`<div class="form-summary facts full">${rows}</div>`;
}

export function recordPreview(label: string, headline: string, detail: string): Markup {
  return html`<div class="form-field full">
    <label>${label}</label>
    <div class="order-preview"><strong>${headline}</strong><span>${detail}</span></div>
  </div>`;
}

export function hint(text: string): Markup {
  return html`<p class="field-hint full">${text}</p>`;
}

/** The choices of a table of labels, in its order. Its codes must not be whole numbers, which would be reordered. */
export const choicesOf = (labels: Record<string, string>): Choice[] => Object.entries(labels);
