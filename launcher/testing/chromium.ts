import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { onTestFinished, test } from 'vitest';

const PROGRAM_NAMES = ['chromium', 'chromium-browser', 'google-chrome'];
const MISSING = 'Chromium was not found: install it (apt-get install chromium) or name its program in IXU_CHROMIUM.';
/** Starting an app beside the whole suite can take longer than the browser driver's own half minute. */
const STEP_TIMEOUT_MS = 90_000;
const TEST_TIMEOUT_MS = 240_000;

function findChromium(): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const onPath = PROGRAM_NAMES.flatMap((name) => folders.map((folder) => join(folder, name)));
  return process.env.IXU_CHROMIUM || onPath.find((path) => existsSync(path));
}

/** A page in a browser that is closed when the running test ends. */
export async function openBrowserPage(viewport = { width: 1000, height: 800 }): Promise<Page> {
  const executablePath = findChromium();
  if (!executablePath) throw new Error(MISSING);
  const browser = await chromium.launch({ executablePath, args: ['--disable-gpu', '--disable-quic'] });
  onTestFinished(() => browser.close());
  const page = await browser.newPage({ viewport });
  page.setDefaultTimeout(STEP_TIMEOUT_MS);
  return page;
}

/** A test that needs Chromium. Without one it is skipped, except in CI, where it fails. */
export function browserTest(name: string, run: (page: Page) => Promise<void>): void {
  test(name, { timeout: TEST_TIMEOUT_MS }, async ({ skip }) => {
    if (!findChromium() && process.env.CI !== 'true') {
      console.warn(`Skipped "${name}". ${MISSING}`);
      skip(MISSING);
    }
    await run(await openBrowserPage());
  });
}
