/*
 * Moves the console from one view to another. `switchView` records the view in the shared state,
 * then brings menu, panel and titles into line with it; `leaveForView` closes the drawer first,
 * for moves that start inside it.
 */
import { byId, setTexts } from '../../shared/elements.ts';
import { showPanel } from '../../shared/panels.ts';
import { markActive } from '../kit/controls.ts';
import { type ViewKey, viewTitles } from '../labels.ts';
import { state } from '../state.ts';
import { renderNetworkTree } from '../views/network/tree.ts';
import { closeDrawer } from './drawer.ts';

/**
 * `hasOwn` keeps inherited names such as `toString` from passing as views.
 */
const isViewKey = (key: string): key is ViewKey => Object.hasOwn(viewTitles, key);

export function switchView(view: string): void {
  if (!isViewKey(view)) return;
  state.view = view;
  markActive('navigation', 'data-view', view);
  showPanel(view);
  // The tree is built from loaded data, so before the first load only its panel is shown.
  if (view === 'network' && state.data) renderNetworkTree();
  setTexts({ 'page-title': viewTitles[view], 'breadcrumb-current': viewTitles[view] });
  byId('sidebar').classList.remove('open');
  window.scrollTo({ top: 0, behavior: 'smooth' });
}

export function leaveForView(view: string): void {
  closeDrawer();
  switchView(view);
}
