/** Text that is known to be markup. Only this module makes one, and only out of escaped values. */
class Markup {
  constructor(private readonly text: string) {}

  toString(): string {
    return this.text;
  }
}

export type { Markup };

export type MarkupValue = Markup | string | number | bigint | boolean | null | undefined | readonly MarkupValue[];

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => ENTITIES[character] ?? character);
}

function markupText(value: MarkupValue): string {
  if (value instanceof Markup) return value.toString();
  if (Array.isArray(value)) return value.map(markupText).join('');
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
  let text = literals[0] ?? '';
  values.forEach((value, index) => {
    const following = literals[index + 1] ?? '';
    const spelledOut = typeof value === 'boolean' && literals[index]?.endsWith('="') && following.startsWith('"');
    text += (spelledOut ? String(value) : markupText(value)) + following;
  });
  return new Markup(text);
}

export function joinMarkup(values: readonly MarkupValue[], separator: MarkupValue): Markup {
  return new Markup(values.map(markupText).join(markupText(separator)));
}

/** Replaces the content of an element. */
export function setMarkup(element: { innerHTML: string }, content: MarkupValue): void {
  element.innerHTML = markupText(content);
}
