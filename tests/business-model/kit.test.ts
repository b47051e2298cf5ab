/*
 * Drives a small fixture panel through the launcher to check two promises: a newer read beats an
 * older one, and an action's messages keep their order. The intercepted read answers with its URL
 * and a running count, so the output shows which read won.
 */
import { expect, test } from 'vitest';
import { buildFixture, launchPackage } from '#launcher/testing/launch.ts';
import { clickInTurn } from './steps.ts';

async function openPanel() {
  const panel = await buildFixture({
    kind: 'workbench',
    scripts: [{ entry: 'tests/business-model/fixtures/panel.tsx' }],
  });
  let reads = 0;
  return launchPackage(panel, {
    prepare: ({ network }) => void network.intercept('/read/', ({ url }) => new Response(`${url} #${++reads}`)),
  });
}

test('an answer that a newer read has overtaken is dropped', async () => {
  const app = await openPanel();
  const release = app.network.hold('/read/slow');
  await app.fill('id', 'slow');
  await app.fill('id', 'b');
  release();
  await app.settle();
  expect(app.text('output')).toBe('/read/b #2');
});

test('an action reloads before its notice, is reported above a reload that failed, and says nothing once the panel has moved on', async () => {
  const app = await openPanel();
  await clickInTurn(app, 'save');
  expect(app.text('output, .form-notice')).toBe('/read/a #2\nsaved');

  const restore = app.network.cut('/read/');
  await clickInTurn(app, 'save');
  expect(app.text('output, .form-notice, .form-error')).toBe('/read/a #2\nsaved\n网络连接失败');

  restore();
  const release = app.network.hold('/save');
  await clickInTurn(app, 'save');
  expect(app.isDisabled('save')).toBe(true);
  await app.fill('id', 'b');
  release();
  await app.settle();
  // The count of 3 matters: the read that was cut got no number, and the save that was overtaken
  // reloaded nothing, or this would say 4.
  expect(app.text('output, .form-notice, .form-error')).toBe('/read/b #3');
  expect(app.isDisabled('save')).toBe(false);
});
