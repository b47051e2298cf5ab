/*
 * Applies one of three font sizes to the page by setting `data-font-size` on the root element, and
 * keeps the console's size selects in line with it. A change in any select is applied, stored,
 * shown in all of them and then announced.
 */
import { accountStorage, keepStored } from './account.ts';
import { queryAll } from './elements.ts';

const FONT_SIZE_KEY = 'kvt-font-size';
export const FONT_SIZE_LABELS = { standard: '标准', comfortable: '舒适', large: '大字' } as const;

export type FontSize = keyof typeof FONT_SIZE_LABELS;

/**
 * `Object.hasOwn` keeps inherited names such as "toString" from passing as sizes.
 */
const isFontSize = (value: unknown): value is FontSize =>
  typeof value === 'string' && Object.hasOwn(FONT_SIZE_LABELS, value);

export const fontSizeNotice = (size: FontSize): string => `字体已切换为${FONT_SIZE_LABELS[size]}`;

/**
 * Anything that is not a known size, null included, becomes `comfortable`. Callers should go on
 * with the returned size, which is the one in effect.
 */
export function applyProductFontSize(value: unknown, { persist = true } = {}): FontSize {
  const size = isFontSize(value) ? value : 'comfortable';
  document.documentElement.setAttribute('data-font-size', size);
  if (persist) keepStored(accountStorage, FONT_SIZE_KEY, size);
  return size;
}

/** Starts at the size that the page was opened with, without storing it. */
export function adoptPageFontSize(): FontSize {
  return applyProductFontSize(document.documentElement.getAttribute('data-font-size'), { persist: false });
}

/** Keeps a console's size selects in step with the page and with each other. */
export function bindFontSizeSelects(notify: (message: string) => void): void {
  const selects = queryAll<HTMLSelectElement>('[data-font-size-select]');
  // Setting `value` from code fires no change event, so this does not set off the listeners below.
  const show = (size: FontSize) => {
    for (const select of selects) select.value = size;
  };

  show(adoptPageFontSize());
  for (const select of selects) {
    select.addEventListener('change', () => {
      const size = applyProductFontSize(select.value);
      show(size);
      notify(fontSizeNotice(size));
    });
  }
}
