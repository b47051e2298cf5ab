/** Drawing markup without parsing again the rows that the page already shows. */
import { keptUntilChanged } from '#runtime/display/document/kept.ts';
import { LIST_TAG, type Markup, type RowTexts } from '#runtime/markup.ts';

/** What each row was parsed from. One that was gated, disabled or typed into since is no longer that, and is not reused. */
const rowTexts = keptUntilChanged<string>();

function untouchedRows(parent: Element, rows = new Map<string, Element>()): Map<string, Element> {
  for (let child = parent.firstElementChild; child; child = child.nextElementSibling) {
    const text = rowTexts.get(child);
    if (text === undefined) untouchedRows(child, rows);
    else rows.set(text, child);
  }
  return rows;
}

function parseRows(texts: RowTexts): Element[] {
  const holder = document.createElement('div');
  holder.innerHTML = texts.join('');
  const rows = [...holder.children];
  if (rows.length !== texts.length) throw new Error('Each row of a list must be one element');
  return rows;
}

/** The inputs outside the lists, by all that tells one from another. */
function inputsIn(parent: Element, inputs = new Map<string, Element>()): Map<string, Element> {
  for (let child = parent.firstElementChild; child; child = child.nextElementSibling) {
    if (child.localName === 'input') {
      const names = child.getAttributeNames().filter((name) => name !== 'value');
      inputs.set(names.map((name) => `${name}=${child.getAttribute(name)}`).join(), child);
    } else if (!rowTexts.has(child)) {
      inputsIn(child, inputs);
    }
  }
  return inputs;
}

/** Lets an element be redrawn around its inputs, which keep their focus, their caret and what was typed. */
export function keepInputs(element: Element, redraw: () => void): void {
  const inputs = inputsIn(element);
  redraw();
  if (inputs.size === 0) return;
  for (const [name, successor] of inputsIn(element)) {
    const input = inputs.get(name);
    if (input && input !== successor) successor.replaceWith(input);
  }
}

/** The element for each text. A row is reused only for the very same markup, so its buttons keep their meaning. */
function rowsFor(texts: RowTexts, spare: Map<string, Element>): Element[] {
  const reused = texts.map((text) => {
    const row = spare.get(text);
    spare.delete(text);
    return row;
  });
  const parsed = parseRows(texts.filter((_, index) => !reused[index])).values();
  return texts.map((text, index) => {
    const row = reused[index] ?? (parsed.next().value as Element);
    rowTexts.set(row, text);
    return row;
  });
}

/** Leaves an element as setting its `innerHTML` would, but reuses the rows of any `rowList` that it held. */
export function replaceContent(element: Element, { frame, lists }: Markup): void {
  const spare = lists.length > 0 ? untouchedRows(element) : undefined;
  element.innerHTML = frame;
  if (!spare) return;
  for (const [index, mark] of [...element.getElementsByTagName(LIST_TAG)].entries()) {
    for (const row of rowsFor(lists[index] ?? [], spare)) mark.parentNode?.insertBefore(row, mark);
    mark.remove();
  }
}
