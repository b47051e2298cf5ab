/*
 * Fills the store with everything the console shows, then draws it. `loadData` starts all reads
 * together through `startReads`, waits for them in `answersOf`, writes them with `storeAnswers`,
 * renders every view and lets the shown one refresh itself. Loads may overlap, so each registers
 * in `admin.loads` a set of the fields it must not write; views and later loads add to that set
 * while it runs. A failed read normally fails the whole load, except for a refused view query and
 * the list of administrators.
 */
import { appFetch } from '../../shared/account.ts';
import { setDisabled, setText } from '../../shared/elements.ts';
import type { Query } from '../../shared/requests.ts';
import { api, codeOf, isRefusedQuery, type Route } from './api.ts';
import type { AdminContext, QueriedRead } from './context.ts';
import { can } from './gating.ts';
import { showLogin } from './login-screen.ts';
import { refreshShownView } from './navigation.ts';
import { renderAll } from './render.ts';
import { type Loaded, SETTLEMENT_PREVIEW } from './store.ts';
import { toast, toastFailure } from './toast.ts';

/**
 * `Required` makes every field of `Loaded` compulsory here, so a new field without a read is a
 * type error. A plain value is allowed beside a promise because some readers hand back what the
 * store already has.
 */
type Reads = { [Field in keyof Required<Loaded>]: Loaded[Field] | Promise<Loaded[Field]> };

/**
 * The first view that declares a query for the read owns it: its filters shape the request, and it
 * is told of a refusal.
 */
const viewAsking = (admin: AdminContext, read: QueriedRead) => admin.views.find((view) => view.loadQueries?.[read]);

const queryOf = (admin: AdminContext, read: QueriedRead): Query | undefined =>
  viewAsking(admin, read)?.loadQueries?.[read]?.(admin);

/** A refused query concerns its own view, which keeps what it shows and tells why. */
async function unlessRefused<Answer>(
  admin: AdminContext,
  name: QueriedRead,
  leftAlone: Set<string>,
  read: Promise<Answer>,
) {
  const view = viewAsking(admin, name);
  try {
    const answer = await read;
    // The empty message tells the view that its query was accepted, so an earlier refusal need not
    // stay on show.
    view?.onQueryRead?.('');
    return answer;
  } catch (error) {
    if (!isRefusedQuery(error)) throw error;
    // Without this mark, `storeAnswers` would write the undefined returned below over the last
    // good answer.
    leftAlone.add(name);
    view?.onQueryRead?.(error.message);
    return undefined;
  }
}

function readExecutionBatches(admin: AdminContext) {
  // Goes by the `me` already in the store, not the one this same load is reading. Skipping the
  // request matters, because a `FORBIDDEN` answer would make `reportFailure` end the session.
  if (!can(admin, 'EXECUTION_AUDIT')) return admin.store.executionBatchAudit;
  // The limit comes after the spread, so it wins over one from the view. In `asked` the order is
  // reversed, and the view's query wins over the defaults.
  const query = { ...queryOf(admin, 'executionBatchAudit'), limit: 500 };
  return api(admin, 'GET /api/admin/execution-batches', { query });
}

/** The team document is large, so a quiet load reads it only while its view is shown. */
function readTeamCenter(admin: AdminContext, quiet: boolean) {
  const { teamCenter, view } = admin.store;
  if (quiet && view !== 'team' && teamCenter?.selected) return teamCenter;
  // With `||`, an empty scope also falls back to the scope selected in the last answer.
  const scope = queryOf(admin, 'teamCenter')?.scope || teamCenter?.selected_scope_id;
  return api(admin, 'GET /api/admin/team-center', { query: { scope } });
}

/** A demo reset removes the selected batch; that must not fail every load from then on. */
async function readSettlementCenter(admin: AdminContext) {
  // The number is looked up at each call, not when the function is made, so the second call sends
  // the preview value set in between.
  const read = () =>
    api(admin, 'GET /api/admin/settlement-center', { query: { settlementNo: admin.store.selectedSettlementNo } });
  try {
    return await read();
  } catch (error) {
    // Only a missing settlement is retried, and only once: a failure of the second read goes to
    // the caller.
    if (codeOf(error) !== 'SETTLEMENT_NOT_FOUND') throw error;
    admin.store.selectedSettlementNo = SETTLEMENT_PREVIEW;
    return read();
  }
}

/** The newest requests of any status, and behind them every older one that still waits for a decision or an execution. */
async function readApprovals(admin: AdminContext) {
  const read = (query: Query) => api(admin, 'GET /api/admin/approvals', { query });
  const lists = await Promise.all([
    read({ limit: 100 }),
    read({ status: 'PENDING', limit: 500 }),
    read({ status: 'APPROVED', limit: 500 }),
  ]);
  // A `Map` keeps the place of a key's first entry but the value of its last. A pending request
  // that is third among the newest 100 stays third, once, with the copy from the `PENDING` list.
  return [...new Map(lists.flat().map((request) => [request.request_no, request])).values()];
}

function startReads(admin: AdminContext, quiet: boolean, leftAlone: Set<keyof Loaded>): Reads {
  const get = <Name extends Route>(route: Name, query?: Query) => api(admin, route, { query });
  const asked = <Name extends Route>(name: QueriedRead, route: Name, defaults?: Query) =>
    unlessRefused(admin, name, leftAlone, get(route, { ...defaults, ...queryOf(admin, name) }));
  return {
    state: get('GET /api/admin/state'),
    executionBatchAudit: readExecutionBatches(admin),
    venueCenter: get('GET /api/admin/venue-center'),
    audit: get('GET /api/admin/audit'),
    auctionAudit: get('GET /api/admin/auction-audit'),
    logisticsAudit: get('GET /api/admin/logistics-audit'),
    returnAudit: get('GET /api/admin/return-audit'),
    operatingReport: asked('operatingReport', 'GET /api/admin/operating-report'),
    riskDashboard: asked('riskDashboard', 'GET /api/admin/risk-dashboard'),
    teamCenter: readTeamCenter(admin, quiet),
    settlementCenter: readSettlementCenter(admin),
    health: appFetch('/health').then((response) => response.json()),
    auditCenter: asked('auditCenter', 'GET /api/admin/audit-center', { limit: 200 }),
    riskEvents: get('GET /api/admin/risk-events', { limit: 100 }),
    ledgerAudit: get('GET /api/admin/ledger-audit'),
    ledgerEntries: get('GET /api/admin/ledger', { limit: 100 }),
    fundFlows: get('GET /api/admin/fund-flows', { limit: 1000 }),
    fundTransfers: get('GET /api/admin/fund-transfers', { limit: 1000 }),
    adminMessages: get('GET /api/admin/messages', { limit: 2000 }),
    reconciliations: get('GET /api/admin/reconciliations', { limit: 30 }),
    settlements: get('GET /api/admin/settlements', { limit: 30 }),
    approvals: readApprovals(admin),
    tradingCalendar: get('GET /api/admin/trading-calendar', { limit: 120 }),
    backups: get('GET /api/admin/backups', { limit: 100 }),
    workItems: get('GET /api/admin/work-items', { limit: 200 }),
    shiftSchedules: get('GET /api/admin/shift-schedules', { limit: 300 }),
    shiftScheduleMembers: get('GET /api/admin/shift-schedules/members'),
    shiftHandovers: get('GET /api/admin/shift-handovers', { limit: 200 }),
    handoverReceivers: get('GET /api/admin/shift-handovers/receivers'),
    me: get('GET /api/admin/me'),
    // Only the super administrator may list the others.
    adminUsers: get('GET /api/admin/users').catch(() => []),
    operationalAlerts: get('GET /api/admin/alerts', { status: 'OPEN', limit: 100 }),
    requestMetrics: get('GET /api/admin/metrics'),
    outboxEvents: get('GET /api/admin/outbox', { limit: 100 }),
  };
}

/**
 * `await` accepts plain values as well as promises, so kept records pass straight through. The
 * first rejection rejects the whole.
 */
async function answersOf(reads: Reads): Promise<Loaded> {
  const answers = Object.entries(reads).map(async ([field, read]) => [field, await read]);
  return Object.fromEntries(await Promise.all(answers));
}

function setRefreshState(busy: boolean): void {
  setDisabled('refresh-button', busy);
  setText('refresh-button', busy ? '刷新中…' : '刷新数据');
}

/** What a view, or a load that started later, has read meanwhile is newer than these answers, and stays. */
function storeAnswers({ store, loads }: AdminContext, loaded: Loaded, leftAlone: Set<keyof Loaded>): void {
  // `loads` runs in order of starting, so the loop marks the older loads and stops at this one. If
  // A starts before B and B finishes first, A later stores none of these fields; if A finishes
  // first, B is unmarked and overwrites it.
  const fields = Object.keys(loaded) as (keyof Loaded)[];
  for (const load of loads) {
    if (load === leftAlone) break;
    for (const field of fields) load.add(field);
  }
  const news = fields.filter((field) => !leftAlone.has(field)).map((field) => [field, loaded[field]]);
  Object.assign(store, Object.fromEntries(news));
}

function reportFailure(admin: AdminContext, error: unknown, done?: string): void {
  if (codeOf(error) === 'FORBIDDEN') {
    // Clearing the session empties `admin.key`, so other loads still under way see a changed key
    // and drop their answers and failures.
    showLogin(admin, { clearSession: true, message: '当前管理会话已失效，请重新验证。' });
    return;
  }
  toastFailure(error, done);
  // The other records stay as last loaded; health alone is cleared, as it can no longer be vouched
  // for.
  admin.store.health = undefined;
  for (const view of admin.views) view.onLoadFailure?.(admin);
}

interface LoadOptions {
  quiet?: boolean;
  /** What the command did that the load follows. */
  done?: string;
}

/**
 * Reads everything and renders every view. It stores nothing when a read fails, and leaves alone what has been read again
 * meanwhile. It reports its own failure.
 */
export async function loadData(admin: AdminContext, { quiet = false, done }: LoadOptions = {}): Promise<void> {
  const { store, key, loads } = admin;
  const leftAlone = new Set<keyof Loaded>();
  // Registered before any read starts, so that `keepFromLoads` can reach this load from its first
  // request on.
  loads.add(leftAlone);
  if (!quiet) setRefreshState(true);
  try {
    const loaded = await answersOf(startReads(admin, quiet, leftAlone));
    // A load that outlives its sign-in must not bring its administrator back.
    if (admin.key !== key) return;
    storeAnswers(admin, loaded, leftAlone);
    // Keeps an existing selection. With no instruments it stays undefined.
    store.selectedStock ??= store.state.instruments[0]?.stock_code;
    renderAll(admin);
    // Awaited inside the `try`, so a failing refresh is reported like a failed read and the
    // success message is not shown.
    await refreshShownView(admin, done);
    if (!quiet) toast('数据已刷新');
  } catch (error) {
    if (admin.key === key) reportFailure(admin, error, done);
  } finally {
    // Runs on the early return too. A set left behind would go on collecting fields for a load
    // that has ended.
    loads.delete(leftAlone);
    setRefreshState(false);
  }
}
