/*
 * Builds the back office that tests run against: fixed administrators, a test exchange whose
 * database holds them, and a task queue over that database. createTestOffice comes first, and
 * watchOffice adds monitoring to its result. Both share one database, so a change made by SQL in a
 * test is seen by the queue and the monitor alike.
 */
import { MEMORY_DATABASE } from '../../db/open.ts';
import { insertRow } from '../../db/query.ts';
import type { AdminRole, AdminUserRow } from '../../db/schema/control.ts';
import { setClock } from '../../testing/clock.ts';
import { createTestExchange, refusalOf } from '../../testing/exchange-fixture.ts';
import { BackupManager } from '../backups/backup-manager.ts';
import type { AdminCaller } from '../caller.ts';
import { OperationsMonitor, type OperationsMonitorOptions } from '../monitor/operations-monitor.ts';
import { AdminWorkItems } from '../work-items/admin-work-items.ts';

export const START = '2026-03-02T02:00:00.000Z';

/**
 * Permissions are collected from the remaining arguments. They live in the caller object alone and
 * are not written to the database.
 */
const admin = (username: string, role: AdminRole, ...permissions: string[]): AdminCaller => ({
  username,
  role,
  permissions,
});

export const ROOT = admin('root', 'SUPER_ADMIN', '*');
export const OPERATOR = admin('olga', 'OPERATOR', 'TASK_CREATE', 'TASK_WORK');
export const REVIEWER = admin('rita', 'REVIEWER', 'TASK_WORK');
export const SECOND_REVIEWER = admin('remy', 'REVIEWER', 'TASK_WORK');
export const THIRD_REVIEWER = admin('ross', 'REVIEWER', 'TASK_WORK');
export const AUDITOR = admin('alan', 'AUDITOR', 'TASK_WORK');

export const codeOf = (action: () => unknown): string => refusalOf(action).code;

/** The test exchange with the administrators above and an empty queue, on a clock that stands at `START`. */
export function createTestOffice(path?: string) {
  // The clock is set before the exchange is built, so that what is stamped by it during the setup
  // already reads START.
  setClock(START);
  const fixture = createTestExchange(path);
  for (const { username, role } of [ROOT, OPERATOR, REVIEWER, SECOND_REVIEWER, THIRD_REVIEWER, AUDITOR]) {
    // The username also fills the display name and the key hash, which keeps the rows distinct.
    const user = { username, display_name: username, role, api_key_hash: username };
    insertRow<AdminUserRow>(fixture.db, 'admin_users', { ...user, created_at: START, updated_at: START });
  }
  return { ...fixture, workItems: new AdminWorkItems(fixture.db) };
}

type TestOffice = ReturnType<typeof createTestOffice>;

/** A monitor over the office, and the maintenance pass that turns its alerts into work items. */
export function watchOffice({ db, service, workItems }: TestOffice, options: Partial<OperationsMonitorOptions> = {}) {
  const { dbPath = MEMORY_DATABASE } = options;
  const backupManager = new BackupManager(db, dbPath);
  // The options are spread last and can replace any of the parts passed before them.
  const monitor = new OperationsMonitor({ db, service, dbPath, backupManager, adminWorkItems: workItems, ...options });
  const maintain = () => {
    // The monitor's own pass runs before the sync, which reads the monitor to decide which tasks
    // to open or close.
    monitor.maintenance();
    return workItems.syncFromSources({ service, monitor });
  };
  return { monitor, backupManager, maintain };
}

/** The one element of a list. */
export function only<Item>(items: readonly Item[]): Item {
  // A list whose single element is undefined is treated like an empty one and throws.
  const [item] = items;
  if (item === undefined || items.length > 1) throw new Error(`Expected one element, found ${items.length}`);
  return item;
}
