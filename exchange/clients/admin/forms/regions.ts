/** The four selects of an address: province, city, county and street, each listing the children of the one before. */

import type { Markup } from '#runtime/markup.ts';
import { controlValue } from '../../shared/elements.ts';
import { on } from '../../shared/events.ts';
import { type Choice, refillSelect } from '../../shared/select.ts';
import type { Store } from '../frame/store.ts';
import { select } from './fields.ts';

/**
 * The order is the hierarchy: each level lists the children of the one before it. The level names
 * also form the control ids, the sent names such as cityCode and the stored keys such as
 * city_code, so renaming one changes all three.
 */
const LEVELS = [
  { level: 'province', label: '省份' },
  { level: 'city', label: '城市' },
  { level: 'county', label: '区 / 县' },
  { level: 'district', label: '街道 / 乡镇' },
] as const;

type RegionCodes = Partial<Record<`${(typeof LEVELS)[number]['level']}_code`, string | null>>;

/**
 * The store keeps the regions as one table per parent code. A parent without a table gives an
 * empty list and not an error.
 */
const regionOptions = (store: Store, parent: string): Choice[] => Object.entries(store.state.regions[parent] ?? {});

/**
 * Renders the selects from the top down, as each value decides the next list. A stored code wins,
 * otherwise the first entry is taken, so a new address starts with a complete chain.
 */
export function regionFields(store: Store, prefix: string, stored: RegionCodes = {}): Markup[] {
  // Carried from one level to the next by the callback below, which therefore has to run in the
  // order of LEVELS.
  let parent = 'ROOT';
  return LEVELS.map(({ level, label }) => {
    const choices = regionOptions(store, parent);
    const value = stored[`${level}_code`] || choices[0]?.[0] || '';
    parent = value;
    return select(`${level}Code`, label, choices, { id: `${prefix}-${level}`, required: true, value });
  });
}

/** A change resets every level below it to its first entry. */
export function bindRegionSelectors(store: Store, prefix: string): void {
  const ids = LEVELS.map(({ level }) => `${prefix}-${level}`);
  ids.forEach((changed, index) => {
    on(changed, 'change', () => {
      let parent = changed;
      // Goes downwards because each list is read from the value just set above it. A change of
      // city, at index 1, refills county from the city and then district from the new county;
      // province is left alone.
      for (const id of ids.slice(index + 1)) {
        refillSelect(id, regionOptions(store, controlValue(parent)), '');
        parent = id;
      }
    });
  });
}
