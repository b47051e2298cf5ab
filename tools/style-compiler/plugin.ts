import type { Plugin } from 'esbuild';
import { compileStyleSheet } from './compile.ts';

/** Lets a script import a style sheet's rule table: `import { styleRules } from './index.css'`. */
export const styleCompiler: Plugin = {
  name: 'style-compiler',
  setup(bundler) {
    bundler.onLoad({ filter: /\.css$/ }, ({ path }) => ({
      contents: `export const styleRules = ${JSON.stringify(compileStyleSheet(path))};`,
      loader: 'js',
    }));
  },
};
