import { readFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';

const INCLUDE = /<!--\s*include\s+(\S+)\s*-->/g;

/** A page's text, with each `<!-- include ./fragment.html -->` replaced by that file's, assembled likewise. */
export function assemblePage(file: string): string {
  return readFileSync(file, 'utf8').replace(INCLUDE, (_, fragment) => assemblePage(resolve(dirname(file), fragment)));
}
