/*
 * Turns Markdown into HTML block by block. `renderChatMarkdown` splits the text into lines and
 * asks `readBlock` for the block at the current index; the readers are tried in turn, with a
 * paragraph as the last resort, and their text goes through the inline renderer or `escapeHtml`. A
 * quote is not read as a block: its lines, one mark shorter, are put on a stack and read as a
 * document before the outer one goes on.
 */
import { escapeHtml } from '#runtime/markup.ts';
import { isBlank } from '../kit/entries.ts';
import { escapeAttribute, renderInlineMarkdown } from './inline-markdown.ts';

/**
 * The language is one word at most, so a fence followed by `js x` opens no code block.
 */
const OPENING_FENCE = /^\s*```([\w-]*)\s*$/;
const CLOSING_FENCE = /^\s*```\s*$/;
/**
 * With the `s` flag the dot also matches Unicode line separators, which splitting at `\n` leaves
 * inside a line.
 */
const HEADING = /^\s*(#{1,6})\s+(.+)$/s;
const RULE = /^\s*(?:-{3,}|\*{3,}|_{3,})\s*$/;
const DIVIDER_CELL = /^:?-{3,}:?$/;
/**
 * Takes off one mark and at most one space: `>> b` becomes `> b`, which is a quote again one level
 * down.
 */
const QUOTE_MARK = /^\s*>\s?/;
/**
 * Wider than the readers: a fence followed by `js x` ends the paragraph before it, though
 * `readCode` refuses it and it becomes a paragraph itself.
 */
const BLOCK_START = /^\s*(?:```|#{1,6}\s|>|(?:[-+*]|\d+[.)])\s)/;
const LIST_ITEMS = { ul: /^\s*[-+*]\s+(.+)$/s, ol: /^\s*\d+[.)]\s+(.+)$/s };

type Lines = readonly string[];

/** A block's HTML, and the index of the line after it. */
interface Block {
  html: string;
  /**
   * Must be greater than the index the block was read at, or the loop in `renderChatMarkdown`
   * would not advance.
   */
  end: number;
}

/**
 * Undefined means that the line is not of this reader's kind, and the next one is tried.
 */
type BlockReader = (line: string, lines: Lines, index: number) => Block | undefined;

/** The index of the first line from `start` on that does not belong. */
function endOfRun(lines: Lines, start: number, belongs: (line: string, index: number) => boolean): number {
  let end = start;
  // Gives `start` itself when its line does not belong, and the number of lines when the run
  // reaches the end.
  while (end < lines.length && belongs(lines[end] ?? '', end)) end++;
  return end;
}

const readBlank: BlockReader = (line, _lines, index) => (isBlank(line) ? { html: '', end: index + 1 } : undefined);

const readCode: BlockReader = (line, lines, index) => {
  const language = OPENING_FENCE.exec(line)?.[1];
  // A bare fence gives an empty language, which is still a match, so the test has to be for
  // undefined.
  if (language === undefined) return undefined;
  // Without a closing fence the rest of the document is code. `end` is then one past the number of
  // lines, which the main loop accepts.
  const close = endOfRun(lines, index + 1, (next) => !CLOSING_FENCE.test(next));
  const attribute = language && ` class="language-${escapeAttribute(language)}"`;
  const code = escapeHtml(lines.slice(index + 1, close).join('\n'));
  return { html: `<pre class="chat-markdown-code"><code${attribute}>${code}</code></pre>`, end: close + 1 };
};

function withoutClosingMarks(heading: string): string {
  const text = heading.trimEnd();
  let end = text.length;
  while (text[end - 1] === '#') end--;
  return text.slice(0, end).trimEnd();
}

const readHeading: BlockReader = (line, _lines, index) => {
  const [, marks, text] = HEADING.exec(line) ?? [];
  if (!marks || !text || isBlank(text)) return undefined;
  const tag = `h${marks.length}`;
  return { html: `<${tag}>${renderInlineMarkdown(withoutClosingMarks(text))}</${tag}>`, end: index + 1 };
};

const readRule: BlockReader = (line, _lines, index) =>
  RULE.test(line) ? { html: '<hr />', end: index + 1 } : undefined;

/**
 * One outer bar is taken off on each side, so `|4|` has one cell and not three.
 */
function splitTableRow(line: string): string[] {
  const cells = line.trim().replace(/^\|/, '').replace(/\|$/, '').split('|');
  return cells.map((cell) => cell.trim());
}

/**
 * The divider is missing on the last line; the empty default then makes the answer false.
 */
function isTableHeader(header: string, divider = ''): boolean {
  return (
    header.includes('|') && divider.includes('|') && splitTableRow(divider).every((cell) => DIVIDER_CELL.test(cell))
  );
}

/**
 * `:---:` is centred, `---:` is right, and both `:---` and `---` are left.
 */
function alignmentOf(dividerCell: string): string {
  if (!dividerCell.endsWith(':')) return 'left';
  return dividerCell.startsWith(':') ? 'center' : 'right';
}

function renderTable(headers: string[], alignments: string[], rows: string[][]): string {
  function renderRow(tag: 'th' | 'td', cells: string[]): string {
    // The headers set the number of columns: surplus cells are dropped, missing ones are empty,
    // and a column without a divider cell is aligned left.
    const columns = headers.map((_header, column) => {
      const style = `text-align:${alignments[column] ?? 'left'}`;
      return `<${tag} style="${style}">${renderInlineMarkdown(cells[column] ?? '')}</${tag}>`;
    });
    return `<tr>${columns.join('')}</tr>`;
  }

  const head = `<thead>${renderRow('th', headers)}</thead>`;
  const body = `<tbody>${rows.map((cells) => renderRow('td', cells)).join('')}</tbody>`;
  const frame = 'class="chat-markdown-table" role="region" aria-label="数据表格" tabindex="0"';
  return `<div ${frame}><table>${head}${body}</table></div>`;
}

const readTable: BlockReader = (line, lines, index) => {
  const divider = lines[index + 1] ?? '';
  if (!isTableHeader(line, divider)) return undefined;
  const end = endOfRun(lines, index + 2, (next) => next.includes('|'));
  const rows = lines.slice(index + 2, end).map(splitTableRow);
  return { html: renderTable(splitTableRow(line), splitTableRow(divider).map(alignmentOf), rows), end };
};

function listReader(tag: keyof typeof LIST_ITEMS): BlockReader {
  const item = LIST_ITEMS[tag];
  // Indentation does not nest, and a change of marker kind or a blank line ends the list. The
  // numbers typed in an ordered list are not kept.
  return (_line, lines, index) => {
    const end = endOfRun(lines, index, (next) => item.test(next));
    if (end === index) return undefined;
    const items = lines.slice(index, end).map((line) => `<li>${renderInlineMarkdown(item.exec(line)?.[1] ?? '')}</li>`);
    return { html: `<${tag}>${items.join('')}</${tag}>`, end };
  };
}

function startsBlock(lines: Lines, index: number): boolean {
  const line = lines[index] ?? '';
  return BLOCK_START.test(line) || RULE.test(line) || isTableHeader(line, lines[index + 1]);
}

function readParagraph(lines: Lines, index: number): Block {
  // The first line is taken without a test, so a line that looks like a block but was refused by
  // its reader still gets consumed.
  const end = endOfRun(lines, index + 1, (line, next) => !isBlank(line) && !startsBlock(lines, next));
  return { html: `<p>${lines.slice(index, end).map(renderInlineMarkdown).join('<br />')}</p>`, end };
}

/**
 * The order decides between kinds: above a divider row, `# a | b` is a heading, but `- a | b` is a
 * table header, since tables come before lists.
 */
const blockReaders = [readBlank, readCode, readHeading, readRule, readTable, listReader('ul'), listReader('ol')];

/** The block at `index`; none where a quote begins. */
function readBlock(lines: Lines, index: number): Block | undefined {
  const line = lines[index] ?? '';
  for (const read of blockReaders) {
    const block = read(line, lines, index);
    if (block) return block;
  }
  return QUOTE_MARK.test(line) ? undefined : readParagraph(lines, index);
}

/** An answer's Markdown as HTML that is safe to show: all of the input is escaped, and only web links are kept. */
export function renderChatMarkdown(markdown?: string): string {
  // Windows and old Mac line ends become `\n`, the one separator that the readers know.
  const text = String(markdown ?? '').replace(/\r\n?/g, '\n');
  // Each open quote is a document of its own. They are held in a list, since an answer may nest thousands.
  const documents = [{ lines: text.split('\n'), index: 0 }];
  let html = '';

  for (let current = documents.at(-1); current; current = documents.at(-1)) {
    const { lines, index } = current;
    if (index >= lines.length) {
      documents.pop();
      // The outermost document has no quote to close.
      if (documents.length > 0) html += '</blockquote>';
      continue;
    }

    const block = readBlock(lines, index);
    html += block?.html ?? '<blockquote>';
    // The outer index passes the whole quote before the inner document is pushed, so reading
    // resumes after it. For the lines `> a`, `>> b` and `c` it moves from 0 to 2, `a` and `> b`
    // are read inside, and then `c` follows outside.
    current.index = block?.end ?? endOfRun(lines, index, (line) => QUOTE_MARK.test(line));
    if (!block) {
      const quoted = lines.slice(index, current.index).map((line) => line.replace(QUOTE_MARK, ''));
      documents.push({ lines: quoted, index: 0 });
    }
  }
  return html;
}
