/*
 * Builds small reference sets, pictures, clips and files for tests, with names and URLs that are
 * easy to recognise.
 */
import { MIB } from '../domain/reference-limits.ts';
import { emptyReferenceSet, type ReferenceAsset, type ReferenceSet } from '../domain/references.ts';

export function picture(name: string, fields: Partial<ReferenceAsset> = {}): ReferenceAsset {
  // `fields` comes last and so overrides the defaults; a clip is a picture whose type is replaced
  // this way.
  return { type: 'image', name, url: `media:${name}`, dataUrl: `data:${name}`, ...fields };
}

export const clip = (name: string) => picture(name, { type: 'video' });

export const setOf = (lists: Partial<ReferenceSet>): ReferenceSet => ({ ...emptyReferenceSet(), ...lists });

/** Picked files that only claim their size. */
export function filesOfMib(...sizes: number[]): File[] {
  // An own `size` property hides the inherited one, so `filesOfMib(33)` gives an empty file that
  // reports 33 MiB without using the memory.
  return sizes.map((size, index) =>
    Object.defineProperty(new File([], `file-${index}`), 'size', { value: size * MIB }),
  );
}

const headphones = {
  productId: 'h',
  productName: '耳机',
  isPrimaryProduct: true,
  productProtections: ['外形', '颜色'],
};

/** A primary product on pictures 1 and 3, around one whose traits are all switched off. */
export const TWO_PRODUCTS = [
  picture('a.png', headphones),
  picture('b.png', { productId: 'c', productName: '杯', productProtections: [] }),
  picture('c.png', headphones),
];

/**
 * Only the first picture has a nickname, and that one contains a space.
 */
export const TWO_CHARACTERS = [picture('a.png', { nickname: '@小 雅' }), picture('b.png')];
