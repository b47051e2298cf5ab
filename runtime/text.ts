/** Never cuts a character in two: neither the database nor an address can hold the half. */
export const cutText = (text: string, maxLength: number): string =>
  text.length <= maxLength ? text : text.slice(0, maxLength).replace(/[\ud800-\udbff]$/, '');

/** A lone surrogate has no UTF-8 form. */
export const wellFormed = (text: string) => text.replace(/[\ud800-\udfff]/gu, '\ufffd');

/** A part of an address. Half a character, on which `encodeURIComponent` throws, becomes a replacement mark. */
export const encodePart = (value: string | number): string => encodeURIComponent(wellFormed(String(value)));

/** A text that tampering may have replaced by anything else, which then counts as empty. */
export const asText = (value: unknown): string => (typeof value === 'string' ? value : '');
