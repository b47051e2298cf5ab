/*
 * Switches a stock in or out of the watchlist by posting the wanted end state, then reloads the
 * preference data.
 */
import { asCommand } from '#runtime/display/snapshot/adapter.ts';
import { own, post } from '../../api.ts';
import { refreshPreferenceData } from '../../data/core.ts';
import { underMask } from '../../frame/loading.ts';
import { showEffects } from '../../frame/mutation.ts';
import { isFavorite } from '../../lookups.ts';

export function toggleFavorite(code: string): Promise<void> {
  // Fixed before the request, so the message still fits this click after the reload.
  const favorite = !isFavorite(code);
  async function toggle(): Promise<void> {
    await post('/api/mobile/watchlist/toggle', own({ stock_code: code, favorite }));
    await showEffects(favorite ? '已加入我的自选' : '已取消自选', { reload: refreshPreferenceData });
  }
  return underMask(() => asCommand(toggle));
}
