/*
 * Boots the trading page: it installs the snapshot adapter, waits for the account cache, then adds
 * the rights link, fills in the font size and export receipt in the shared state, installs the
 * listeners and starts the first load.
 */
import { installSnapshotAdapter } from '#runtime/display/snapshot/adapter.ts';
import { html } from '#runtime/markup.ts';
import { RIGHTS_PAGE, startAccountCache } from '../shared/account.ts';
import { adoptPageFontSize } from '../shared/font-size.ts';
import { reportStartFailure } from '../shared/identity-gate.ts';
import { finishLists } from '../shared/rows.ts';
import { init } from './frame/boot.ts';
import { installListeners } from './frame/listeners.ts';
import { state } from './state.ts';
import { recordExportReceipt } from './views/records/export-receipt.ts';

const RIGHTS_LINK = html`
  <a data-identity-link="exchange" href="${RIGHTS_PAGE}" style="position:fixed;right:16px;bottom:74px;z-index:100"
  >账户与交易权限</a>`;

async function startTradingClient(): Promise<void> {
  await startAccountCache();
  document.body.insertAdjacentHTML('beforeend', String(RIGHTS_LINK));
  state.fontSize = adoptPageFontSize();
  state.recordExportReceipt = recordExportReceipt();
  installListeners();
  // Not awaited, so startTradingClient settles without waiting for the load that init begins.
  void init();
}

installSnapshotAdapter({ finishDrawing: finishLists });
startTradingClient().catch(reportStartFailure);
