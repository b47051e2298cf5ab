/*
 * Puts data from the admin console into files that the browser saves, by one of two paths.
 * `downloadFile` asks a backend route for a finished file, while `exportCurrentData` builds JSON
 * in the browser from what the store already holds, choosing the part by `store.view`. Both do
 * their work inside `attempt` and pass on its boolean, so a caller learns the outcome from the
 * answer.
 */
import { fileDate, saveFile } from '../../shared/download.ts';
import { type Place, whileBusy } from '../../shared/elements.ts';
import type { RouteArguments } from '../../shared/requests.ts';
import { fetchFile, type Route } from './api.ts';
import type { AdminContext } from './context.ts';
import type { ViewId } from './roles.ts';
import type { Store } from './store.ts';
import { attempt, toast } from './toast.ts';

/**
 * One object serves two purposes: `downloadFile` reads the name, button and message from it, and
 * hands the same object to `fetchFile` as the arguments of the route.
 */
interface ServerFile extends RouteArguments {
  /** Shows that the export is running. */
  button?: Place;
  route: Route;
  fileName: string;
  success: string;
}

export const datedCsvName = (title: string): string => `${title}-${fileDate()}.csv`;

/** Saves a file that the backend writes. Answers whether it was saved. */
export function downloadFile(admin: AdminContext, file: ServerFile): Promise<boolean> {
  const save = () =>
    attempt(async () => {
      // The fetch is awaited before `saveFile` is called, so a failed fetch saves nothing and
      // skips the success message below.
      saveFile(file.fileName, await fetchFile(admin, file.route, file));
      toast(file.success);
    });
  // `save` is passed uncalled, so that the fetch starts under the control of `whileBusy`. Without
  // a button it starts at once.
  return file.button ? whileBusy(file.button, '导出中…', save) : save();
}

/**
 * The `Record` over `ViewId` makes a view without an entry a type error. Each entry takes the
 * store as an argument, so it picks from what is loaded at the moment of the export.
 */
const VIEW_DATA: Record<ViewId, (store: Store) => object | undefined> = {
  dashboard: ({ state }) => state,
  tasks: ({ workItems }) => workItems,
  handovers: (store) => ({ schedules: store.shiftSchedules, handovers: store.shiftHandovers }),
  market: ({ market }) => market,
  activities: ({ state }) => ({
    activities: state.auctionActivities,
    eligibility: state.auctionEligibility,
    preAuctionOrders: state.preAuctionOrders,
  }),
  venues: ({ venueCenter }) => venueCenter,
  instruments: ({ state }) => state.instruments,
  entrusts: ({ state }) => state.entrusts,
  trades: ({ state }) => state.trades,
  returns: ({ state, returnAudit }) => ({
    eligibility: state.returnEligibility,
    history: state.tradeReturns,
    audit: returnAudit,
  }),
  accounts: ({ state }) => state.accounts,
  customers: ({ state }) => ({ profiles: state.customerProfiles, addresses: state.customerAddresses }),
  positions: ({ state }) => state.positions,
  pickups: ({ state, logisticsAudit }) => ({
    applications: state.pickupApplications,
    shipments: state.logisticsShipments,
    logisticsAudit,
  }),
  messages: ({ adminMessages }) => adminMessages,
  team: ({ teamCenter }) => teamCenter,
  risk: ({ riskDashboard }) => riskDashboard,
  settlement: ({ settlementCenter }) => settlementCenter,
  reports: ({ operatingReport }) => operatingReport,
  // JSON drops properties that are undefined. The `null` keeps `health` in the file even after a
  // failed load has cleared it, whereas an absent report or audit centre simply leaves out its
  // key.
  system: (store) => ({
    health: store.health ?? null,
    audit: store.audit,
    logisticsAudit: store.logisticsAudit,
    returnAudit: store.returnAudit,
    operatingReportAudit: store.operatingReport?.audit,
    events: store.auditCenter?.events,
    riskEvents: store.riskEvents,
    ledgerAudit: store.ledgerAudit,
    ledgerEntries: store.ledgerEntries,
    reconciliations: store.reconciliations,
    approvals: store.approvals,
    tradingCalendar: store.tradingCalendar,
    backups: store.backups,
    me: store.me,
    adminUsers: store.adminUsers,
    operationalAlerts: store.operationalAlerts,
    requestMetrics: store.requestMetrics,
    outboxEvents: store.outboxEvents,
  }),
};

/** Saves what is loaded for the shown view, whatever its filters say. */
export function exportCurrentData({ store }: AdminContext): Promise<boolean> {
  return attempt(async () => {
    // A record that is not loaded yet becomes `{}`. Without that, `JSON.stringify` would return
    // undefined and the Blob would hold the word "undefined".
    const json = JSON.stringify(VIEW_DATA[store.view](store) ?? {}, null, 2);
    saveFile(`kvt-${store.view}-${fileDate()}.json`, new Blob([json], { type: 'application/json;charset=utf-8' }));
    toast('当前模块数据已导出');
  });
}
