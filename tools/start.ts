/*
 * Builds the launcher into dist and then serves it as a preview. The access keys must be on disk
 * before the environment is read, the settings are drawn from that environment, and the build must
 * finish before the server starts. A platform is created in this process only when the origin is
 * the default one.
 */
import { existsSync, writeFileSync } from 'node:fs';
import { createPlatform } from '#launcher/platform/platform.ts';
import { startPreview } from '#launcher/preview/server.ts';
import { DEFAULT_PLATFORM_ORIGIN } from '#runtime/settings.ts';
import { buildAll } from './build/build.ts';
import { fromRoot } from './build/paths.ts';
import { ENV_FILE, randomKeys, readEnvironment, settingsOrExit } from './build/settings.ts';

const DEFAULT_PORT = 4173;

if (!existsSync(ENV_FILE)) {
  // Runs only when the file does not exist, so the keys stay the same from one start to the next.
  const lines = Object.entries(randomKeys()).map(([name, key]) => `${name}=${key}\n`);
  writeFileSync(ENV_FILE, lines.join(''), { mode: 0o600 });
  console.log('Wrote random access keys to .env.');
}

const environment = readEnvironment();
const settings = settingsOrExit(environment);
const { platformOrigin } = settings;
const buildFolder = fromRoot('dist');
await buildAll(buildFolder, settings);

const standsIn = platformOrigin === DEFAULT_PLATFORM_ORIGIN;
const preview = await startPreview({
  port: Number(environment.IXU_PORT || DEFAULT_PORT),
  buildFolder,
  storeFolder: fromRoot('.store'),
  platformOrigin,
  platform: standsIn ? createPlatform({ origin: platformOrigin, now: Date.now, settings: environment }) : undefined,
}).catch((error: NodeJS.ErrnoException) => {
  // Only a taken port gets a short message; other errors go on with their stack.
  if (error.code !== 'EADDRINUSE') throw error;
  console.error('The port is in use. Choose another with IXU_PORT.');
  process.exit(1);
});
console.log(`The launcher is at ${preview.address}/ (${standsIn ? 'stand-in platform' : platformOrigin}).`);
