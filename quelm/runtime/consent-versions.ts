/**
 * Holds the version identifiers of the consumer terms and the privacy text.
 */
export const TERMS_VERSION = 'pamu-consumer-2026-08';
export const PRIVACY_VERSION = 'pamu-privacy-2026-08';
