/** The element that stands in a markup's frame for a list of rows. No escaped value can spell it. */
export const LIST_TAG = 'row-list';
const LIST_MARK = `<${LIST_TAG}></${LIST_TAG}>`;

/** The markup of each row. */
export type RowTexts = readonly string[];

/** Text that is known to be markup. Only this module makes one, and only out of escaped values. */
class Markup {
  constructor(
    readonly frame: string,
    /** What the marks in the frame stand for, in their order. */
    readonly lists: readonly RowTexts[],
  ) {}

  toString(): string {
    if (this.lists.length === 0) return this.frame;
    const parts = this.frame.split(LIST_MARK);
    return parts.map((part, index) => part + (this.lists[index]?.join('') ?? '')).join('');
  }

  equals({ frame, lists }: Markup): boolean {
    const isSameList = (rows: RowTexts, others: RowTexts = []) =>
      rows.length === others.length && rows.every((row, index) => row === others[index]);
    return frame === this.frame && lists.every((rows, index) => isSameList(rows, this.lists[index]));
  }
}

export type { Markup };

export type MarkupValue = Markup | string | number | bigint | boolean | null | undefined | readonly MarkupValue[];

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => ENTITIES[character] ?? character);
}

/** A value's part of a frame. The lists that it holds are added to `lists`. */
function frameOf(value: MarkupValue, lists: RowTexts[]): string {
  if (value instanceof Markup) {
    if (value.lists.length > 0) lists.push(...value.lists);
    return value.frame;
  }
  if (Array.isArray(value)) return value.map((item) => frameOf(item, lists)).join('');
  // Whatever its type says, damaged data may hold a record where a text belongs.
  if (value === undefined || typeof value === 'boolean' || typeof value === 'object') return '';
  return escapeHtml(String(value));
}

/**
 * Builds markup, escaping every value that is not markup itself; attribute values must be quoted. Lists are joined.
 * Null, undefined and booleans write nothing, so that `${busy && 'disabled'}` works, except that a boolean which is a
 * whole attribute value is spelled out, as `aria-pressed="${active}"` needs.
 */
export function html(literals: TemplateStringsArray, ...values: MarkupValue[]): Markup {
  const lists: RowTexts[] = [];
  let text = literals[0] ?? '';
  values.forEach((value, index) => {
    const following = literals[index + 1] ?? '';
    const spelledOut = typeof value === 'boolean' && literals[index]?.endsWith('="') && following.startsWith('"');
    text += (spelledOut ? String(value) : frameOf(value, lists)) + following;
  });
  return new Markup(text, lists);
}

export function joinMarkup(values: readonly MarkupValue[], separator: MarkupValue): Markup {
  return html`${values.map((value, index) => [index > 0 && separator, value])}`;
}

/** Rows of one element each. They read like any list, but can be told apart, so that a redraw need not parse them all. */
export function rowList(rows: readonly Markup[]): Markup {
  return rows.length > 0 ? new Markup(LIST_MARK, [rows.map(String)]) : html``;
}

/** Replaces the content of an element. */
export function setMarkup(element: { innerHTML: string }, content: MarkupValue): void {
  element.innerHTML = String(html`${content}`);
}
