/** Where the document model departs from HTML in a way that would show on a screen. */
import { escapeHtml } from '../../markup.ts';
import { dom, extend, reflectFlags, reflectTexts } from './model.ts';

const CAMEL_CASE_SVG_TAGS = ['linearGradient', 'radialGradient', 'clipPath', 'textPath', 'foreignObject'];
const SVG_TAGS = new Map(CAMEL_CASE_SVG_TAGS.map((tag) => [tag.toLowerCase(), tag]));

/** Classes that the model defines but never gives to an element. */
const UNUSED_CLASSES = new Map<string, { prototype: object }>([
  ['form', dom.HTMLFormElement],
  ['output', dom.HTMLOutputElement],
  ['video', dom.HTMLVideoElement],
]);

function decodeEntities(text: string, owner: Document): string {
  const holder = owner.createElement('div');
  holder.innerHTML = text.replaceAll('<', '&lt;');
  return holder.textContent;
}

/** The parser cuts a text at every entity, and leaves the entities in a `textarea` as they are. */
export function mendParsedTexts(parent: Element): void {
  parent.normalize();
  for (const textarea of parent.getElementsByTagName('textarea')) {
    textarea.textContent = decodeEntities(textarea.textContent, parent.ownerDocument);
  }
}

function mendParsing(): void {
  const inherited = Object.getOwnPropertyDescriptor(dom.Element.prototype, 'innerHTML');
  Object.defineProperty(dom.Element.prototype, 'innerHTML', {
    ...inherited,
    set(this: Element, content: unknown) {
      const markup = String(content);
      inherited?.set?.call(this, markup);
      if (markup.includes('&')) mendParsedTexts(this);
    },
  });
}

function mendElementCreation(): void {
  const prototype: Document = Object.getPrototypeOf(dom.parseHTML('').document);
  const createElement: (tag: string) => HTMLElement = prototype.createElement;
  const createElementNS: (namespace: string, tag: string) => Element = prototype.createElementNS;
  extend(
    { prototype },
    {
      createElement(tag: string): HTMLElement {
        const element = createElement.call(this, tag);
        const Class = UNUSED_CLASSES.get(tag);
        return Class ? Object.setPrototypeOf(element, Class.prototype) : element;
      },
      // The parser lowers the case of tags, but the host reads a picture as XML.
      createElementNS(namespace: string, tag: string): Element {
        return createElementNS.call(this, namespace, SVG_TAGS.get(tag) ?? tag);
      },
    },
  );
}

function mendAttributes(): void {
  const { setAttribute, removeAttribute } = dom.Element.prototype;
  extend(dom.Element, {
    getAttribute(name: string): string | null {
      return this.getAttributeNode(name)?.value ?? null;
    },
  });
  // Components write `minLength` and `readOnly`; the names of HTML attributes have no case.
  extend(dom.HTMLElement, {
    setAttribute(name: string, value: string): void {
      setAttribute.call(this, name.toLowerCase(), value);
    },
    removeAttribute(name: string): void {
      removeAttribute.call(this, name.toLowerCase());
    },
  });
  extend(dom.Attr, {
    toString(): string {
      return `${this.name}="${escapeHtml(this.value)}"`;
    },
  });
  // The model would percent-encode both, and with them every Chinese file name.
  reflectTexts(dom.HTMLAnchorElement, ['href', 'download']);
  reflectTexts(dom.HTMLVideoElement, ['src', 'poster']);
  reflectFlags(dom.HTMLElement, ['open']);
}

/** The model forgets an event's target once it is dispatched, but an asynchronous listener reads it later. */
function mendEvents(): void {
  const { dispatchEvent } = dom.EventTarget.prototype;
  extend(dom.Node, {
    dispatchEvent(event: Event): boolean {
      const proceeds = dispatchEvent.call(this, event);
      Object.assign(event, { target: this });
      return proceeds;
    },
  });
}

export function mendDocumentModel(): void {
  mendParsing();
  mendElementCreation();
  mendAttributes();
  mendEvents();
}
