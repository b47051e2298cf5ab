import type { ViewKey } from '#exchange/clients/leader/labels.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch, testKeys } from '#launcher/testing/launch.ts';

export async function signIn(app: AppDriver, key = testKeys().IXU_TEAM_LEADER_KEY): Promise<void> {
  await app.fill('#access-key', key);
  await app.click('进入团队经营中心');
}

export const openView = (app: AppDriver, view: ViewKey) => app.click(`[data-view="${view}"]`);

/** The console of the whole network's leader, signed in. */
export async function launchLeader(view?: ViewKey): Promise<AppDriver> {
  const app = await launch('leader');
  await signIn(app);
  if (view) await openView(app, view);
  return app;
}

export const drawerText = (app: AppDriver) => app.text('#drawer-body');

/** The team requests that the backend has answered, as in "GET bootstrap 200". */
export function teamRequests(app: AppDriver): string[] {
  return app.host
    .sent('route')
    .filter(({ path }) => path.startsWith('/api/team/'))
    .map(({ method, path, status }) => `${method} ${path.slice('/api/team/'.length)} ${status}`);
}
