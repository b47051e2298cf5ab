import type { Page } from 'playwright-core';
import type { AppName } from '../apps.ts';
import { frameDocument, pageScript } from '../preview/documents.ts';
import { openBrowserPage } from './chromium.ts';
import type { AppDriver } from './driver.ts';

const pages = new WeakMap<AppDriver, Page>();

async function openStill(app: AppDriver): Promise<Page> {
  const { kind, role = 'trade' } = app.options.app;
  const name: AppName = kind === 'exchange' ? role : kind;
  const page = await openBrowserPage();
  await page.route('**/*', async (route) => {
    const address = new URL(route.request().url()).searchParams.get('address');
    if (address === null) return route.fulfill({ contentType: 'text/html', body: String(await frameDocument(name)) });
    const medium = await app.session.readResource(address);
    return medium ? route.fulfill({ contentType: medium.mime, body: Buffer.from(medium.bytes) }) : route.abort();
  });
  await page.goto('http://localhost/');
  await page.addScriptTag({ content: await pageScript('still') });
  pages.set(app, page);
  return page;
}

interface StillOptions {
  /** A greater height than the phone's shows more of a long page. */
  height?: number;
}

/** A browser page that shows the app's present screen as the preview draws it. It passes no input to the app. */
export async function stillPage(app: AppDriver, { height }: StillOptions = {}): Promise<Page> {
  const page = pages.get(app) ?? (await openStill(app));
  const { config } = app.session;
  await page.setViewportSize({ width: config.width ?? 360, height: height ?? config.height ?? 720 });
  await page.evaluate((view) => Reflect.get(globalThis, 'paintStill')(view), app.screen.view);
  await page.evaluate(() => Promise.allSettled([...document.images].map((image) => image.decode())));
  return page;
}

/** For looking at a journey while writing it. */
export async function screenshot(app: AppDriver, path: string, options?: StillOptions): Promise<void> {
  const page = await stillPage(app, options);
  await page.screenshot({ path, animations: 'disabled' });
}
