import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type AppPackage, readPackage } from '#launcher/apps.ts';
import { createPlatform } from '#launcher/platform/platform.ts';
import { AppDriver } from '#launcher/testing/driver.ts';
import { buildWithRandomKeys } from '#launcher/testing/test-build.ts';
import { VirtualClock } from '#launcher/testing/virtual-clock.ts';

const folder = mkdtempSync(join(tmpdir(), 'ixu-bench-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));

export const build = await buildWithRandomKeys(join(folder, 'build'));

export const packageOf = (app: Parameters<typeof readPackage>[1]) => readPackage(build.folder, app);

export const scratchFolder = () => mkdtempSync(join(folder, 'store-'));

/** An app on a fresh store, not yet started. */
export function driverOf(app: AppPackage): AppDriver {
  const { platformOrigin } = build;
  const clock = new VirtualClock();
  const platform = createPlatform({ origin: platformOrigin, now: clock.now, settings: {} });
  const config = { width: 360, height: 720 };
  return new AppDriver({ app, config, storeFolder: scratchFolder(), platformOrigin, platform, clock });
}
