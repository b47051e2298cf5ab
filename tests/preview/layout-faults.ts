/**
 * Runs in the page: the amounts that are spread over two lines, and by how much the page, a table or a sheet is wider
 * than what shows of it.
 */
export function layoutFaults(): (string | number)[] {
  const broken: (string | number)[] = [];
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    for (const { 0: amount, index } of (text.nodeValue ?? '').matchAll(/[-+−]?([A-Z]*[¥$€])?\d[\d,]*\.\d\d/g)) {
      const range = document.createRange();
      range.setStart(text, index);
      range.setEnd(text, index + amount.length);
      const lines = new Set([...range.getClientRects()].map(({ top }) => Math.round(top)));
      if (lines.size > 1) broken.push(amount);
    }
  }
  const scrolled = [document.documentElement, ...document.querySelectorAll('tbody, .sheet-body')];
  return [...broken, ...scrolled.map((part) => part.scrollWidth - part.clientWidth).filter((excess) => excess > 0)];
}
