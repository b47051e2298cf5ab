/*
 * Builds every product into `dist`, once the settings have passed their checks.
 */
import { buildAll } from './build.ts';
import { fromRoot } from './paths.ts';
import { readEnvironment, settingsOrExit } from './settings.ts';

await buildAll(fromRoot('dist'), settingsOrExit(readEnvironment()));
console.log('Built dist/.');
