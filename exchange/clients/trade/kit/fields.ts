/*
 * Builds form controls as markup and later reads or checks what was typed into them. A control's
 * attributes pass through a builder that adds defaults, then through an optional shell with a sign
 * or unit, and finally into a labelled field. Reading goes the other way, by element id, so the id
 * given when drawing must be the one used when reading. The checks throw an error that carries the
 * message, which stops the caller's remaining steps.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { fieldValue, findById } from '../../shared/elements.ts';
import { asNumber } from '../../shared/numbers.ts';
import { type Attributes, attributes } from '../../shared/pieces.ts';
import type { RegionCatalog } from '../state.ts';

interface Option {
  value: string;
  label: string;
  attributes?: Attributes;
}

interface Field {
  label: string;
  hint?: string;
  control: Markup;
  className?: string;
  hidden?: boolean;
}

export function field({ label, hint, control, className, hidden }: Field): Markup {
  return html`
    <label class="form-field ${className}" ${hidden && 'hidden'}>
      <span class="field-label"><b>${label}</b>${hint && html`<small>${hint}</small>`}</span>
      ${control}
    </label>`;
}

/**
 * The caller's attributes are spread last and replace the default, as `mobileField` does with type
 * 'tel'.
 */
export const input = (control: Attributes) => html`<input${attributes({ type: 'text', ...control })}>`;

export const textField = (label: string, hint: string, control: Attributes) =>
  field({ label, hint, control: input(control) });

export const mobileField = (label: string, id: string, value?: string) =>
  textField(label, '11 位测试手机号', { id, type: 'tel', maxlength: 11, value });

export function textArea(control: Attributes, value = ''): Markup {
  // A textarea takes its text from its content and has no value attribute, hence the separate
  // argument.
  return html`<textarea${attributes(control)}>${value}</textarea>`;
}

/** A yuan amount between its sign and its unit. */
export function priceInput(control: Attributes): Markup {
  const number = input({ type: 'number', inputmode: 'decimal', min: 0.01, step: 0.01, ...control });
  return html`<div class="input-shell"><span>¥</span>${number}<span>元</span></div>`;
}

export function quantityInput(control: Attributes, prefix?: string): Markup {
  // No minimum is set here; a caller that needs one passes `min`.
  const number = input({ type: 'number', inputmode: 'numeric', step: 1, ...control });
  return html`<div class="input-shell">${prefix && html`<span>${prefix}</span>`}${number}<span>份</span></div>`;
}

/** The first option is marked when no other is: a select without a marked option reports no choice at all. */
export function optionList(options: readonly Option[], chosen?: string): Markup {
  const selected = options.find(({ value }) => value === chosen) ?? options[0];
  const markup = options.map((option) => {
    // `selected` comes last so that an option's own attributes can't override it. Options are
    // compared as objects, not by value, so of two distinct options with the same value only the
    // first is marked.
    const marks = { value: option.value, ...option.attributes, selected: option === selected };
    return html`<option${attributes(marks)}>${option.label}</option>`;
  });
  return html`${markup}`;
}

export function select(control: Attributes, options: Markup): Markup {
  return html`<select${attributes(control)}>${options}</select>`;
}

export function regionOptions(catalog: RegionCatalog, selected: string): Markup {
  const options = Object.entries(catalog).map(([value, label]) => ({ value, label }));
  return optionList(options, selected);
}

export function preferredRegionCode(catalog: RegionCatalog, preferred: string): string {
  // Falls back to the catalog's first key, or to empty text for an empty catalog. Keys that look
  // like whole numbers are listed first, in ascending order, whatever order they were added in.
  return Object.hasOwn(catalog, preferred) ? preferred : (Object.keys(catalog)[0] ?? '');
}

export function tickBox(id: string, text: string, checked = false): Markup {
  return html`<label class="confirm-check">${input({ id, type: 'checkbox', checked })}<span>${text}</span></label>`;
}

/**
 * Rounds down, so 3.7 gives 3.
 */
export const wholeFieldValue = (id: string) => Math.floor(asNumber(fieldValue(id)));

export function requireMobile(number: string): void {
  // Accepts a 1 and ten more digits with nothing around them; spaces or a country prefix are
  // refused.
  if (!/^1\d{10}$/.test(number)) throw new Error('请输入有效的 11 位测试手机号');
}

/** Refuses to go on unless a box is ticked. */
export function requireTick(id: string, refusal: string): void {
  // A box that is not on the page counts as unticked.
  if (!findById<HTMLInputElement>(id)?.checked) throw new Error(refusal);
}
