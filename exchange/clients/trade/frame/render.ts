import { type Markup, setMarkup } from '#runtime/markup.ts';
import { byId } from '../../shared/elements.ts';
import { state, type ViewName } from '../state.ts';
import { renderAsset } from '../views/asset/view.ts';
import { renderDetail } from '../views/detail/view.ts';
import { renderHome } from '../views/home/view.ts';
import { renderMarket } from '../views/market/view.ts';
import { renderTrade } from '../views/trade/view.ts';

const VIEWS: Partial<Record<ViewName, () => Markup>> = {
  home: renderHome,
  market: renderMarket,
  detail: renderDetail,
  trade: renderTrade,
  asset: renderAsset,
};

let lastDrawn = '';

const currentView = () => (VIEWS[state.view] ?? renderHome)();

function draw(view: Markup): void {
  lastDrawn = String(view);
  setMarkup(byId('app'), view);
}

/** Draws the current view from its top. */
export function render(): void {
  draw(currentView());
  scrollTo(0, 0);
}

/** Brings the view up to date under the member's eyes: it does not scroll, and an unchanged view is left alone. */
export function renderInPlace(): void {
  const view = currentView();
  if (String(view) !== lastDrawn) draw(view);
}
