/** The ways into the pages that have a back control. Each remembers where that control will lead. */
import { oneOf } from '../kit/format.ts';
import { state, type ViewName } from '../state.ts';
import { openTransfer } from '../views/funds/transfer.ts';
import { type Destination, navigate } from './navigation.ts';

/**
 * Entries without a row here, apart from DEPOSIT, lead to the settings.
 */
const QUICK_ENTRIES: Record<string, ViewName> = {
  TEAM: 'team',
  MESSAGES: 'messages',
  WATCHLIST: 'market',
  PICKUP: 'pickup',
  FUNDS: 'funds',
  STATEMENTS: 'statements',
  RECORDS: 'records',
  RESERVATIONS: 'reservations',
  SAFETY: 'safety',
};

const ASSET_SERVICES: Record<string, ViewName> = { FUNDS: 'funds', STATEMENTS: 'statements', RECORDS: 'records' };

export async function openQuickEntry(entry: string): Promise<void> {
  // Returns before `returnView` is touched, because a deposit opens the transfer form without
  // navigating.
  if (entry === 'DEPOSIT') return openTransfer();
  state.returnView = state.view === 'home' ? 'home' : 'profile';
  // Set before navigating, so the market view is already narrowed to favourites when it is shown.
  if (entry === 'WATCHLIST') state.marketFilter = 'FAVORITES';
  return navigate(QUICK_ENTRIES[entry] ?? 'settings');
}

export function openAssetService(service: string): Promise<void> {
  state.returnView = 'asset';
  return navigate(ASSET_SERVICES[service] ?? 'returns');
}

export function openDiscover(tab: string): Promise<void> {
  // Read before navigating, while `state.view` still names the view being left.
  state.returnView = state.view;
  state.discoveryTab = tab === 'VENUES' ? 'VENUES' : 'AUCTIONS';
  return navigate('discover');
}

export function openContent(view: 'auction' | 'venue', destination: Destination): Promise<void> {
  // Only the home and reservations views are returned to as such; from anywhere else, a profile
  // page for example, the back control leads to `discover`.
  state.contentReturnView = oneOf(['home', 'reservations'] as const, state.view) ?? 'discover';
  return navigate(view, destination);
}
