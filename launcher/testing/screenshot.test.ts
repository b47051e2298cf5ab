/*
 * Photographs one launched app in a real browser before and after it opens another address, then
 * checks the picture's size and that its bytes changed.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { browserTest } from './chromium.ts';
import { launch } from './launch.ts';
import { screenshot } from './screenshot.ts';
import { temporaryFolder } from './temporary-folder.ts';

/**
 * A PNG starts with an 8-byte signature, then the length and type of its IHDR chunk, 4 bytes each,
 * so the big-endian width sits at byte 16 and the height at byte 20.
 */
const sizeOf = (png: Buffer) => ({ width: png.readUInt32BE(16), height: png.readUInt32BE(20) });

browserTest('a screenshot is as wide as the phone, and follows the journey', async () => {
  const app = await launch('card');
  const file = join(temporaryFolder(), 'screen.png');
  async function take(): Promise<Buffer> {
    await screenshot(app, file, { height: 900 });
    return readFileSync(file);
  }

  const home = await take();
  expect(sizeOf(home)).toEqual({ width: 360, height: 900 });
  await app.open('/quelm/me');
  expect(home.equals(await take())).toBe(false);
});
