import { readFile } from 'node:fs/promises';
import { build, type Plugin } from 'esbuild';
import { styleCompiler } from '../style-compiler/plugin.ts';
import { fromRoot } from './paths.ts';
import { ALL_KEYS, type BuildSettings, type KeyName } from './settings.ts';

export interface ScriptSource {
  /** The entry module, from the project's root. */
  entry: string;
  /** The keys that this script may hold; every other key reads as empty in it. */
  keys?: readonly KeyName[];
}

/** Gives the document model, and nothing else in the script, side tables in place of weak maps. */
const documentSideTables: Plugin = {
  name: 'document-side-tables',
  setup(bundler) {
    bundler.onLoad({ filter: /node_modules[\\/]linkedom[\\/].*\.js$/ }, async ({ path }) => {
      const sideTable = JSON.stringify(fromRoot('runtime/services/side-table.ts'));
      return { contents: `import { SideTable as WeakMap } from ${sideTable};\n${await readFile(path, 'utf8')}` };
    });
  },
};

function definitions({ keys = [] }: ScriptSource, settings: BuildSettings): Record<string, string> {
  const values = {
    'process.env.NODE_ENV': 'production',
    IXU_PLATFORM_ORIGIN: settings.platformOrigin,
    ...settings.addresses,
    ...Object.fromEntries(ALL_KEYS.map((name) => [name, keys.includes(name) ? settings.keys[name] : ''])),
  };
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [name, JSON.stringify(value)]));
}

/** One self-contained classic script. Names are kept, so that a stack in the host's log can be read. */
export async function bundleScript(source: ScriptSource, settings: BuildSettings): Promise<string> {
  const { outputFiles } = await build({
    absWorkingDir: fromRoot(),
    entryPoints: [fromRoot(source.entry)],
    bundle: true,
    write: false,
    format: 'iife',
    platform: 'browser',
    target: 'es2020',
    charset: 'utf8',
    jsx: 'automatic',
    minifySyntax: true,
    preserveSymlinks: true,
    define: definitions(source, settings),
    plugins: [documentSideTables, styleCompiler],
    logLevel: 'warning',
  });
  return outputFiles.map((file) => file.text).join('');
}
