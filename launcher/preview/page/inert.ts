/** A tree is data. Whatever it holds, nothing drawn from it may run script or leave the page. */

export const SVG_NAMESPACE = 'http://www.w3.org/2000/svg';

const ACTIVE_TAGS = /^(script|style|iframe|frame|object|embed|base|link|meta|template|html|head)$/i;
const ACTIVE_ATTRIBUTES = /^(on|(xlink:)?href$|src(set|doc)?$|poster$|(form)?action$|ping$|autofocus$|autoplay$)/i;
const NAME = /^[a-z][\w:.-]*$/i;
const PICTURE_TAGS =
  /^(svg|g|defs|title|desc|path|rect|circle|ellipse|line|polyline|polygon|text|tspan|linearGradient|radialGradient|stop|clipPath|mask|pattern|marker)$/;

const TEXT_TAGS = /^(div|p|br|hr|h[1-6]|pre|code|a|strong|em|del|blockquote|[uo]l|li|table|thead|tbody|tr|th|td)$/;

export const isInertAttribute = (name: string) => NAME.test(name) && !ACTIVE_ATTRIBUTES.test(name);

export function createInertElement(document: Document, tag: string, inPicture: boolean): Element {
  if (inPicture) return document.createElementNS(SVG_NAMESPACE, PICTURE_TAGS.test(tag) ? tag : 'g');
  return document.createElement(NAME.test(tag) && !ACTIVE_TAGS.test(tag) ? tag : 'div');
}

function parseInert(document: Document, markup: string, keeps: (tag: string) => boolean): DocumentFragment {
  const template = document.createElement('template');
  template.innerHTML = markup;
  for (const element of template.content.querySelectorAll('*')) {
    if (!keeps(element.localName)) element.remove();
    for (const name of element.getAttributeNames()) if (!isInertAttribute(name)) element.removeAttribute(name);
  }
  return template.content;
}

/** The shapes and style sheet of an SVG text, without anything else that it holds. */
export function parseInertPicture(document: Document, markup: string): Element {
  const shapes = parseInert(document, markup, (tag) => tag === 'style' || PICTURE_TAGS.test(tag));
  return shapes.querySelector('svg') ?? document.createElementNS(SVG_NAMESPACE, 'svg');
}

/** The formatted text of an HTML fragment, without anything else that it holds. */
export function parseInertFragment(document: Document, markup: string): DocumentFragment {
  return parseInert(document, markup, (tag) => TEXT_TAGS.test(tag));
}
