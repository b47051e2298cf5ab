import { readFile } from 'node:fs/promises';
import type { Plugin } from 'esbuild';
import { fromRoot } from './paths.ts';

/** What the model would hold for each node of a long list, though few nodes need it. */
const ECONOMIES: [original: string, replacement: string][] = [
  // A node's map of listeners is made when it is first needed, and not for every element, attribute and text.
  ['wm.set(this, new Map);', ''],
  ['const map = wm.get(this);', 'const map = wm.get(this) ?? wm.set(this, new Map).get(this);'],
  // A class list is read from the attribute at each use, and not kept beside it.
  ['this[CLASS_LIST] = new DOMTokenList(this)', 'new DOMTokenList(this)'],
];

function economised(source: string): string {
  return ECONOMIES.reduce((text, [original, replacement]) => {
    if (!text.includes(original)) throw new Error(`The document model no longer holds "${original}"`);
    return text.replaceAll(original, replacement);
  }, source);
}

/** Fits the document model, and nothing else in the script, to a small engine: leaner nodes, and no weak maps. */
export const documentModel: Plugin = {
  name: 'document-model',
  setup(bundler) {
    bundler.onLoad({ filter: /node_modules[\\/]linkedom[\\/]worker\.js$/ }, async ({ path }) => {
      const sideTable = JSON.stringify(fromRoot('runtime/services/side-table.ts'));
      const source = economised(await readFile(path, 'utf8'));
      return { contents: `import { SideTable as WeakMap } from ${sideTable};\n${source}` };
    });
  },
};
