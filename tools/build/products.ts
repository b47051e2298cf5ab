/*
 * Maps each output path to a function that makes its text from the build settings. Loading the
 * table makes nothing: the helpers only remember an entry, its keys or a page, and the work starts
 * when the build calls them. The build goes through the whole table, so a new product needs only a
 * new row.
 */
import { assemblePage } from './pages.ts';
import { fromRoot } from './paths.ts';
import { bundleScript } from './scripts.ts';
import { ALL_KEYS, type BuildSettings, type KeyName, ROLE_KEYS } from './settings.ts';
import { exportWebsite } from './website.ts';

type Product = (settings: BuildSettings) => string | Promise<string>;

/**
 * A key that is not listed here is compiled into the script as an empty string, so a script given
 * no list holds none.
 */
function script(entry: string, keys?: readonly KeyName[]): Product {
  return (settings) => bundleScript({ entry, keys }, settings);
}

function page(file: string): Product {
  return () => assemblePage(fromRoot(file));
}

/** Everything that the build writes, by its path in the output folder. Other hosts rely on these names. */
export const PRODUCTS: Record<string, Product> = {
  'scripts/exchange-backend.js': script('exchange/backend/main.ts', ALL_KEYS),
  'scripts/exchange-trade.js': script('exchange/clients/trade/main.ts'),
  'scripts/exchange-admin.js': script('exchange/clients/admin/main.ts', ROLE_KEYS),
  'scripts/exchange-leader.js': script('exchange/clients/leader/main.ts', ['IXU_TEAM_LEADER_KEY']),
  'scripts/business-model.js': script('business-model/main.tsx'),
  'scripts/quick-video.js': script('quick-video/main.ts'),
  'scripts/quelm.js': script('quelm/main.tsx'),
  'assets/commodity-trading/trade.html': page('exchange/clients/trade/page.html'),
  'assets/commodity-trading/admin.html': page('exchange/clients/admin/page.html'),
  'assets/commodity-trading/leader.html': page('exchange/clients/leader/page.html'),
  'website/index.html': exportWebsite,
};
