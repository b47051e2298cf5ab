/** The screens are written in Chinese; under "en" their texts are replaced in the document as they appear. */
import { toEnglish } from './english.ts';
import { observeAndTranslate } from './translation-pass.ts';

const LOCALES = ['en', 'zh-CN'] as const;
const LOCALE_KEY = 'ixu:locale';

type Locale = (typeof LOCALES)[number];

let activeLocale: Locale = 'en';
let observer: MutationObserver | undefined;

const supported = (name: string | null) => LOCALES.find((locale) => locale === name);

const requestedLanguage = () => new URLSearchParams(location.search).get('lang');

function storedLanguage(): string | null {
  try {
    return localStorage.getItem(LOCALE_KEY);
  } catch {
    return null;
  }
}

function resolveLocale(): Locale {
  return supported(requestedLanguage()) ?? supported(storedLanguage()) ?? 'en';
}

export function configureProductLocale(englishTitle: string, chineseTitle: string): Locale {
  activeLocale = resolveLocale();
  document.documentElement.lang = activeLocale;
  document.title = activeLocale === 'en' ? englishTitle : chineseTitle;
  observer?.disconnect();
  observer = activeLocale === 'en' ? observeAndTranslate(document.body, toEnglish) : undefined;
  return activeLocale;
}

/** For texts that become data, which the pass over the document does not reach. */
export function translate(text: string): string {
  return activeLocale === 'en' ? toEnglish(text) : text;
}

/** The language that a rewritten prompt is asked for; unlike the display locale, it may be any. */
export function getWebsiteLocale(): string {
  return requestedLanguage()?.trim() || document.documentElement.lang || navigator.language || 'zh-CN';
}
