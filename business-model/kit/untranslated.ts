/** Spread onto an element that shows user data or already localised text, so that the host leaves it alone. */
export const untranslated = { 'data-i18n-preserve': true, 'data-i18n-skip': true } as const;

/** The props of a component that shows user data in some places and fixed texts in others. */
export type Untranslated = Partial<typeof untranslated>;
