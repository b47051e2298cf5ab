/*
 * Connects the controls of the leader pages to the functions that act on them. Four lookup tables
 * hold the links: buttons by element id, fields by id and event, and two sets of data attributes,
 * one for the content area and one for the drawer. bindEvents walks through them and adds the
 * listeners. A click handler receives the value of the attribute that matched, and a field's
 * action receives the field's current value. The few functions defined here combine steps that
 * belong to different modules, such as closing the drawer before new data is loaded.
 */
import { byId, controlValue } from '../shared/elements.ts';
import { type ClickActions, delegateClicks, on, onClick, onSubmit } from '../shared/events.ts';
import { exportMembers } from './exports/member-list.ts';
import { exportOperatingReport } from './exports/report.ts';
import { closeDrawer } from './frame/drawer.ts';
import { leaveForView, switchView } from './frame/navigation.ts';
import { bindLogin } from './session/login.ts';
import { loadData, loadScope, revokeTeamSession } from './session/session.ts';
import { FULL_DEPTH, state } from './state.ts';
import { openAction, updateActionStatus } from './views/actions/action-drawer.ts';
import { renderActions } from './views/actions/actions.ts';
import { simulateDifferentialTransaction } from './views/dividends/calculator.ts';
import { openDividendMember, openPayoutRule } from './views/dividends/payout-drawers.ts';
import { applyPayoutPreset, openDividendSettings } from './views/dividends/scheme-drawer.ts';
import { openFund, updateFundObservation } from './views/funds/fund-drawer.ts';
import { renderFunds, renderFundTable } from './views/funds/funds.ts';
import {
  acknowledgeAnnouncement,
  openAnnouncement,
  openAnnouncementComposer,
} from './views/information/announcement-drawers.ts';
import { openGoal } from './views/information/goal-drawer.ts';
import { chooseActivityFilter } from './views/information/information.ts';
import { openMember, updateMemberFollowup } from './views/members/member-drawer.ts';
import { renderMembers } from './views/members/members.ts';
import { openOperatingMetric } from './views/metrics/metric-drawer.ts';
import { COLLAPSED_DEPTH, setTreeDepth, zoomTree } from './views/network/tree.ts';
import { renderOverview } from './views/overview/overview.ts';
import { choosePerformanceMetric, renderPerformance } from './views/performance/performance.ts';
import { openRisk, updateRiskStatus } from './views/risks/risk-drawer.ts';
import { chooseRiskSeverity, chooseRiskStatus } from './views/risks/risks.ts';

/**
 * The drawer is closed first, so that it does not go on showing a record from the data being
 * replaced. `void` marks that nobody waits for the load.
 */
function sync(): void {
  closeDrawer();
  void loadData();
}

function chooseScope(scopeId: string): void {
  closeDrawer();
  void loadScope(scopeId);
}

/**
 * Waits for the new scope before changing the view, so diagnostics opens after the load has ended.
 * If loadScope rejects, the view stays as it is.
 */
async function drillDown(scopeId: string): Promise<void> {
  await loadScope(scopeId);
  switchView('diagnostics');
}

/**
 * Starts no load: the three views are drawn again from data already held, with the new number of
 * days. The select gives text, hence Number. A further view that depends on state.days has to be
 * redrawn here as well.
 */
function choosePeriod(days: string): void {
  closeDrawer();
  state.days = Number(days);
  renderOverview();
  renderFunds();
  renderPerformance();
}

/**
 * Keyed by element id. The drawer's close button and its backdrop share one action.
 */
const BUTTONS: Record<string, () => unknown> = {
  'logout-button': revokeTeamSession,
  'sync-button': sync,
  'report-button': exportOperatingReport,
  'mobile-menu': () => byId('sidebar').classList.toggle('open'),
  'expand-network': () => setTreeDepth(FULL_DEPTH),
  'collapse-network': () => setTreeDepth(COLLAPSED_DEPTH),
  'export-members': exportMembers,
  'dividend-settings-button': openDividendSettings,
  'publish-announcement': openAnnouncementComposer,
  'drawer-close': closeDrawer,
  'drawer-backdrop': closeDrawer,
};

/**
 * The member filters all lead to renderMembers, which draws the list afresh, so a new filter needs
 * a row here besides its own reading of the value. 'input' fires on each keystroke, while 'change'
 * waits until a choice is made, which suits the scope, where each choice starts a load.
 */
const FIELDS: [id: string, event: 'input' | 'change', action: (value: string) => void][] = [
  ['scope-select', 'change', chooseScope],
  ['period-select', 'change', choosePeriod],
  ['member-search', 'input', renderMembers],
  ['member-segment-filter', 'input', renderMembers],
  ['member-status-filter', 'input', renderMembers],
  ['member-followup-filter', 'input', renderMembers],
  ['member-level-filter', 'input', renderMembers],
  ['fund-search', 'input', renderFundTable],
  ['fund-risk-filter', 'input', renderFundTable],
  ['fund-observation-filter', 'input', renderFundTable],
  ['action-search', 'input', renderActions],
  ['action-priority-filter', 'input', renderActions],
  ['action-source-filter', 'input', renderActions],
  ['risk-status-filter', 'input', chooseRiskStatus],
  ['activity-filter', 'change', chooseActivityFilter],
];

/**
 * Keys are attributes found on elements inside the content area, and the attribute's value becomes
 * the handler's first argument. Several attributes may lead to the same handler, as the two for
 * openMember do.
 */
const VIEW_CLICKS: ClickActions = {
  'data-go': leaveForView,
  'data-zoom': zoomTree,
  'data-member-id': openMember,
  'data-people-member-id': openMember,
  'data-fund-member-id': openFund,
  'data-metric': choosePerformanceMetric,
  'data-operating-metric': openOperatingMetric,
  'data-metric-route': switchView,
  'data-payout-rule': openPayoutRule,
  'data-dividend-member-id': openDividendMember,
  'data-diagnostic-scope': drillDown,
  'data-action-task-id': openAction,
  'data-goal-id': openGoal,
  'data-announcement-no': openAnnouncement,
  'data-risk-filter': chooseRiskSeverity,
  'data-alert-id': openRisk,
};

/** A transition button's marker holds the target status; a second attribute names the record. */
function moving(recordAttribute: string, move: (recordId: string, status: string, form: Element) => unknown) {
  return (status: string, button: HTMLElement) =>
    move(button.getAttribute(recordAttribute) ?? '', status, button.closest('.record-update, section') ?? button);
}

/**
 * Applies to the drawer's body only, so these attributes do nothing in the content area unless
 * VIEW_CLICKS lists them too.
 */
const DRAWER_CLICKS: ClickActions = {
  'data-action-status': moving('data-action-id', updateActionStatus),
  'data-followup-status': moving('data-followup-no', updateMemberFollowup),
  'data-alert-status': moving('data-alert-no', updateRiskStatus),
  'data-open-action': openAction,
  'data-announcement-read': acknowledgeAnnouncement,
  'data-fund-observation-status': moving('data-fund-observation-no', updateFundObservation),
  'data-open-risk': openRisk,
  'data-payout-preset': applyPayoutPreset,
};

/**
 * Meant to run once: a second call would add another keydown listener, as each call creates a new
 * function.
 */
export function bindEvents(): void {
  bindLogin();
  for (const [id, action] of Object.entries(BUTTONS)) onClick(id, action);
  // The value is read when the event fires, not when the listener is added.
  for (const [id, event, action] of FIELDS) on(id, event, () => action(controlValue(id)));
  onSubmit('dividend-calculator-form', simulateDifferentialTransaction);
  delegateClicks('navigation', { 'data-view': leaveForView });
  delegateClicks('content', VIEW_CLICKS);
  delegateClicks('drawer-body', DRAWER_CLICKS);
  // Listens on the whole document, so Escape works wherever the focus is. closeDrawer is also
  // called when no drawer is open.
  document.addEventListener('keydown', (event) => event.key === 'Escape' && closeDrawer());
}
