/*
 * Loads the built website page into a browser and uses it as a visitor would: searching, stepping
 * through a gallery, playing a video and scrolling. `open` can change the page's source first,
 * which is how the tests produce broken or translated variants. State that settles with a delay is
 * read through `eventually`, and what depends on it is read once afterwards.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, inject } from 'vitest';
import { browserTest } from '#launcher/testing/chromium.ts';

/**
 * Repeats the read until the matcher passes, and fails after 20 seconds.
 */
const eventually = <Value>(read: () => Promise<Value>) => expect.poll(read, { timeout: 20_000 });

async function open(page: Page, edit = (source: string) => source): Promise<void> {
  // Going through a blank page drops the document of an earlier `open`, since some tests load
  // several variants in a row.
  await page.goto('about:blank');
  await page.setContent(edit(readFileSync(join(inject('build').folder, 'website/index.html'), 'utf8')));
}

const readyMark = (page: Page) => page.getAttribute('html', 'data-ixu-websites-builder-export-runtime');

/**
 * An element counts as in view once its bottom edge lies above the bottom of the window.
 */
const isInView = (page: Page, selector: string) =>
  page.locator(selector).evaluate((element) => element.getBoundingClientRect().bottom < window.innerHeight);

browserTest('assets are filled by own keys, and the page is marked ready', async (page) => {
  // Plain objects inherit `constructor`, so a lookup that did not insist on own keys would find a
  // function and write it into `src`.
  await open(page, (source) => source.replace('data-export-src="noon"', 'id="odd" data-export-src="constructor"'));
  expect(await readyMark(page)).toBe('ready');
  expect(await page.getAttribute('.vp1-hero img', 'src')).toMatch(/^data:image\/svg/);
  expect(await page.getAttribute('video', 'poster')).toMatch(/^data:image\/svg/);
  expect(await page.getAttribute('#odd', 'src')).toBeNull();
  // The marker attributes go even where no asset was found, as for `#odd`.
  expect(await page.locator('[data-export-src], [data-export-poster]').count()).toBe(0);
});

browserTest('a broken gallery is skipped; without a root or an asset map nothing starts', async (page) => {
  // Pattern, replacement and expected mark. The last case leaves valid JSON, but a list instead of
  // a map, and that stops the start just as a missing root does.
  const cases: [RegExp, string, string | null][] = [
    [/class="vp1-gallery-rail"/, '', 'ready'],
    [/class="vp1-page"/, '', null],
    [/application\/json">[^<]*/, 'application/json">[]', null],
  ];
  for (const [part, replacement, mark] of cases) {
    await open(page, (source) => source.replace(part, replacement));
    expect(await readyMark(page)).toBe(mark);
  }
});

for (const [lang, label, nothing] of [
  ['zh-CN', '搜索页面内容', '没有匹配内容'],
  ['en-GB', 'Search page content', 'No matching content'],
] as const) {
  browserTest(`a search in ${lang} finds headings only, and jumps to one`, async (page) => {
    // The labels follow the page's `lang` attribute, so changing it is enough to switch the
    // language.
    await open(page, (source) => source.replace('lang="zh-CN"', `lang="${lang}"`));
    await page.click('.vp1-global-nav button');
    // This is the gallery's title, which the media library does list, but the search does not
    // match it.
    await page.getByLabel(label).fill('四时山景');
    expect(await page.textContent('dialog nav')).toBe(nothing);

    // The blanks and capitals check that the query is trimmed and compared without regard to case.
    await page.getByLabel(label).fill(' STARRY ');
    expect(await page.getAttribute('dialog a', 'href')).toBe('#export-section-7');
    await page.click('dialog a');
    await eventually(() => isInView(page, '#export-section-7')).toBe(true);
    expect(await page.locator('dialog').count()).toBe(0);
  });
}

browserTest('the media library leads to a gallery, which steps to its second card', async (page) => {
  await open(page);
  await page.getByRole('button', { name: '素材库' }).click();
  expect(await page.locator('dialog a').allTextContents()).toEqual(['四时山景']);
  // Closes the dialog, so that the gallery's own buttons can be used.
  await page.keyboard.press('Escape');

  expect(await page.getByLabel('上一张').isDisabled()).toBe(true);
  await page.getByLabel('下一张').click();
  // The counter is awaited first; the card and the button below are read once, without a retry.
  await eventually(() => page.textContent('.vp1-gallery-controls span')).toBe('02 / 04');
  expect(await page.locator('.vp1-gallery-card.current').allTextContents()).toEqual(['正午，沿溪走进林荫。']);
  expect(await page.getByLabel('上一张').isDisabled()).toBe(false);
});

browserTest('a video toggles; a broken one gets one note and the native controls', async (page) => {
  await open(page);
  await page.getByLabel('播放: 山谷的一天').click();
  // This label exists only once the first click has taken effect, so the second click really
  // pauses.
  await page.getByLabel('暂停: 山谷的一天').click();
  await eventually(() => page.getAttribute('.vp1-media-toggle', 'aria-pressed')).toBe('false');

  // The payload is not a playable video, which makes the browser raise the error itself.
  await open(page, (source) => source.replace(/data:video\/webm[^"]*/, 'data:video/webm;base64,AAAA'));
  await page.getByRole('alert').waitFor();
  // A second error event must not add a second note; the list below would then have two entries.
  await page.locator('video').dispatchEvent('error');
  expect(await page.getByRole('alert').allTextContents()).toEqual(['此浏览器无法播放该视频。']);
  await page.click('.vp1-media-toggle');
  await page.locator('video[controls]').waitFor();
});

browserTest('scrolling moves the bar, shows the local navigation and fades a summary in', async (page) => {
  await open(page);
  const styleOf = (selector: string) => page.getAttribute(selector, 'style');
  expect([await styleOf('.vp1-progress'), await styleOf('.vp1-scene-summary')]).toEqual([
    'transform: scaleX(0);',
    'opacity: 0;',
  ]);
  expect(await page.isVisible('.vp1-local-nav')).toBe(false);

  await page.evaluate(() => window.scrollTo(0, document.documentElement.scrollHeight));
  // Waiting for the bar shows that the scroll has been handled before the summary and navigation
  // are read.
  await eventually(() => styleOf('.vp1-progress')).toBe('transform: scaleX(1);');
  expect([await styleOf('.vp1-scene-summary'), await page.isVisible('.vp1-local-nav')]).toEqual(['opacity: 1;', true]);
});
