/** A mention is "@" and a name. Nothing ends it, so only the known names tell one from the start of a longer one. */

const SPACE_RUNS = /[ \t]{2,}/g;
const SPACES_BEFORE_PUNCTUATION = /[ \t]+(?=[，。！？；：])/g;

/** Replaces every occurrence of `mention` that does not begin a longer one of the `known` mentions. */
export function replaceMention(text: string, mention: string, replacement: string, known: readonly string[]): string {
  const longer = known.filter((other) => other.length > mention.length);
  return text.replaceAll(mention, (found, offset: number) =>
    longer.some((other) => text.startsWith(other, offset)) ? found : replacement,
  );
}

export function removeMention(text: string, mention: string, known: readonly string[]): string {
  return replaceMention(text, mention, '', known).replace(SPACE_RUNS, ' ').trim();
}

/** Takes the other purpose's mentions out of an outline, and closes the gaps that they leave. */
export function removeForeignMentions(text: string, own: readonly string[], others: readonly string[]): string {
  const foreign = others.filter((mention) => !own.includes(mention)).sort((one, other) => other.length - one.length);
  return foreign
    .reduce((rest, mention) => replaceMention(rest, mention, '', own), text)
    .replace(SPACES_BEFORE_PUNCTUATION, '')
    .replace(SPACE_RUNS, ' ')
    .trim();
}

/** Puts a mention in place of the selection, set off by spaces; the caret goes behind it. */
export function insertMention(text: string, mention: string, start = text.length, end = start) {
  const before = text.slice(0, start);
  const after = text.slice(end);
  const head = before + (/\S$/.test(before) ? ' ' : '') + mention + (/^\S/.test(after) ? ' ' : '');
  return { text: head + after, caret: head.length };
}
