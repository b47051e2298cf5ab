import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { APPS, type AppName, type AppPackage, readPackage, type Script } from '#launcher/apps.ts';
import { createPlatform } from '#launcher/platform/platform.ts';
import { AppDriver } from '#launcher/testing/driver.ts';
import { buildWithRandomKeys } from '#launcher/testing/test-build.ts';
import { VirtualClock } from '#launcher/testing/virtual-clock.ts';

const folder = mkdtempSync(join(tmpdir(), 'ixu-bench-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));

export const build = await buildWithRandomKeys(join(folder, 'build'));

export const packageOf = (app: Parameters<typeof readPackage>[1]) => readPackage(build.folder, app);

export function frontEndOf(name: AppName, ...extraScripts: Script[]): AppPackage {
  const product = packageOf(APPS[name]);
  return { ...product, scripts: [...product.scripts, ...extraScripts] };
}

/** Gives two callbacks that the exchange does not use a job: noting the tree, and writing it as text. */
export const STRINGIFY: Script = {
  name: 'stringify.js',
  source: `{
    let tree;
    globalThis.__page = () => void (tree = __inspect().tree);
    globalThis.__start = () => void JSON.stringify(tree);
  }`,
};

export const scratchFolder = () => mkdtempSync(join(folder, 'store-'));

/** An app, not yet started: on a fresh store, or on a copy of the store of `earlier` and from its time on. */
export function driverOf(app: AppPackage, earlier?: AppDriver): AppDriver {
  const { platformOrigin } = build;
  const storeFolder = scratchFolder();
  if (earlier) cpSync(earlier.options.storeFolder, storeFolder, { recursive: true });
  const clock = new VirtualClock(earlier && new Date(earlier.clock.now()).toISOString());
  const platform = createPlatform({ origin: platformOrigin, now: clock.now, settings: {} });
  const config = { width: 360, height: 720 };
  return new AppDriver({ app, config, storeFolder, platformOrigin, platform, clock });
}
