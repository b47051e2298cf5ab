import { readdirSync, readFileSync } from 'node:fs';
import { join, parse } from 'node:path';
import { assemblePage } from './pages.ts';
import { fromRoot } from './paths.ts';
import { bundleScript } from './scripts.ts';
import type { BuildSettings } from './settings.ts';

const MEDIA_FOLDER = fromRoot('website/template/media');
const MEDIA_TYPES: Record<string, string> = { '.svg': 'image/svg+xml', '.webm': 'video/webm' };

/** Each medium under its file's name, as a data address, so that the page is a single file. */
function assetMap(): Record<string, string> {
  const entries = readdirSync(MEDIA_FOLDER).map((file) => {
    const { name, ext } = parse(file);
    return [name, `data:${MEDIA_TYPES[ext]};base64,${readFileSync(join(MEDIA_FOLDER, file), 'base64')}`];
  });
  return Object.fromEntries(entries);
}

function fillScript(page: string, id: string, content: string): string {
  if (/<\/script/i.test(content)) throw new Error(`The content of ${id} would end its script element`);
  return page.replace(new RegExp(`(<script id="${id}"[^>]*>)[^<]*`), (_, opening) => opening + content);
}

/** Does the website builder's part: fills the template's asset map and inlines the page's script. */
export async function exportWebsite(settings: BuildSettings): Promise<string> {
  const template = assemblePage(fromRoot('website/template/page.html'));
  const withAssets = fillScript(template, 'ixu-export-assets', JSON.stringify(assetMap()));
  return fillScript(withAssets, 'ixu-export-runtime', await bundleScript({ entry: 'website/src/main.ts' }, settings));
}
