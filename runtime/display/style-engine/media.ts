import type { Orientation } from './style-rule.ts';

const SIZE_TERM = /(min|max)-(width|height):\s*([\d.]+)px/g;

export function orientation(): Orientation {
  return innerWidth > innerHeight ? 'landscape' : 'portrait';
}

function meetsTerms(part: string): boolean {
  const sizesHold = [...part.matchAll(SIZE_TERM)].every(([, bound, axis, limit]) => {
    const size = axis === 'width' ? innerWidth : innerHeight;
    return bound === 'max' ? size <= Number(limit) : size >= Number(limit);
  });
  const wanted = /orientation: (portrait|landscape)/.exec(part)?.[1];
  return sizesHold && (!wanted || wanted === orientation());
}

/** Tests sizes and orientation, in any of a condition's alternatives. Terms of other kinds count as met. */
export function viewportMeets(media: string): boolean {
  return media.split(',').some(meetsTerms);
}

/** Tests only the first upper and the first lower bound of the width. */
export function widthMeets(media: string): boolean {
  const max = /max-width:\s*(\d+)px/.exec(media)?.[1] ?? Number.POSITIVE_INFINITY;
  const min = /min-width:\s*(\d+)px/.exec(media)?.[1] ?? 0;
  return innerWidth <= Number(max) && innerWidth >= Number(min);
}
