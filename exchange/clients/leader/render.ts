/*
 * Draws the loaded workspace in one synchronous pass: the identity first, then the views, and last
 * the switch to the view named in `state.view`. `loadData` calls it once it has stored the new
 * document and its scope, because the renderers take their data from the shared state and not from
 * arguments. An error thrown by any renderer lands in the catch of `loadData`, which drops the
 * session.
 */
import { renderIdentity } from './frame/identity.ts';
import { switchView } from './frame/navigation.ts';
import { state } from './state.ts';
import { renderActions } from './views/actions/actions.ts';
import { renderDiagnostics } from './views/diagnostics/diagnostics.ts';
import { renderDividends } from './views/dividends/dividends.ts';
import { renderFunds } from './views/funds/funds.ts';
import { renderInformation } from './views/information/information.ts';
import { renderMembers } from './views/members/members.ts';
import { renderOperatingMetrics } from './views/metrics/metrics.ts';
import { renderNetwork } from './views/network/network.ts';
import { renderOverview } from './views/overview/overview.ts';
import { renderPerformance } from './views/performance/performance.ts';
import { renderRisks } from './views/risks/risks.ts';
import { renderSecurity } from './views/security/security.ts';

/** Renders every view from the loaded document. Only the shown one is drawn now. */
export function renderAll(): void {
  renderIdentity();
  renderOverview();
  renderNetwork();
  renderMembers();
  renderFunds();
  renderPerformance();
  renderOperatingMetrics();
  renderDividends();
  renderDiagnostics();
  renderActions();
  renderInformation();
  renderRisks();
  renderSecurity();
  switchView(state.view);
}
