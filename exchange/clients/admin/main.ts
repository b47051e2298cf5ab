import { installSnapshotAdapter } from '#runtime/display/snapshot/adapter.ts';
import { startBehindGate } from '../shared/identity-gate.ts';
import { drawHiddenPanels } from '../shared/panels.ts';
import { startAdminConsole } from './start.ts';
import { VIEWS } from './views/views.ts';

installSnapshotAdapter({ beforeSearch: drawHiddenPanels });
startBehindGate({ scope: 'platform', heading: '交易管理 · 统一账户权限' }, () => startAdminConsole(VIEWS));
