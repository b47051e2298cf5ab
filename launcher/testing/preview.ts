import { setTimeout } from 'node:timers/promises';
import type { FrameLocator, Page } from 'playwright-core';
import { inject, onTestFinished } from 'vitest';
import { readEnvironment } from '#tools/build/settings.ts';
import type { AppName } from '../apps.ts';
import { createPlatform } from '../platform/platform.ts';
import { startPreview } from '../preview/server.ts';
import { temporaryFolder } from './temporary-folder.ts';

/** Holds back every message from the page to the app, as a slow machine would. */
const MESSAGE_DELAY_MS = Number(readEnvironment().IXU_MESSAGE_DELAY_MS ?? 0);
/** A phone that waits for nothing, its question to the user, or the launcher's own page. */
const READY = '.phone[aria-busy="false"], #prompt:not([hidden]), .launcher';

/** The preview over the stand-in platform, for the length of the running test. Answers its address. */
export async function servePreview(buildFolder = inject('build').folder): Promise<string> {
  const { platformOrigin } = inject('build');
  const platform = createPlatform({ origin: platformOrigin, now: Date.now, settings: {} });
  const preview = await startPreview({
    port: 0,
    buildFolder,
    storeFolder: temporaryFolder(),
    platformOrigin,
    platform,
  });
  onTestFinished(preview.close);
  return preview.address;
}

/** An app in the live preview. */
export interface Phone {
  page: Page;
  screen: FrameLocator;
  /**
   * The one way to do something on the page: it returns once the app has answered, or has asked a question. A tap
   * made any sooner could name something on a screen that the app has already left.
   */
  act(deed: Promise<unknown>): Promise<void>;
}

/** Opens an app from the launcher's page, and waits until it has started. */
export async function openInPreview(page: Page, name: AppName, buildFolder?: string): Promise<Phone> {
  if (MESSAGE_DELAY_MS > 0) {
    await page.route('**/sessions/*', (route) => setTimeout(MESSAGE_DELAY_MS).then(() => route.continue()));
  }
  async function act(deed: Promise<unknown>): Promise<void> {
    await deed;
    await page.locator(READY).first().waitFor();
  }

  await page.goto(await servePreview(buildFolder));
  await act(page.click(`a[href="/phone/${name}"]`).then(() => page.waitForURL(`**/phone/${name}`)));
  return { page, screen: page.frameLocator('iframe'), act };
}
