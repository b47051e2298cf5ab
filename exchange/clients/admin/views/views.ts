import type { AdminView } from '../frame/context.ts';
import { accountsView } from './accounts/accounts.ts';
import { fundFlowsView } from './accounts/fund-flows.ts';
import { fundTransfersView } from './accounts/fund-transfers.ts';
import { activitiesView } from './activities/activities.ts';
import { eligibilityView } from './activities/eligibility.ts';
import { reservationsView } from './activities/reservations.ts';
import { approvalsView } from './approvals/approval-queue.ts';
import { auditView } from './audit/audit.ts';
import { addressesView } from './customers/addresses.ts';
import { customersView } from './customers/customers.ts';
import { dashboardView } from './dashboard/dashboard.ts';
import { workbenchView } from './dashboard/workbench.ts';
import { handoversView } from './duty/handovers.ts';
import { schedulesView } from './duty/schedules.ts';
import { entrustsView } from './entrusts/entrusts.ts';
import { instrumentsView } from './instruments/instruments.ts';
import { marketView } from './market/market.ts';
import { messagesView } from './messages/messages.ts';
import { pickupsView } from './pickups/pickups.ts';
import { shipmentsView } from './pickups/shipments.ts';
import { positionsView } from './positions/positions.ts';
import { reportsView } from './reports/reports.ts';
import { returnsView } from './returns/returns.ts';
import { riskView } from './risk/risk.ts';
import { closingView } from './settlement/closing.ts';
import { settlementView } from './settlement/settlement.ts';
import { systemView } from './system/system.ts';
import { tasksView } from './tasks/tasks.ts';
import { teamView } from './team/team.ts';
import { tradesView } from './trades/trades.ts';
import { appointmentsView } from './venues/appointments.ts';
import { venuesView } from './venues/venues.ts';

/** In the order in which a full load renders them. */
export const VIEWS: readonly AdminView[] = [
  dashboardView,
  workbenchView,
  tasksView,
  schedulesView,
  handoversView,
  riskView,
  approvalsView,
  marketView,
  activitiesView,
  eligibilityView,
  reservationsView,
  venuesView,
  appointmentsView,
  instrumentsView,
  entrustsView,
  tradesView,
  returnsView,
  accountsView,
  fundTransfersView,
  fundFlowsView,
  customersView,
  addressesView,
  messagesView,
  positionsView,
  pickupsView,
  shipmentsView,
  teamView,
  settlementView,
  reportsView,
  systemView,
  auditView,
  closingView,
];
