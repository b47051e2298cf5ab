import type { TestProject } from 'vitest/node';
import { buildAll } from '#tools/build/build.ts';
import { fromRoot } from '#tools/build/paths.ts';
import { type BuildSettings, randomKeys, readBuildSettings } from '#tools/build/settings.ts';

interface TestBuild extends BuildSettings {
  folder: string;
}

declare module 'vitest' {
  interface ProvidedContext {
    build: TestBuild;
  }
}

/** Builds everything with keys made for the occasion, into a folder that is not `dist/`. */
export async function buildWithRandomKeys(folder: string): Promise<TestBuild> {
  const settings = readBuildSettings(randomKeys());
  await buildAll(folder, settings);
  return { ...settings, folder };
}

/** The test runner's global set-up. */
export async function setup(project: TestProject): Promise<void> {
  project.provide('build', await buildWithRandomKeys(fromRoot('.cache/test-build')));
}
