import { own, post } from '../../api.ts';
import { refreshPreferenceData } from '../../data/core.ts';
import { underMask } from '../../frame/loading.ts';
import { render } from '../../frame/render.ts';
import { toast } from '../../frame/toast.ts';
import { isFavorite } from '../../lookups.ts';

export function toggleFavorite(code: string): Promise<void> {
  const favorite = !isFavorite(code);
  return underMask(async () => {
    await post('/api/mobile/watchlist/toggle', own({ stock_code: code, favorite }));
    await refreshPreferenceData();
    render();
    toast(favorite ? '已加入我的自选' : '已取消自选');
  });
}
