/*
 * Runs a built app in a real worker whose network requests stay unanswered, sends it a back tap at
 * the first of them, and expects the app's `open` message to name the launcher.
 */
import { expect, inject, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '../testing/temporary-folder.ts';
import { RunningApp } from './running-app.ts';

test('an app takes input while a request of its start is unanswered', async () => {
  const { folder: buildFolder, platformOrigin } = inject('build');
  const setup = { name: 'card', config: {}, buildFolder, storeFolder: temporaryFolder(), platformOrigin } as const;

  const destination = new Promise((resolve) => {
    // The worker starts in a later microtask, so `app` is assigned before this runs.
    function neverAnswer(): Promise<never> {
      app.receive({ type: 'back' });
      return new Promise(() => {});
    }
    const app = new RunningApp(setup, Promise.resolve(), neverAnswer, ({ type, data }) => {
      if (type === 'open') resolve(data);
    });
    onTestFinished(() => void app.end());
  });
  expect(await destination).toEqual({ to: 'launcher' });
});
