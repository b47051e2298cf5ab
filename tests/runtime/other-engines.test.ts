/*
 * Starts each listed app on an engine stripped of newer built-ins and expects its first screen. A
 * prelude runs ahead of the app's first script: it deletes methods, turns some globals into
 * getters that a plain assignment cannot replace, and leaves others declared but undefined. An app
 * passes only if its package brings or redefines what it needs before using it.
 */
import { expect, inject, test } from 'vitest';
import { APPS, type AppName, readPackage } from '#launcher/apps.ts';
import { launchPackage } from '#launcher/testing/launch.ts';

/** Makes the engine one that knows nothing newer than ES2020, and that has globals of its own, read-only or declared. */
const OTHER_ENGINE = `'use strict';{
  const remove = (target, names) => names.split(' ').forEach((name) => delete target[name]);
  const listMethods = 'at findLast findLastIndex toSorted toReversed toSpliced with';
  remove(Array.prototype, listMethods);
  remove(Object.getPrototypeOf(Uint8Array.prototype), listMethods);
  remove(String.prototype, 'at replaceAll isWellFormed toWellFormed');
  remove(Object, 'hasOwn groupBy');
  remove(Promise, 'any withResolvers');
  remove(globalThis, 'WeakRef FinalizationRegistry AggregateError');
  for (const name of ['Intl', 'crypto', 'navigator', 'performance']) {
    Object.defineProperty(globalThis, name, { get: () => ({}), configurable: true });
  }
  // What a declaration such as "var console" leaves behind.
  for (const name of ['console', 'document', 'fetch', 'innerWidth', 'localStorage', 'setTimeout', 'window', '__event']) {
    Object.defineProperty(globalThis, name, { value: undefined, writable: true });
  }
}`;

// The selector names something that only a drawn first screen contains, so a start that stops
// halfway fails.
test.each<[AppName, string]>([
  ['trade', '.bottom-nav'],
  ['admin', 'form'],
  ['leader', 'form'],
  ['workbench', 'video'],
  ['video', '.ixu-template-card'],
  ['card', '.map-return-link'],
])('%s starts on an older engine', async (name, firstScreen) => {
  const built = readPackage(inject('build').folder, APPS[name]);
  // Only the first script gets the prelude, since the scripts share one global object. Added to a
  // later one, it would remove what the package had already put in place.
  const scripts = built.scripts.map((script, index) =>
    index === 0 ? { ...script, source: `${OTHER_ENGINE}\n${script.source}` } : script,
  );
  // No size is given either, so the workbench gets no `__viewport`.
  const app = await launchPackage({ ...built, scripts }, { config: { width: undefined, height: undefined } });
  expect(app.has(firstScreen)).toBe(true);
});
