/*
 * Installs the snapshot adapter, then hands the console's start to the identity gate as a
 * callback, so the views are bound only when the gate calls it.
 */
import { installSnapshotAdapter } from '#runtime/display/snapshot/adapter.ts';
import { startBehindGate } from '../shared/identity-gate.ts';
import { drawHiddenPanels } from '../shared/panels.ts';
import { finishLists } from '../shared/rows.ts';
import { startAdminConsole } from './start.ts';
import { VIEWS } from './views/views.ts';

installSnapshotAdapter({ beforeSearch: drawHiddenPanels, finishDrawing: finishLists });
startBehindGate({ scope: 'platform', heading: '交易管理 · 统一账户权限' }, () => startAdminConsole(VIEWS));
