/*
 * Runs a function from a test inside the engine and brings its result back out. The function is
 * turned into source text and added as the last script of a small fixture package, whose modules
 * it receives. Its result, or the error it threw, leaves as JSON in a clipboard message to the
 * host, which the test then reads.
 */
import type { AppDriver } from '#launcher/testing/driver.ts';
import { buildFixture, type LaunchOptions, launchPackage } from '#launcher/testing/launch.ts';
import type { modules } from './fixtures/probe.ts';

type Modules = typeof modules;

/** Runs `steps` inside the engine, on one runtime variant. It sees nothing of the test but its own text. */
export async function probe(
  kind: 'video' | 'workbench',
  steps: (modules: Modules) => unknown,
  options?: LaunchOptions,
): Promise<{ app: AppDriver; result: () => unknown }> {
  const fixture = await buildFixture({ kind, scripts: [{ entry: `tests/runtime/fixtures/${kind}-probe.ts` }] });
  // A result of undefined is sent as null, because it has no JSON form. An error becomes an object
  // with its message and code, so it shows in the comparison.
  const source = `(async () => (${steps})(modules))()
    .catch((error) => ({ failed: error.message, code: error.code }))
    .then((value) => modules.host('clipboard', { text: JSON.stringify(value ?? null) }));`;
  const app = await launchPackage({ ...fixture, scripts: [...fixture.scripts, { name: 'steps.js', source }] }, options);
  // Parsed at each call, so a test can act on the app first. Until the steps have finished, it
  // reads "pending".
  return { app, result: () => JSON.parse(app.host.sent('clipboard').at(-1)?.text ?? '"pending"') };
}

/**
 * Reads the result right after the launch, so steps that wait for a later action of the test need
 * the probe itself.
 */
export async function resultOf(...args: Parameters<typeof probe>): Promise<unknown> {
  return (await probe(...args)).result();
}
