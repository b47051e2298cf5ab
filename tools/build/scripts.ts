import { build } from 'esbuild';
import { styleCompiler } from '../style-compiler/plugin.ts';
import { CHARACTER_ORDER } from './character-order.ts';
import { documentModel } from './document-model.ts';
import { fromRoot } from './paths.ts';
import { ALL_KEYS, type BuildSettings, type KeyName } from './settings.ts';

export interface ScriptSource {
  /** The entry module, from the project's root. */
  entry: string;
  /** The keys that this script may hold; every other key reads as empty in it. */
  keys?: readonly KeyName[];
}

function definitions({ keys = [] }: ScriptSource, settings: BuildSettings): Record<string, string> {
  const values = {
    'process.env.NODE_ENV': 'production',
    CHARACTER_ORDER,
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
    plugins: [documentModel, styleCompiler],
    logLevel: 'warning',
  });
  return outputFiles.map((file) => file.text).join('');
}
