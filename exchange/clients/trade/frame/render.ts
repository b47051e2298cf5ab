import type { Markup } from '#runtime/markup.ts';
import { byId, draw, drawAnew } from '../../shared/elements.ts';
import { keepInputs } from '../../shared/rows.ts';
import { state, type ViewName } from '../state.ts';
import { renderAsset } from '../views/asset/view.ts';
import { renderAuction } from '../views/auction/view.ts';
import { renderDetail } from '../views/detail/view.ts';
import { renderDiscover } from '../views/discover/view.ts';
import { renderFunds } from '../views/funds/view.ts';
import { renderHome } from '../views/home/view.ts';
import { renderMarket } from '../views/market/view.ts';
import { renderMessages } from '../views/messages/view.ts';
import { renderPickup } from '../views/pickup/view.ts';
import { renderProfile } from '../views/profile/view.ts';
import { renderRecords } from '../views/records/view.ts';
import { renderReservations } from '../views/reservations/view.ts';
import { renderReturns } from '../views/returns/view.ts';
import { renderSafety } from '../views/safety/view.ts';
import { renderSettings } from '../views/settings/view.ts';
import { renderStatements } from '../views/statements/view.ts';
import { renderTeam } from '../views/team/view.ts';
import { fillEmptyPrices } from '../views/trade/form.ts';
import { renderTrade } from '../views/trade/view.ts';
import { renderVenue } from '../views/venue/view.ts';

const VIEWS: Record<ViewName, () => Markup> = {
  home: renderHome,
  market: renderMarket,
  detail: renderDetail,
  trade: renderTrade,
  asset: renderAsset,
  profile: renderProfile,
  team: renderTeam,
  discover: renderDiscover,
  auction: renderAuction,
  venue: renderVenue,
  reservations: renderReservations,
  messages: renderMessages,
  pickup: renderPickup,
  settings: renderSettings,
  funds: renderFunds,
  returns: renderReturns,
  statements: renderStatements,
  records: renderRecords,
  safety: renderSafety,
};

const currentView = () => VIEWS[state.view]();

/** Draws the current view from its top. */
export function render(): void {
  // A price that the member emptied is drawn with its default, and the state must hold what is drawn.
  if (state.view === 'trade') fillEmptyPrices();
  drawAnew('app', currentView());
  scrollTo(0, 0);
}

/** Brings the view up to date under the member's eyes: it does not scroll, and what is being typed is left alone. */
export function renderInPlace(): void {
  keepInputs(byId('app'), () => draw('app', currentView()));
}
