/**
 * Small helpers for the page's scripts: wording in the page's language, clamping to the range 0 to
 * 1, smooth jumps, and typed lookup and creation of elements. The language is read once, as the
 * module loads.
 */
const english = document.documentElement.lang.startsWith('en');

export const text = (inEnglish: string, inChinese: string) => (english ? inEnglish : inChinese);

export const clamp = (value: number) => Math.min(1, Math.max(0, value));

export function jump(element: Element | null): void {
  element?.scrollIntoView({ behavior: 'smooth', block: 'start' });
}

export function all<Found extends Element = HTMLElement>(within: ParentNode, selector: string): Found[] {
  return [...within.querySelectorAll<Found>(selector)];
}

export function create<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
): HTMLElementTagNameMap[Tag] {
  return Object.assign(document.createElement(tag), properties);
}
