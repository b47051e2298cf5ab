import { loadCore } from '../data/core.ts';
import { loadStockDetail } from '../data/instrument.ts';
import { hasOwnLoader, loadSecondary } from '../data/services.ts';
import { selectedDetail, showsInstrument } from '../lookups.ts';
import { openRecordReceiptFromRoute } from '../receipts/record-receipt.ts';
import { type Side, state, type ViewName } from '../state.ts';
import { clearPreflights, resetTradeForm } from '../views/trade/form.ts';
import { underMask } from './loading.ts';
import { render } from './render.ts';
import { currentViewHash, forgetRoutedReceipt, parseInitialRoute, pushHash } from './route.ts';
import { closeSheet } from './sheet.ts';
import { refuse, toast } from './toast.ts';

export interface Destination {
  code?: string;
  mode?: Side;
  activity?: string;
  venue?: string;
  /** The empty text asks for the venue's first hall. */
  hall?: string;
}

let routeSyncTimer: ReturnType<typeof setTimeout> | undefined;

/** Loads what the current view needs beyond the core data. */
async function loadView({ force = false } = {}): Promise<void> {
  if (showsInstrument()) {
    await loadStockDetail(state.selectedCode, { force });
    const { suspension } = selectedDetail();
    if (suspension) refuse(suspension);
  }
  await loadSecondary(state.view);
}

function select({ code, mode, activity, venue, hall }: Destination): void {
  if (code) resetTradeForm(code);
  if (mode) {
    state.tradeMode = mode;
    clearPreflights();
  }
  if (activity) state.selectedActivityId = activity;

  const venueId = venue || state.selectedVenueId;
  const hallId = hall ?? state.selectedHallId;
  if (venueId !== state.selectedVenueId || hallId !== state.selectedHallId) state.selectedVenueSection = 'ALL';
  state.selectedVenueId = venueId;
  state.selectedHallId = hallId;
}

/** Moves to a view. When its data cannot be loaded, it is shown with what it had. */
export async function navigate(view: ViewName, destination: Destination = {}): Promise<void> {
  if (state.view !== 'detail') state.previousView = state.view;
  state.view = view;
  forgetRoutedReceipt();
  select(destination);
  if (showsInstrument() || hasOwnLoader(view)) await underMask(loadView);
  pushHash(currentViewHash());
  render();
}

function backTarget(): ViewName {
  const { view, previousView } = state;
  if (view === 'detail') return ['trade', 'auction', 'venue'].includes(previousView) ? previousView : 'market';
  return view === 'auction' || view === 'venue' ? state.contentReturnView : state.returnView;
}

export const goBack = () => navigate(backTarget());

export function refresh(): Promise<void> {
  return underMask(async () => {
    await loadCore();
    await loadView({ force: true });
    render();
    toast('数据已刷新');
  });
}

/** Loads the current view's own data again, as after a change of its period. */
export function reloadView(): Promise<void> {
  return underMask(async () => {
    await loadView();
    render();
  });
}

/** Shows the view that was parsed from the hash, with the receipt that it names. */
export async function showRoute(): Promise<void> {
  await loadView();
  render();
  await openRecordReceiptFromRoute();
}

/** Follows a move in the history. A burst of moves is followed once. */
export function queueRouteSync(): void {
  clearTimeout(routeSyncTimer);
  routeSyncTimer = setTimeout(() => {
    closeSheet({ clearReceiptRoute: false });
    parseInitialRoute();
    void underMask(showRoute);
  }, 0);
}
