import { join } from 'node:path';
import Database from 'better-sqlite3';
import { inject, onTestFinished } from 'vitest';
import type { LaunchConfig } from '#runtime/protocol.ts';
import { bundleScript, type ScriptSource } from '#tools/build/scripts.ts';
import { APPS, type AppKind, type AppName, type AppPackage, readPackage } from '../apps.ts';
import { filesFolderOf } from '../operations/store.ts';
import { createPlatform } from '../platform/platform.ts';
import { AppDriver } from './driver.ts';
import { temporaryFolder } from './temporary-folder.ts';
import { VirtualClock } from './virtual-clock.ts';

export interface LaunchOptions {
  config?: LaunchConfig;
  /** Where the virtual clock starts, as ISO text. */
  time?: string;
  /** The stand-in platform's settings. */
  settings?: Record<string, string>;
  /** Another app of the test, whose platform and clock this one shares: a second device. */
  beside?: AppDriver;
  /** Another app of the test, whose platform, clock and store this one shares. */
  sameDeviceAs?: AppDriver;
  /** Runs before the app starts: the place to sign in, cut the network or break an operation. */
  prepare?(app: AppDriver): void;
}

/** The access keys that the scripts under test were built with. */
export const testKeys = () => inject('build').keys;

/** Starts an app in the bare engine, for the length of the running test. */
export async function launchPackage(app: AppPackage, options: LaunchOptions = {}): Promise<AppDriver> {
  const { platformOrigin } = inject('build');
  const neighbour = options.sameDeviceAs ?? options.beside;
  const clock = neighbour?.clock ?? new VirtualClock(options.time);
  const driver = new AppDriver({
    app,
    config: { width: 360, height: 720, ...options.config },
    storeFolder: options.sameDeviceAs?.options.storeFolder ?? temporaryFolder(),
    platformOrigin,
    platform:
      neighbour?.platform ??
      createPlatform({ origin: platformOrigin, now: clock.now, settings: options.settings ?? {} }),
    clock,
  });
  onTestFinished(() => driver.session.stop());
  options.prepare?.(driver);
  await driver.restart();
  return driver;
}

export function launch(name: AppName, options?: LaunchOptions): Promise<AppDriver> {
  return launchPackage(readPackage(inject('build').folder, APPS[name]), options);
}

/** The exchange's backend without a front end; reach it with `request`. */
export function launchBackend(options?: LaunchOptions): Promise<AppDriver> {
  const backend = readPackage(inject('build').folder, { kind: 'exchange', scripts: ['exchange-backend.js'] });
  return launchPackage(backend, options);
}

interface Fixture extends Partial<Pick<AppPackage, 'role' | 'assetsFolder'>> {
  kind: AppKind;
  scripts: ScriptSource[];
}

/** Builds a small app of a test's own, the way the products are built. */
export async function buildFixture({ scripts, assetsFolder = '', ...app }: Fixture): Promise<AppPackage> {
  const built = scripts.map(async (script) => ({
    name: script.entry,
    source: await bundleScript(script, inject('build')),
  }));
  return { ...app, assetsFolder, scripts: await Promise.all(built) };
}

/** A connection of the test's own to the exchange's database, to inspect it or to tamper with it. */
export function openExchangeDatabase(app: AppDriver): Database.Database {
  const database = new Database(join(filesFolderOf(app.options.storeFolder), 'store/exchange.sqlite'));
  onTestFinished(() => void database.close());
  return database;
}
