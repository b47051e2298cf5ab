import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { asNumber } from '../../shared/numbers.ts';
import type { RegionCatalog } from '../state.ts';

/** `true` writes the bare name; `false` and undefined write nothing. */
export type Attributes = Record<string, string | number | boolean | undefined>;

export interface Option {
  value: string;
  label: string;
  attributes?: Attributes;
}

export interface Field {
  label: string;
  hint?: string;
  control: Markup;
  className?: string;
  hidden?: boolean;
}

function attributeList(attributes: Attributes = {}): MarkupValue {
  return Object.entries(attributes).map(([name, value]) => {
    if (value === undefined || value === false) return null;
    return value === true ? html` ${name}` : html` ${name}="${value}"`;
  });
}

export function field({ label, hint, control, className, hidden }: Field): Markup {
  return html`
    <label class="form-field ${className}" ${hidden && 'hidden'}>
      <span class="field-label"><b>${label}</b>${hint && html`<small>${hint}</small>`}</span>
      ${control}
    </label>`;
}

export const input = (attributes: Attributes) => html`<input${attributeList({ type: 'text', ...attributes })}>`;

export const textField = (label: string, hint: string, attributes: Attributes) =>
  field({ label, hint, control: input(attributes) });

export const mobileField = (label: string, id: string, value?: string) =>
  textField(label, '11 位测试手机号', { id, type: 'tel', maxlength: 11, value });

export function textArea(attributes: Attributes, value = ''): Markup {
  return html`<textarea${attributeList(attributes)}>${value}</textarea>`;
}

/** A yuan amount between its sign and its unit. */
export function priceInput(attributes: Attributes): Markup {
  const number = input({ type: 'number', inputmode: 'decimal', min: 0.01, step: 0.01, ...attributes });
  return html`<div class="input-shell"><span>¥</span>${number}<span>元</span></div>`;
}

export function quantityInput(attributes: Attributes, prefix?: string): Markup {
  const number = input({ type: 'number', inputmode: 'numeric', step: 1, ...attributes });
  return html`<div class="input-shell">${prefix && html`<span>${prefix}</span>`}${number}<span>份</span></div>`;
}

/** The first option is marked when no other is: a select without a marked option reports no choice at all. */
export function optionList(options: readonly Option[], chosen?: string): Markup {
  const selected = options.find(({ value }) => value === chosen) ?? options[0];
  const markup = options.map((option) => {
    const attributes = { value: option.value, ...option.attributes, selected: option === selected };
    return html`<option${attributeList(attributes)}>${option.label}</option>`;
  });
  return html`${markup}`;
}

export function select(attributes: Attributes, options: Markup): Markup {
  return html`<select${attributeList(attributes)}>${options}</select>`;
}

export function regionOptions(catalog: RegionCatalog, selected: string): Markup {
  const options = Object.entries(catalog).map(([value, label]) => ({ value, label }));
  return optionList(options, selected);
}

export function preferredRegionCode(catalog: RegionCatalog, preferred: string): string {
  return Object.hasOwn(catalog, preferred) ? preferred : (Object.keys(catalog)[0] ?? '');
}

export function tickBox(id: string, text: string, checked = false): Markup {
  return html`<label class="confirm-check">${input({ id, type: 'checkbox', checked })}<span>${text}</span></label>`;
}

const controlOf = (id: string) => document.getElementById(id) as HTMLInputElement | null;

/** What a field holds, trimmed; empty when it is not on the page. */
export const fieldValue = (id: string) => controlOf(id)?.value.trim() ?? '';

export const wholeFieldValue = (id: string) => Math.floor(asNumber(fieldValue(id)));

export function requireMobile(number: string): void {
  if (!/^1\d{10}$/.test(number)) throw new Error('请输入有效的 11 位测试手机号');
}

/** Refuses to go on unless a box is ticked. */
export function requireTick(id: string, refusal: string): void {
  if (!controlOf(id)?.checked) throw new Error(refusal);
}
