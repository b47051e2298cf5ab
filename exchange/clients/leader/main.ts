/*
 * Starts the leader console. The snapshot adapter is installed first, then `startLeaderConsole` is
 * handed to the identity gate as its callback. That function restores the stored scope, sets up
 * panels and events, and ends at the login layer.
 */
import { installSnapshotAdapter } from '#runtime/display/snapshot/adapter.ts';
import { accountSessionStorage, keepStored } from '../shared/account.ts';
import { byId } from '../shared/elements.ts';
import { bindFontSizeSelects } from '../shared/font-size.ts';
import { startBehindGate } from '../shared/identity-gate.ts';
import { adoptPanels, drawHiddenPanels } from '../shared/panels.ts';
import { finishLists } from '../shared/rows.ts';
import { messageOf } from '../shared/toast.ts';
import { bindEvents } from './events.ts';
import { showLogin, toast } from './frame/shell.ts';
import { STORED } from './session/stored.ts';
import { state } from './state.ts';

function startLeaderConsole(): void {
  // An empty id stands for no stored scope.
  state.scopeId = accountSessionStorage.getItem(STORED.scopeId) ?? '';
  // Failures that the panels report through `onFailure` reach the user as a toast.
  adoptPanels(byId('content'), { marker: 'data-view-panel', onFailure: (error) => toast(messageOf(error)) });
  bindFontSizeSelects(toast);
  bindEvents();
  keepStored(accountSessionStorage, STORED.accessKey, '');
  // The token is never stored, so every start begins signed out.
  showLogin();
}

installSnapshotAdapter({ beforeSearch: drawHiddenPanels, finishDrawing: finishLists });
void startBehindGate({ scope: 'team', heading: '团队长 · 统一账户权限' }, startLeaderConsole);
