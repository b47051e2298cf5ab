/*
 * Pins the panel's geometry with worked numbers, for a small viewport without resizing and a large
 * one with it.
 */
import { expect, test } from 'vitest';
import { panelRect, resizePanel } from './geometry.ts';

const phone = { viewport: { width: 360, height: 720 }, launcher: { x: 180, y: 630 }, desktopResize: false };
const desktop = { viewport: { width: 1200, height: 900 }, launcher: { x: 1020, y: 810 }, desktopResize: true };

// On the phone the room above the launcher is 630 - 10 - 12 = 608, which becomes the height.
test('a stored size applies on a desktop only, and within the viewport', () => {
  const panelSize = { width: 5000, height: 700 };
  expect(panelRect({ ...phone, panelSize })).toEqual({ x: 12, y: 12, width: 336, height: 608 });
  expect(panelRect({ ...desktop, panelSize })).toEqual({ x: 12, y: 100, width: 1176, height: 700 });
});

// Upwards the bottom edge 710 less the margin 12 allows 698; to the right 1200 - 700 - 12 allows
// 488.
test('a resize keeps the opposite corner, between the default size and the edge of the screen', () => {
  const rect = { x: 700, y: 100, width: 420, height: 610 };
  expect(resizePanel(desktop, rect, -1, { x: -20, y: -500 })).toEqual({ x: 680, y: 12, width: 440, height: 698 });
  expect(resizePanel(desktop, rect, 1, { x: 500, y: -50 })).toEqual({ x: 700, y: 100, width: 488, height: 610 });
});
