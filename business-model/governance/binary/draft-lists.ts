// Edits of a list of drafts. Each gives a new list, in which the other drafts are the same objects.

export function withChange<Draft extends { id: string }>(
  drafts: Draft[],
  id: string,
  changes: Partial<Draft>,
): Draft[] {
  return drafts.map((draft) => (draft.id === id ? { ...draft, ...changes } : draft));
}

export function without<Draft extends { id: string }>(drafts: Draft[], id: string): Draft[] {
  return drafts.filter((draft) => draft.id !== id);
}

/** Swaps a draft with its neighbour. A move past either end changes nothing. */
export function withMove<Draft>(drafts: Draft[], index: number, offset: -1 | 1): Draft[] {
  const target = index + offset;
  if (target < 0 || target >= drafts.length) return drafts;
  const moved = [...drafts];
  moved.splice(target, 0, ...moved.splice(index, 1));
  return moved;
}
