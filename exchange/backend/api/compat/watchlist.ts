/*
 * Manages the member's watchlist and price alerts. The handlers pass the call's fund account to
 * the service, fill in defaults for omitted options and convert prices to yuan before answering.
 * Listing, setting and cancelling alerts share one converter, so an alert looks the same in all
 * three answers.
 */
import type { ExchangeService } from '../../exchange-service.ts';
import { success } from './envelope.ts';
import { inYuan } from './formats.ts';
import { type CompatRoutes, STOCK_CODE } from './member-call.ts';

type PriceAlert = ReturnType<ExchangeService['setPriceAlert']>;

/**
 * Names the three price fields of an alert, the target, the latest and the one at which it
 * triggered.
 */
const mobilePriceAlert = (alert: PriceAlert) => inYuan(alert, 'target_price', 'last_price', 'triggered_price');

export const watchlistRoutes = {
  '/api/mobile/watchlist': ({ service, fundAccount }) => {
    const watchlist = service.watchlistForAccount({ fundAccount });
    // Only the items are converted; the rest of the watchlist is sent as it came.
    const items = watchlist.items.map((item) => inYuan(item, 'last_price', 'last_close_price', 'open_price'));
    return success({ ...watchlist, items });
  },

  '/api/mobile/watchlist/toggle': ({ service, fundAccount, field }) => {
    // Leaving the flag out means adding to the list. An explicit false survives, because ??
    // replaces only null and undefined.
    const favorite = field('favorite', 'selected') ?? true;
    return success(service.setWatchlist({ fundAccount, stockCode: field(...STOCK_CODE), favorite }));
  },

  '/api/mobile/price-alerts': ({ service, fundAccount, field }) => {
    // Without a status the service is asked for ALL, and without a limit for 100 alerts.
    const status = field('status') ?? 'ALL';
    const alerts = service.listPriceAlerts({ fundAccount, status, limit: field('limit', 'page_size') ?? 100 });
    return success({ fund_account: fundAccount, alerts: alerts.map(mobilePriceAlert) });
  },

  '/api/mobile/price-alerts/set': ({ service, fundAccount, field, idempotencyKey }) => {
    // The direction defaults to ABOVE. The target price is passed on as received, so any
    // conversion from yuan is left to the service.
    const alert = service.setPriceAlert({
      fundAccount,
      stockCode: field(...STOCK_CODE),
      direction: field('direction') ?? 'ABOVE',
      targetPrice: field('target_price', 'targetPrice'),
      idempotencyKey,
    });
    return success({ alert: mobilePriceAlert(alert) });
  },

  '/api/mobile/price-alerts/cancel': ({ service, fundAccount, field, idempotencyKey }) => {
    const alert = service.cancelPriceAlert({ fundAccount, alertNo: field('alert_no', 'alertNo'), idempotencyKey });
    // The flag is read from the cancel result itself, since mobilePriceAlert is typed on what
    // setPriceAlert returns.
    return success({ alert: { ...mobilePriceAlert(alert), already_cancelled: alert.already_cancelled } });
  },
} satisfies CompatRoutes;
