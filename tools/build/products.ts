import { assemblePage } from './pages.ts';
import { fromRoot } from './paths.ts';
import { bundleScript, type ScriptSource } from './scripts.ts';
import { ALL_KEYS, type BuildSettings, ROLE_KEYS } from './settings.ts';
import { exportWebsite } from './website.ts';

type Product = (settings: BuildSettings) => string | Promise<string>;

function script(source: ScriptSource): Product {
  return (settings) => bundleScript(source, settings);
}

/** Everything that the build writes, by its path in the output folder. Other hosts rely on these names. */
export const PRODUCTS: Record<string, Product> = {
  'scripts/exchange-backend.js': script({ entry: 'exchange/backend/main.ts', keys: ALL_KEYS }),
  'scripts/exchange-admin.js': script({ entry: 'exchange/clients/admin/main.ts', keys: ROLE_KEYS }),
  'assets/commodity-trading/admin.html': () => assemblePage(fromRoot('exchange/clients/admin/page.html')),
  'scripts/exchange-leader.js': script({ entry: 'exchange/clients/leader/main.ts', keys: ['IXU_TEAM_LEADER_KEY'] }),
  'assets/commodity-trading/leader.html': () => assemblePage(fromRoot('exchange/clients/leader/page.html')),
  'scripts/business-model.js': script({ entry: 'business-model/main.tsx' }),
  'scripts/quelm.js': script({ entry: 'quelm/main.tsx' }),
  'scripts/exchange-trade.js': script({ entry: 'exchange/clients/trade/main.ts' }),
  'assets/commodity-trading/trade.html': () => assemblePage(fromRoot('exchange/clients/trade/page.html')),
  'website/index.html': exportWebsite,
  'scripts/quick-video.js': script({ entry: 'quick-video/main.ts' }),
};
