interface LocalImage {
  /** A source that was removed and set again is a new attribute, and loads anew. */
  attribute: Attr | null;
  src: string;
  svg: string;
}

async function fetchSvg(path: string): Promise<string | undefined> {
  try {
    const response = await fetch(path);
    const text = response.ok ? await response.text() : '';
    return text.includes('<svg') ? text : undefined;
  } catch {
    return undefined;
  }
}

/** Pictures that the backend in this engine serves. The host cannot reach it, so their markup travels in the tree. */
export class LocalImages {
  private readonly localImages = new WeakMap<Element, LocalImage>();

  constructor(private readonly arrived: (element: Element) => void) {}

  /** Empty until the picture has arrived. A source is requested once, even when the request fails. */
  svgOf(element: HTMLImageElement, src: string): string {
    const known = this.localImages.get(element);
    const attribute = element.getAttributeNode('src');
    if (known?.attribute === attribute && known.src === src) return known.svg;
    const image = { attribute, src, svg: '' };
    this.localImages.set(element, image);
    void this.load(element, image);
    return image.svg;
  }

  private async load(element: HTMLImageElement, image: LocalImage): Promise<void> {
    const svg = await fetchSvg(image.src);
    if (this.localImages.get(element) !== image) return;
    if (svg === undefined) {
      element.onerror?.(new Event('error'));
      return;
    }
    image.svg = svg;
    element.onload?.(new Event('load'));
    this.arrived(element);
  }
}
