import type { Plugin } from 'esbuild';
import { compileStyleSheet } from './compile.ts';

/** Lets a script import a style sheet's rule table: `import { styleRules } from './index.css'`. */
export function styleCompiler(): Plugin {
  return {
    name: 'style-compiler',
    setup(build) {
      build.onLoad({ filter: /\.css$/ }, ({ path }) => {
        const { rules, files } = compileStyleSheet(path);
        return { contents: `export const styleRules = ${JSON.stringify(rules)};`, loader: 'js', watchFiles: files };
      });
    },
  };
}
