/** What typing and choosing do. They update fragments and never the whole view, so that a field keeps its focus. */
import { markChosenDirection } from '../views/detail/price-alerts.ts';
import { searchMarket } from '../views/market/view.ts';
import { copyAddressContact } from '../views/pickup/apply.ts';
import { searchRecords } from '../views/records/view.ts';
import { changeAddressRegion } from '../views/settings/regions.ts';
import { typePrice, typeQuantity } from '../views/trade/actions.ts';
import { showNoteForOtherReason } from './reason-sheet.ts';
import { syncRecordRoute } from './route.ts';

/**
 * Whatever an action returns is awaited by `dispatch`, so it may be synchronous or a promise.
 */
type FieldAction = (value: string, control: HTMLInputElement) => unknown;

/** By the field's data attribute, or by its id. */
type FieldActions = Record<string, FieldAction>;

/**
 * These run on `input` events, which fire on every edit of a field and not just when it loses
 * focus.
 */
const INPUTS: FieldActions = {
  'data-market-search': searchMarket,
  'data-record-search': (keyword) => {
    searchRecords(keyword);
    // The hash is built from the state, not from `keyword`, so this follows the search. It
    // replaces the history entry, so typing adds none.
    syncRecordRoute();
  },
  'data-trade-amount': typeQuantity,
  'data-sweep-amount': typeQuantity,
  'data-sweep-max-price': typePrice('sweepMaxPrice'),
  'data-sell-sweep-amount': typeQuantity,
  'data-sell-sweep-min-price': typePrice('sweepMinPrice'),
  'data-sell-amount': typeQuantity,
  'data-sell-price': typePrice('sellPrice'),
};

/**
 * The three `-cancel-reason` keys are ids that `openReasonSheet` builds from its `subject`. A new
 * subject needs its key here, or its note field stays hidden.
 */
const CHANGES: FieldActions = {
  'data-alert-direction': markChosenDirection,
  'pickup-address': copyAddressContact,
  'data-address-region': (code, { dataset }) => changeAddressRegion(dataset.addressRegion, code),
  'pre-auction-cancel-reason': showNoteForOtherReason,
  'venue-cancel-reason': showNoteForOtherReason,
  'pickup-cancel-reason': showNoteForOtherReason,
};

async function dispatch(actions: FieldActions, event: Event): Promise<void> {
  const control = event.target as HTMLInputElement;
  // The loop doesn't stop at a match: a control that fits two keys gets both actions, the second
  // after the first has settled.
  for (const [name, action] of Object.entries(actions)) {
    if (control.id === name || control.hasAttribute(name)) await action(control.value, control);
  }
}

export const handleDocumentInput = (event: Event) => dispatch(INPUTS, event);
export const handleDocumentChange = (event: Event) => dispatch(CHANGES, event);
