/** A tree is data. Whatever it holds, nothing drawn from it may run script or leave the page. */

export const SVG_NAMESPACE = 'http://www.w3.org/2000/svg';

const ACTIVE_TAGS = /^(script|style|iframe|frame|object|embed|base|link|meta|template|html|head)$/i;
const ACTIVE_ATTRIBUTES = /^(on|(xlink:)?href$|src(set|doc)?$|poster$|(form)?action$|ping$|autofocus$|autoplay$)/i;
const NAME = /^[a-z][\w:.-]*$/i;
const PICTURE_TAGS =
  /^(svg|g|defs|title|desc|path|rect|circle|ellipse|line|polyline|polygon|text|tspan|linearGradient|radialGradient|stop|clipPath|mask|pattern|marker)$/;

export const isInertAttribute = (name: string) => NAME.test(name) && !ACTIVE_ATTRIBUTES.test(name);

export function createInertElement(document: Document, tag: string, inPicture: boolean): Element {
  if (inPicture) return document.createElementNS(SVG_NAMESPACE, PICTURE_TAGS.test(tag) ? tag : 'g');
  return document.createElement(NAME.test(tag) && !ACTIVE_TAGS.test(tag) ? tag : 'div');
}

/** The shapes and style sheet of an SVG text, without anything else that it holds. */
export function parseInertPicture(document: Document, markup: string): Element {
  const template = document.createElement('template');
  template.innerHTML = markup;
  const picture = template.content.querySelector('svg') ?? document.createElementNS(SVG_NAMESPACE, 'svg');
  for (const element of [picture, ...picture.querySelectorAll('*')]) {
    if (element.localName !== 'style' && !PICTURE_TAGS.test(element.localName)) element.remove();
    for (const name of element.getAttributeNames()) if (!isInertAttribute(name)) element.removeAttribute(name);
  }
  return picture;
}
