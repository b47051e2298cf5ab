import { all } from './support.ts';

/** Asset key to address. */
type AssetMap = Map<string, unknown>;

/** The map that the builder embedded in the page; undefined when it is missing or not a JSON object. */
export function readAssetMap(): AssetMap | undefined {
  try {
    const parsed: unknown = JSON.parse(document.getElementById('ixu-export-assets')?.textContent ?? '');
    return parsed && typeof parsed === 'object' && !Array.isArray(parsed) ? new Map(Object.entries(parsed)) : undefined;
  } catch {
    return undefined;
  }
}

export function fillAssets(assets: AssetMap): void {
  for (const attribute of ['src', 'poster']) {
    const keyAttribute = `data-export-${attribute}`;
    for (const element of all(document, `[${keyAttribute}]`)) {
      const address = assets.get(element.getAttribute(keyAttribute) ?? '');
      if (typeof address === 'string') element.setAttribute(attribute, address);
      element.removeAttribute(keyAttribute);
    }
  }
}
