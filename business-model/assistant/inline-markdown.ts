import { escapeHtml } from '#runtime/markup.ts';

const CODE_SPAN_OR_LINK = /`([^`\n]+)`|\[([^\]\n]+)\]\(([^)\s]+)\)/g;
const PLACEHOLDER = /\uE000(\d+)\uE001/g;

/** In the order in which they are applied. */
const EMPHASES = [
  [/\*\*([^*\n]+)\*\*/g, 'strong'],
  [/__([^_\n]+)__/g, 'strong'],
  [/~~([^~\n]+)~~/g, 'del'],
  [/\*([^*\n]+)\*/g, 'em'],
  [/_([^_\n]+)_/g, 'em'],
] as const;

export function escapeAttribute(text: string): string {
  return escapeHtml(text).replaceAll('`', '&#96;');
}

function renderEmphasis(escaped: string): string {
  return EMPHASES.reduce((text, [pattern, tag]) => text.replace(pattern, `<${tag}>$1</${tag}>`), escaped);
}

/** The normalised address of a web link; empty for any other target. */
function normalizeSafeHref(target: string): string {
  try {
    const { protocol, href } = new URL(target);
    return protocol === 'http:' || protocol === 'https:' ? href : '';
  } catch {
    return '';
  }
}

function renderLink(label: string, target: string): string {
  const href = normalizeSafeHref(target);
  if (!href) return escapeHtml(label);
  const attributes = `href="${escapeAttribute(href)}" target="_blank" rel="noopener noreferrer"`;
  return `<a ${attributes}>${renderEmphasis(escapeHtml(label))}</a>`;
}

/** Code spans and links wait behind placeholders, so that emphasis may enclose them but never acts inside. */
export function renderInlineMarkdown(line: string): string {
  const kept: string[] = [];
  const marked = line.replace(CODE_SPAN_OR_LINK, (_match, code: string | undefined, label: string, target: string) => {
    kept.push(code === undefined ? renderLink(label, target) : `<code>${escapeHtml(code)}</code>`);
    return `\uE000${kept.length - 1}\uE001`;
  });
  // One pass: what is put back is not searched for placeholders again.
  return renderEmphasis(escapeHtml(marked)).replace(PLACEHOLDER, (_match, index: string) => kept[Number(index)] ?? '');
}
