/** What the journeys of all three front ends do alike. */
import { inject } from 'vitest';
import { APPS, readPackage } from '#launcher/apps.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { type LaunchOptions, launchPackage } from '#launcher/testing/launch.ts';

export const toastOf = (app: AppDriver): string => app.text('#toast');

/** The ids of the shown view's tables and lists that hold nothing at all. One without records should say so. */
export const blankAreas = (app: AppDriver): string[] =>
  app.all('main :is(article, div, tbody)[id]:empty').map(({ id }) => id);

/** The last file that was handed to the host. */
export function lastDownload(app: AppDriver): { name: string; text: string } {
  const download = app.host.sent('download').at(-1);
  if (!download) throw new Error('Nothing was downloaded');
  return { name: download.name, text: Buffer.from(download.data, 'base64').toString() };
}

/**
 * Starts a front end with a script between the backend's and its own, which meddles with the requests whose address
 * holds `path`. `meddle` is the source of a function of `send`, the number of the request and its address.
 */
export function launchMeddled(
  name: 'trade' | 'admin' | 'leader',
  path: string,
  meddle: string,
  options?: LaunchOptions,
): Promise<AppDriver> {
  const built = readPackage(inject('build').folder, APPS[name]);
  const source = `{
    const backend = fetch;
    let count = 0;
    globalThis.fetch = (url, options) => {
      const send = () => backend(url, options);
      return String(url).includes('${path}') ? (${meddle})(send, ++count, String(url)) : send();
    };
  }`;
  const scripts = [...built.scripts.slice(0, -1), { name: 'meddler.js', source }, ...built.scripts.slice(-1)];
  return launchPackage({ ...built, scripts }, options);
}
