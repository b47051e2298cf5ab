import { inject } from 'vitest';
import type { ViewKey } from '#exchange/clients/leader/labels.ts';
import { APPS, readPackage } from '#launcher/apps.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch, launchPackage, testKeys } from '#launcher/testing/launch.ts';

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

/**
 * The console, with a script before it that meddles with the requests to one path on their way to the backend.
 * `meddle` is the source of a function of `send` and the number of the request.
 */
export function launchMeddled(path: string, meddle: string): Promise<AppDriver> {
  const built = readPackage(inject('build').folder, APPS.leader);
  const source = `{
    const backend = fetch;
    let count = 0;
    globalThis.fetch = (url, options) => {
      const send = () => backend(url, options);
      return String(url).includes('${path}') ? (${meddle})(send, ++count) : send();
    };
  }`;
  const scripts = [...built.scripts.slice(0, -1), { name: 'meddler.js', source }, ...built.scripts.slice(-1)];
  return launchPackage({ ...built, scripts });
}

export const toastOf = (app: AppDriver) => app.text('#toast');

export const drawerText = (app: AppDriver) => app.text('#drawer-body');

/** The team requests that the backend has answered, as in "GET bootstrap 200". */
export function teamRequests(app: AppDriver): string[] {
  return app.host
    .sent('route')
    .filter(({ path }) => path.startsWith('/api/team/'))
    .map(({ method, path, status }) => `${method} ${path.slice('/api/team/'.length)} ${status}`);
}
