import type { Query } from '../../shared/requests.ts';
import type { ViewId } from './roles.ts';
import type { Loaded, Store } from './store.ts';

/** What every function of the console works on. */
export interface AdminContext {
  /** Each sign-in starts a new one. */
  store: Store;
  readonly views: readonly AdminView[];
  /** The administrator's key; empty while nobody is signed in. It is kept out of the store, which can be exported. */
  key: string;
  /** The full loads under way, oldest first, each as the records that it leaves alone. */
  readonly loads: Set<Set<keyof Loaded>>;
  /** Answers the confirmation that is waiting for the administrator. */
  pendingConfirmation?: (result: { note: string } | undefined) => void;
}

/** The dialogs that one view opens in another. Each takes its record's number. */
export type OpenerName = 'workItem' | 'shiftSchedule' | 'approvalReview' | 'executionBatch';

/** The reads of the full load that follow a view's controls. */
export type QueriedRead = 'executionBatchAudit' | 'operatingReport' | 'riskDashboard' | 'teamCenter' | 'auditCenter';

/** How a view plugs into the frame. Several may share one panel. */
export interface AdminView {
  id: ViewId;
  /** Draws from the store and the view's filter controls. */
  render(admin: AdminContext): void;
  /** Adds the listeners, once, at start-up. */
  bind?(admin: AdminContext): void;
  loadQueries?: Partial<Record<QueriedRead, (admin: AdminContext) => Query>>;
  /** Tells, beside the view's controls, why a full load was refused their query; an empty text takes that back. */
  onQueryRead?(refusal: string): void;
  openers?: Partial<Record<OpenerName, (admin: AdminContext, key: string) => unknown>>;
  /**
   * Reads what only this view needs: when it is opened, and after each full load while it is shown. It shows its own
   * failure, behind what a command has `done` before the load.
   */
  refresh?(admin: AdminContext, done?: string): Promise<void>;
  onLoadFailure?(admin: AdminContext): void;
}
