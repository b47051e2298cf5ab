import { mkdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { PRODUCTS } from './products.ts';
import type { BuildSettings } from './settings.ts';

/** Makes every product first, so that a failed build leaves the last good one in `folder`. */
export async function buildAll(folder: string, settings: BuildSettings): Promise<void> {
  const made = await Promise.all(
    Object.entries(PRODUCTS).map(async ([path, make]) => ({ file: join(folder, path), text: await make(settings) })),
  );
  await rm(folder, { recursive: true, force: true });
  for (const { file, text } of made) {
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, text);
  }
}
