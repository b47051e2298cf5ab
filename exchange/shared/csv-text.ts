/** What every CSV file of the exchange is written with, whichever side writes it. */

export const BYTE_ORDER_MARK = '\uFEFF';

const FORMULA_START = /^[=+\-@]/;

export const quote = (text: string): string => `"${text.replaceAll('"', '""')}"`;

/** A spreadsheet would run such a text as a formula; behind an apostrophe it stays text. */
export const defuse = (text: string): string => (FORMULA_START.test(text) ? `'${text}` : text);
