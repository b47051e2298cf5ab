/** The location hash: "#/" and a view's name, with a query where the view has a subject or filters. */

import { cutText, encodePart } from '#runtime/text.ts';
import { readableQuery } from '#runtime/web/page-address.ts';
import { RECORD_ORDER_STATUSES, RECORD_PROOFS, RECORD_SIDES, RECORD_TABS } from '../../../shared/record-filter.ts';
import { oneOf } from '../kit/format.ts';
import { DATE_PRESETS, RECEIPT_TYPES, type ReceiptType, state, VIEW_NAMES } from '../state.ts';
import { resetTradeForm } from '../views/trade/form.ts';

const LONGEST_TEXT = 120;
/**
 * Checks the shape only, so month 99 passes. The fixed width lets two such dates be compared as
 * text.
 */
const INPUT_DATE = /^\d{4}-\d\d-\d\d$/;

export interface NamedReceipt {
  type: ReceiptType;
  reference: string;
}

type Query = Record<string, string | false | undefined>;

/**
 * Entries that are `false` or undefined are left out, but an empty string is kept as `key=`. With
 * `{ tab: false, q: 'x' }` the records view gives `#/records?q=x`.
 */
function hashOf(view: string, query: Query = {}): string {
  const pairs = Object.entries(query).flatMap(([key, value]) =>
    typeof value === 'string' ? [`${key}=${encodePart(value)}`] : [],
  );
  return pairs.length > 0 ? `#/${view}?${pairs.join('&')}` : `#/${view}`;
}

/** The records view with every filter that is not at its default. */
function recordRouteHash(receipt?: NamedReceipt): string {
  // Yields `false` for a default, which `hashOf` drops. These defaults must equal the fallbacks in
  // `readRecordQuery`, or a filter left out of the hash would be read back as another one.
  const unless = (value: string, standard: string) => value !== standard && value;
  const isCustom = state.recordDatePreset === 'CUSTOM';
  return hashOf('records', {
    tab: unless(state.recordTab, 'ALL'),
    side: unless(state.recordDirectionFilter, 'ALL'),
    proof: unless(state.recordProofFilter, 'ALL'),
    status: unless(state.recordOrderFilter, 'ALL'),
    range: unless(state.recordDatePreset, '30D'),
    start: isCustom && unless(state.recordStartDate, ''),
    end: isCustom && unless(state.recordEndDate, ''),
    q: unless(state.recordSearch.trim(), ''),
    receipt: receipt?.type,
    ref: receipt?.reference,
  });
}

/** The address that reopens a receipt. */
export function recordReceiptUrl(receipt: NamedReceipt): string {
  return location.origin + location.pathname + location.search + recordRouteHash(receipt);
}

export function currentViewHash(): string {
  switch (state.view) {
    case 'detail':
      return hashOf('detail', { code: state.selectedCode });
    case 'auction':
      return hashOf('auction', { activity: state.selectedActivityId });
    case 'venue':
      return hashOf('venue', { venue: state.selectedVenueId, hall: state.selectedHallId });
    case 'records':
      return recordRouteHash();
    default:
      return hashOf(state.view);
  }
}

export function pushHash(hash: string): void {
  // An unchanged hash adds no entry, so going back never lands on the same address twice in a row.
  // `pushState` fires neither `popstate` nor `hashchange`, so this doesn't set off a route sync.
  if (hash !== location.hash) history.pushState(null, '', hash);
}

/** The receipt that the records view's route names. */
export function routedReceipt(): NamedReceipt | undefined {
  const { view, recordReceiptType: type, recordReceiptRef: reference } = state;
  return view === 'records' && type && reference ? { type, reference } : undefined;
}

function nameReceipt({ type, reference }: NamedReceipt): void {
  state.recordReceiptType = type;
  state.recordReceiptRef = reference;
}

/**
 * The opened key is cleared with the name, so the two don't disagree about which receipt is meant.
 */
export function forgetRoutedReceipt(): void {
  state.recordReceiptType = '';
  state.recordReceiptRef = '';
  state.openedRecordReceiptKey = '';
}

/** Mirrors the filters in the current history entry, which then names no receipt. */
export function syncRecordRoute(): void {
  // The state has to forget the receipt too, or `routedReceipt` would still name one that the hash
  // no longer holds.
  forgetRoutedReceipt();
  const hash = recordRouteHash();
  if (hash !== location.hash) history.replaceState(null, '', hash);
}

/** An open receipt gets a history entry of its own. */
export function pushReceiptRoute(receipt: NamedReceipt): void {
  nameReceipt(receipt);
  pushHash(recordRouteHash(receipt));
}

/**
 * The hash can be edited by hand, so each filter is matched against its known values and texts are
 * cut to length. Whatever doesn't fit becomes the default.
 */
function readRecordQuery(query: URLSearchParams): void {
  const text = (key: string) => query.get(key) ?? '';
  const date = (key: string) => (INPUT_DATE.test(text(key)) ? text(key) : '');
  const [start, end] = [date('start'), date('end')];
  const preset = oneOf(DATE_PRESETS, text('range')) ?? '30D';

  state.recordTab = oneOf(RECORD_TABS, text('tab')) ?? 'ALL';
  state.recordDirectionFilter = oneOf(RECORD_SIDES, text('side')) ?? 'ALL';
  state.recordProofFilter = oneOf(RECORD_PROOFS, text('proof')) ?? 'ALL';
  state.recordOrderFilter = oneOf(RECORD_ORDER_STATUSES, text('status')) ?? 'ALL';
  // A custom period needs both dates in order. If one is missing or malformed, or the start is
  // after the end, the preset becomes `30D`; the dates stay in the state, but the hash leaves them
  // out.
  state.recordDatePreset = preset === 'CUSTOM' && !(start && end && start <= end) ? '30D' : preset;
  state.recordStartDate = start;
  state.recordEndDate = end;
  state.recordSearch = cutText(text('q'), LONGEST_TEXT);

  const type = oneOf(RECEIPT_TYPES, text('receipt'));
  const reference = cutText(text('ref').trim(), LONGEST_TEXT);
  // A receipt needs both its type and its reference; with one of them alone, the route names none.
  if (type && reference) nameReceipt({ type, reference });
}

/** Takes the view and its parameters from the current hash. */
export function parseInitialRoute(): void {
  // `#/records?tab=ALL` splits into `records` and `tab=ALL`. An empty hash gives an empty view
  // name, which leads to `home`.
  const [view, queryText = ''] = location.hash.replace(/^#\/?/, '').split('?');
  const query = new URLSearchParams(readableQuery(queryText));
  state.view = oneOf(VIEW_NAMES, view) ?? 'home';

  const code = query.get('code');
  // The trade form is reset only for another code, so following a route to the same instrument
  // keeps what was entered.
  if (code && code !== state.selectedCode) resetTradeForm(code);
  // A parameter that is absent or empty leaves the current selection as it is.
  state.selectedActivityId = query.get('activity') || state.selectedActivityId;
  state.selectedVenueId = query.get('venue') || state.selectedVenueId;
  state.selectedHallId = query.get('hall') || state.selectedHallId;

  // This comes before the query is read, as `readRecordQuery` sets a receipt but never clears an
  // old one.
  forgetRoutedReceipt();
  if (state.view === 'records') readRecordQuery(query);
}
