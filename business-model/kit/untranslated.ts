/** Spread onto an element that shows user data or already localised text, so that the host leaves it alone. */
export const untranslated = { 'data-i18n-preserve': true, 'data-i18n-skip': true } as const;
