import type { AdminRole } from '#exchange/backend/db/schema/control.ts';
import type { ViewId } from '#exchange/clients/admin/frame/roles.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { type LaunchOptions, launch } from '#launcher/testing/launch.ts';
import { toastOf } from '../journeys.ts';

export const openView = (app: AppDriver, view: ViewId) => app.click(`.nav-item[data-view="${view}"]`);

/** Signs out first if somebody is signed in. */
export async function signIn(app: AppDriver, role: AdminRole, view?: ViewId): Promise<void> {
  if (app.has('#logout-button')) await app.click('#logout-button');
  await app.click(`[data-demo-key="${role}"]`);
  if (view) await openView(app, view);
}

export async function launchAs(role: AdminRole, view?: ViewId, options?: LaunchOptions): Promise<AppDriver> {
  const app = await launch('admin', options);
  await signIn(app, role, view);
  return app;
}

/** The texts of a table's rows, by the id of its body. */
export const rowsOf = (app: AppDriver, table: string): string[] => app.texts(`#${table} > tr`);

/** Fills the open form's fields by their names, and submits it. Answers the status line. */
export async function submitForm(app: AppDriver, values: Record<string, string> = {}): Promise<string> {
  for (const [name, value] of Object.entries(values)) await app.fill(`#dialog-body [name="${name}"]`, value);
  await app.click('#dialog-submit');
  return toastOf(app);
}

/** Confirms the waiting operation, with a note if one is given. Answers the status line. */
export async function confirm(app: AppDriver, note?: string): Promise<string> {
  if (note !== undefined) await app.fill('#operation-confirmation-note', note);
  await app.click('#operation-confirmation-submit');
  return toastOf(app);
}

/** Loses a read's answer during one step, so that its second attempt is answered during the next. */
export async function answerLate(app: AppDriver, path: string, step: () => Promise<void>): Promise<void> {
  const restore = app.host.fail('route', (route) => route.path === path);
  await step();
  restore();
}

/** A field of the open form, by its name. */
export const formField = (app: AppDriver, name: string) => app.field(`#dialog-body [name="${name}"]`);

export const isDisabled = (app: AppDriver, target: string): boolean => 'disabled' in app.node(target).attrs;

/** Saves the open work item with a status and a resolution. Answers the status line. */
export async function saveTaskStatus(app: AppDriver, status: string, resolution: string): Promise<string> {
  await app.fill('#work-item-status', status);
  await app.fill('#work-item-resolution', resolution);
  await app.click('#work-item-save-button');
  return toastOf(app);
}
