// The build replaces this by the common characters in their zh-CN order.
declare const CHARACTER_ORDER: string;

let ranks: Map<string, number> | undefined;

/** Digits and signs come before the characters; letters, and characters too rare for the table, after them. */
function rankOf(character: string): number {
  ranks ??= new Map([...CHARACTER_ORDER].map((listed, index) => [listed, index]));
  const code = character.codePointAt(0) ?? 0;
  return ranks.get(character) ?? (/\p{L}/u.test(character) ? ranks.size + code : code - 0x110000);
}

/** Compares as `localeCompare` would for zh-CN, if the engine had a collation. */
export function compareNames(one: string, other: string): number {
  const [ours, theirs] = [one, other].map((name) => [...name.toLowerCase()].map(rankOf)) as [number[], number[]];
  const index = ours.findIndex((rank, position) => rank !== theirs[position]);
  if (index < 0) return ours.length - theirs.length;
  return (ours[index] ?? 0) - (theirs[index] ?? Number.NEGATIVE_INFINITY);
}
