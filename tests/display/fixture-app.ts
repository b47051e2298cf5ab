import type { AppKind, AppPackage } from '#launcher/apps.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { buildFixture, type LaunchOptions, launchPackage } from '#launcher/testing/launch.ts';
import { fromRoot } from '#tools/build/paths.ts';

const ENTRIES = { workbench: 'workbench.tsx', exchange: 'exchange.ts', video: 'video.ts', card: 'card.tsx' };

/** What a test's own script is handed in the engine. */
export interface PageTools {
  /** Fills the page's empty container. */
  draw(markup: string): void;
  find<Found extends HTMLElement = HTMLInputElement>(selector: string): Found;
  /** Tells the test something; see `notes`. */
  note(value: unknown): void;
}

const PAGE_TOOLS = `{
  draw: (markup) => { document.querySelector('#page, #app').innerHTML = markup; },
  find: (selector) => document.querySelector(selector),
  note: (value) => NativeHost.call('clipboard', JSON.stringify({ text: JSON.stringify(value) })),
}`;

type PageScript = (tools: PageTools) => unknown;

/** A fixture app. `script` runs inside the engine after it, and sees nothing of the test but its own text. */
export async function fixtureApp(kind: AppKind, script?: PageScript): Promise<AppPackage> {
  const app = await buildFixture({
    kind,
    role: kind === 'exchange' ? 'admin' : undefined,
    assetsFolder: fromRoot('tests/display/fixtures'),
    scripts: [{ entry: `tests/display/fixtures/${ENTRIES[kind]}` }],
  });
  const added = script ? [{ name: 'test-script.js', source: `(${script})(${PAGE_TOOLS});` }] : [];
  return { ...app, scripts: [...app.scripts, ...added] };
}

export async function launchFixture(kind: AppKind, script?: PageScript, options?: LaunchOptions): Promise<AppDriver> {
  return launchPackage(await fixtureApp(kind, script), options);
}

export function notes(app: AppDriver): unknown[] {
  return app.host.sent('clipboard').map(({ text }) => JSON.parse(text));
}
