/** The address editor's four region selects, each of which lists the children of the one before it. */
import { html, type Markup, setMarkup } from '#runtime/markup.ts';
import { findById, queryAll } from '../../../shared/elements.ts';
import type { Address } from '../../answers.ts';
import { post } from '../../api.ts';
import { toastFailure } from '../../frame/toast.ts';
import { field, preferredRegionCode, regionOptions, select } from '../../kit/fields.ts';
import { addressRegionPath } from '../../lookups.ts';
import { type RegionLevel, state } from '../../state.ts';

/**
 * The order is the chain of parents: each entry's regions are fetched with the code chosen for the
 * entry before it. `loadLevels` and `changeAddressRegion` work by index, so reordering would ask
 * for the wrong children.
 */
const LEVELS = [
  { level: 'province', catalog: 'provinces', label: '省 / 直辖市' },
  { level: 'city', catalog: 'cities', label: '城市' },
  { level: 'county', catalog: 'counties', label: '区 / 县' },
  { level: 'street', catalog: 'streets', label: '街道' },
] as const;

type Level = (typeof LEVELS)[number];

const optionsOf = ({ level, catalog }: Level) =>
  regionOptions(state.regionCatalog[catalog], state.addressRegion[level]);

/** Loads the levels from `first` down, choosing at each the preferred code if it is offered, else the first. */
async function loadLevels(first: number, preferred: Partial<Record<RegionLevel, string>> = {}): Promise<void> {
  // With `first` at 0 this is `LEVELS[-1]`, which is undefined, and the top list is then fetched
  // without a parent code.
  let parent: Level | undefined = LEVELS[first - 1];
  // The requests must run one after another, because each needs the code that the previous round
  // stored in `state.addressRegion`.
  for (const current of LEVELS.slice(first)) {
    const regions = parent
      ? await post('/3001900023.htm', { parentCode: state.addressRegion[parent.level] })
      : await post('/3001900024.htm');
    state.regionCatalog[current.catalog] = regions;
    state.addressRegion[current.level] = preferredRegionCode(regions, preferred[current.level] ?? '');
    parent = current;
  }
}

/**
 * Each code is taken from the address if it has one, else from the profile, so a new address
 * starts in the profile's region.
 */
export function initializeAddressRegion(address?: Address): Promise<void> {
  const { profile } = state;
  return loadLevels(0, {
    province: address?.province || profile.province_code,
    city: address?.city || profile.city_code,
    county: address?.county || profile.district_code,
    street: address?.districty || profile.street_code,
  });
}

export function regionFields(): Markup {
  const fields = LEVELS.map((entry) =>
    field({ label: entry.label, control: select({ 'data-address-region': entry.level }, optionsOf(entry)) }),
  );
  return html`
    <div class="region-grid">${fields}</div>
    <div class="boxed stack">
      <small>当前配送区域</small><strong id="address-region-path">${addressRegionPath()}</strong>
    </div>`;
}

/**
 * Redraws the options inside the existing selects and the path text, leaving the rest of the open
 * form and what was typed there alone.
 */
function updateAddressRegionControls(): void {
  for (const entry of LEVELS) {
    for (const control of queryAll(`[data-address-region="${entry.level}"]`)) setMarkup(control, optionsOf(entry));
  }
  const path = findById('address-region-path');
  if (path) path.textContent = addressRegionPath();
}

function lockRegionControls(locked: boolean): void {
  for (const control of queryAll('[data-address-region]')) control.toggleAttribute('disabled', locked);
}

export async function changeAddressRegion(level: string | undefined, code: string): Promise<void> {
  const changed = LEVELS.find((entry) => entry.level === level);
  if (!changed) return;
  // Locked while the lists load, so that a second choice cannot start another chain of requests
  // writing to the same state. The `finally` unlocks after success and failure alike.
  lockRegionControls(true);
  try {
    // Stored before loading, since `loadLevels` reads the parent's code from the state.
    state.addressRegion[changed.level] = code;
    // Only the levels below are fetched. A new city has index 1, so loading starts at 2 with
    // county and street. A new street gives 4, an empty slice and no request.
    await loadLevels(LEVELS.indexOf(changed) + 1);
    updateAddressRegionControls();
  } catch (error) {
    toastFailure(error);
  } finally {
    lockRegionControls(false);
  }
}
