/** Controls say what they do by a data attribute; this table says what each attribute means. */
import { applyProductFontSize, fontSizeNotice } from '../../shared/font-size.ts';
import { oneOf } from '../kit/format.ts';
import { openReceipt } from '../receipts/record-receipt.ts';
import { type State, state, VIEW_NAMES } from '../state.ts';
import { confirmCancel, confirmCancelAllEntrusts } from '../views/asset/cancel-orders.ts';
import { openPositionDetail } from '../views/asset/position-detail.ts';
import { openPreAuctionReservation } from '../views/auction/reserve.ts';
import { cancelPriceAlertFromSheet, openPriceAlert } from '../views/detail/price-alerts.ts';
import { openFundReceipt } from '../views/funds/receipt.ts';
import { openTransfer } from '../views/funds/transfer.ts';
import { toggleFavorite } from '../views/market/favorites.ts';
import { confirmReadAll, openMessage } from '../views/messages/sheets.ts';
import { choosePickupType, openPickupApply } from '../views/pickup/apply.ts';
import { confirmPickupCancellation, openTracking } from '../views/pickup/sheets.ts';
import { openRecordInsightDay } from '../views/records/day-sheet.ts';
import { confirmTradingRecordExport, openRecordExportReceipt } from '../views/records/export.ts';
import { openReceiptShare } from '../views/records/share.ts';
import { confirmPreAuctionCancellation, confirmVenueAppointmentCancellation } from '../views/reservations/cancel.ts';
import { confirmTradeReturn, openReturnReceipt, openReturnRules } from '../views/returns/sheets.ts';
import { confirmDeleteAddress, openAddressEditor } from '../views/settings/address-book.ts';
import { openProfileEditor } from '../views/settings/profile-editor.ts';
import { openSettlementStatement } from '../views/statements/sheet.ts';
import {
  openTeamAlertAction,
  openTeamAnnouncementAction,
  openTeamGoalEditor,
  openTeamTaskAction,
} from '../views/team/actions.ts';
import { redrawAndCheck, sellShareOfPosition, stepQuantity, sweepShareOfPosition } from '../views/trade/actions.ts';
import { confirmSingleTrade } from '../views/trade/single-commands.ts';
import { confirmSweepTrade } from '../views/trade/sweep-command.ts';
import { openVenueAppointment } from '../views/venue/appointment.ts';
import { copyText } from './clipboard.ts';
import { openAssetService, openContent, openDiscover, openQuickEntry } from './entries.ts';
import { goBack, navigate, refresh } from './navigation.ts';
import { applyCustomPeriod, choosePreset } from './period-actions.ts';
import { render } from './render.ts';
import { syncRecordRoute } from './route.ts';
import { activateChoice } from './sheet.ts';
import { toast } from './toast.ts';

/**
 * What a row of the table does on a click. `value` is the text of the matching attribute, empty
 * when the attribute has none, and `control` is the element that carries it, from which a row can
 * read further `data-` attributes through `dataset`. The result is `unknown` so that plain and
 * asynchronous functions both fit; `handleDocumentClick` awaits whichever it gets.
 */
type ClickAction = (value: string, control: HTMLElement) => unknown;
/**
 * The names of the state's text fields. Each field maps to its own name when its type extends
 * string and to `never` otherwise; indexing with all keys makes a union, from which `never` drops
 * out. A true-or-false field such as `assetVisible` is therefore refused by `choose` at compile
 * time, and has a function of its own.
 */
type TextField = { [Field in keyof State]: State[Field] extends string ? Field : never }[keyof State];

/** Stores a control's value in the state and goes on. The values are those that the views wrote into their controls. */
function choose<Field extends TextField>(field: Field, ...then: (() => unknown)[]): ClickAction {
  // `choose` itself runs once for each row, while the table is being built; only this inner
  // function runs on a click. The steps are passed as functions for that reason: writing
  // `render()` in a row would draw at load time instead.
  return (value) => {
    // The cast checks nothing at run time, so a view must write only values that the field's type
    // allows. An attribute without a value stores the empty text, which is how a control can clear
    // a search.
    state[field] = value as State[Field];
    // The steps run in the order given and after the field is set, so each sees the new value.
    // Rows that list `syncRecordRoute` before `render` rely on this to have the route handled
    // before the drawing. A promise returned by a step is not awaited.
    for (const step of then) step();
  };
}

/**
 * Not a plain `choose` row, because the state keeps what `applyProductFontSize` returns rather
 * than the attribute's raw text.
 */
function chooseFontSize(size: string): void {
  state.fontSize = applyProductFontSize(size);
  render();
  // Worded from the stored size, so the notice speaks of the size that was applied, even if it
  // differs from the one asked for.
  toast(fontSizeNotice(state.fontSize));
}

/**
 * Flips a flag in the state and draws again; no data is requested.
 */
function toggleAmounts(): void {
  state.assetVisible = !state.assetVisible;
  render();
}

/** The order matters: when one control lies inside another, the earlier row wins, not the nearer element. */
const CLICKS: Record<string, ClickAction> = {
  'data-font-size-option': chooseFontSize,
  'data-nav': (view) => navigate(oneOf(VIEW_NAMES, view) ?? 'home'),
  'data-team-tab': choose('teamTab', render),
  'data-team-announcement': openTeamAnnouncementAction,
  'data-team-alert': (alertNo, { dataset }) => openTeamAlertAction(alertNo, dataset.teamAlertStatus),
  'data-team-task': (taskId, { dataset }) => openTeamTaskAction(taskId, dataset.teamTaskStatus),
  'data-team-goal': openTeamGoalEditor,
  'data-open-discover': openDiscover,
  'data-activity': (activity) => openContent('auction', { activity }),
  'data-venue': (venue) => openContent('venue', { venue, hall: '' }),
  'data-watchlist-toggle': toggleFavorite,
  'data-price-alert': openPriceAlert,
  'data-cancel-price-alert': (alertNo, { dataset }) => cancelPriceAlertFromSheet(alertNo, dataset.code ?? ''),
  'data-stock': (code) => navigate('detail', { code }),
  'data-market-rank': choose('marketRankTab', render),
  'data-market-filter': choose('marketFilter', render),
  'data-clear-search': choose('marketSearch', render),
  'data-clear-record-search': choose('recordSearch', syncRecordRoute, render),
  'data-copy-export-hash': (hash) => copyText(hash, 'SHA-256 已复制'),
  'data-record-export-receipt': openRecordExportReceipt,
  'data-export-records': confirmTradingRecordExport,
  'data-record-chart-metric': choose('recordChartMetric', render),
  'data-record-insight-day': openRecordInsightDay,
  'data-back': goBack,
  'data-refresh': refresh,
  'data-position-detail': openPositionDetail,
  'data-open-trade': (side, { dataset }) =>
    navigate('trade', { code: dataset.code, mode: side === 'SELL' ? 'SELL' : 'BUY' }),
  'data-trade-stock': (code) => navigate('trade', { code }),
  'data-trade-mode': choose('tradeMode', redrawAndCheck),
  'data-buy-execution': choose('buyExecutionMode', redrawAndCheck),
  'data-sell-execution': choose('sellExecutionMode', redrawAndCheck),
  'data-select-order': choose('selectedOrderNo', redrawAndCheck),
  'data-sweep-price': choose('sweepMaxPrice', redrawAndCheck),
  'data-sell-sweep-price': choose('sweepMinPrice', redrawAndCheck),
  'data-step': stepQuantity,
  'data-sweep-step': stepQuantity,
  'data-sell-sweep-step': stepQuantity,
  'data-sell-step': stepQuantity,
  'data-position-ratio': sellShareOfPosition,
  'data-sell-sweep-ratio': sweepShareOfPosition,
  'data-submit-trade': confirmSingleTrade,
  'data-submit-sweep': confirmSweepTrade,
  'data-asset-tab': choose('assetTab', () => navigate('asset')),
  'data-toggle-asset': toggleAmounts,
  'data-cancel-order': confirmCancel,
  'data-cancel-all-orders': confirmCancelAllEntrusts,
  'data-copy-record': (reference) => copyText(reference, '业务编号已复制'),
  'data-open-record-share': (reference, { dataset }) => openReceiptShare(dataset.recordShareType ?? '', reference),
  'data-execution-receipt': (reference) => openReceipt('EXECUTION_BATCH', reference),
  'data-trade-receipt': (reference) => openReceipt('TRADE', reference),
  'data-entrust-receipt': (reference) => openReceipt('ENTRUST', reference),
  'data-service': openAssetService,
  'data-record-tab': choose('recordTab', syncRecordRoute, render),
  'data-record-direction': choose('recordDirectionFilter', syncRecordRoute, render),
  'data-record-proof': choose('recordProofFilter', syncRecordRoute, render),
  'data-record-order-filter': choose('recordOrderFilter', syncRecordRoute, render),
  'data-record-date-preset': (preset) => choosePreset('record', preset),
  'data-apply-record-date': () => applyCustomPeriod('record'),
  'data-fund-tab': choose('fundTab', render),
  'data-fund-filter': choose('fundFilter', render),
  'data-fund-date-preset': (preset) => choosePreset('fund', preset),
  'data-apply-fund-date': () => applyCustomPeriod('fund'),
  'data-fund-receipt': openFundReceipt,
  'data-open-transfer': openTransfer,
  'data-return-tab': choose('returnTab', render),
  'data-return-rules': openReturnRules,
  'data-return-receipt': openReturnReceipt,
  'data-return-trade': confirmTradeReturn,
  'data-statement-preview': () => openSettlementStatement('', true),
  'data-statement-receipt': (statementNo) => openSettlementStatement(statementNo),
  'data-reservation-tab': choose('reservationTab', render),
  'data-cancel-pre-auction': confirmPreAuctionCancellation,
  'data-cancel-venue-appointment': confirmVenueAppointmentCancellation,
  'data-discovery-tab': choose('discoveryTab', render),
  'data-hall': (hall) => navigate('venue', { hall }),
  'data-venue-section': choose('selectedVenueSection', render),
  'data-pre-auction': openPreAuctionReservation,
  'data-venue-appointment': openVenueAppointment,
  'data-message-tab': choose('messageTab', render),
  'data-message-id': (id, { dataset }) => openMessage(id, dataset.messageType ?? ''),
  'data-read-all': confirmReadAll,
  'data-pickup-tab': choose('pickupTab', render),
  'data-apply-pickup': openPickupApply,
  'data-tracking': openTracking,
  'data-cancel-pickup': confirmPickupCancellation,
  'data-pickup-type': choosePickupType,
  'data-edit-profile': openProfileEditor,
  'data-add-address': () => openAddressEditor(),
  'data-edit-address': openAddressEditor,
  'data-delete-address': confirmDeleteAddress,
  'data-quick': openQuickEntry,
  'data-copy-account': () => copyText(state.account, '资金账号已复制'),
  'data-transfer-direction': (_, control) => activateChoice('data-transfer-direction', control),
};

/**
 * Finds the action by climbing from the clicked element, so controls that are drawn later need no
 * listener of their own. One click runs at most one action, and a click outside every known
 * control does nothing. The promise settles with the action's own, so a refusal or a failed
 * request reaches the caller as a rejection.
 */
export async function handleDocumentClick(event: Event): Promise<void> {
  // Cheaper than a `closest` for each row, which would compile a selector every time.
  const path: HTMLElement[] = [];
  // Collected from the inside out: the target first, then its parents up to the root element. A
  // click on an icon inside a button thus still finds the button's attribute. With no target the
  // path stays empty and nothing matches.
  for (let element = event.target as HTMLElement | null; element; element = element.parentElement) path.push(element);

  // Rows are tried in the order they are written, each against the whole path. Take a
  // `data-watchlist-toggle` control inside a `data-stock` element: a click on the inner one has
  // both in its path, but the toggle's row comes first, so the detail view is not opened. A click
  // elsewhere in the outer element has only `data-stock` in its path and opens the detail. Moving
  // a row can therefore change what nested controls do.
  for (const [attribute, action] of Object.entries(CLICKS)) {
    // Among elements with the same attribute the innermost wins, since the path starts at the
    // target. The test is for presence, not for a value, so attributes written without one count
    // too.
    const control = path.find((element) => element.hasAttribute(attribute));
    // Returning here keeps later rows from acting on the same click; `void` drops the action's
    // result after it has been awaited.
    if (control) return void (await action(control.getAttribute(attribute) ?? '', control));
  }
}
