import type { FrameLocator, Page } from 'playwright-core';
import { inject, onTestFinished } from 'vitest';
import type { AppName } from '../apps.ts';
import { createPlatform } from '../platform/platform.ts';
import { startPreview } from '../preview/server.ts';
import { temporaryFolder } from './temporary-folder.ts';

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

/** Opens an app from the launcher's page, and answers the phone's screen. */
export async function openInPreview(page: Page, name: AppName, buildFolder?: string): Promise<FrameLocator> {
  await page.goto(await servePreview(buildFolder));
  await page.click(`a[href="/phone/${name}"]`);
  return page.frameLocator('iframe');
}
