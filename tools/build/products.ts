import { bundleScript, type ScriptSource } from './scripts.ts';
import type { BuildSettings } from './settings.ts';
import { exportWebsite } from './website.ts';

type Product = (settings: BuildSettings) => string | Promise<string>;

export function script(source: ScriptSource): Product {
  return (settings) => bundleScript(source, settings);
}

/** Everything that the build writes, by its path in the output folder. Other hosts rely on these names. */
export const PRODUCTS: Record<string, Product> = {
  'scripts/business-model.js': script({ entry: 'business-model/main.tsx' }),
  'scripts/quelm.js': script({ entry: 'quelm/main.tsx' }),
  'website/index.html': exportWebsite,
};
