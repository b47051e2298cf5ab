import { buildAll } from './build.ts';
import { fromRoot } from './paths.ts';
import { readBuildSettings, readEnvironment, SettingError } from './settings.ts';

try {
  await buildAll(fromRoot('dist'), readBuildSettings(readEnvironment()));
  console.log('Built dist/.');
} catch (error) {
  if (!(error instanceof SettingError)) throw error;
  console.error(error.message);
  process.exitCode = 1;
}
