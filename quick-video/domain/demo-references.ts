/*
 * Builds one reference set for each purpose out of two fixed tables, two products and two
 * characters, and leaves the video and audio lists empty. The tables hold the source texts, which
 * the caller's `translate` turns into the names shown. Each call makes new objects and arrays, so
 * edits to one result do not reach the next.
 */
import { defaultProductProtections, emptyReferenceSet, type ReferenceSet } from './references.ts';
import type { Specialization } from './video-parameters.ts';

/**
 * The leading slash is what `isPlatformReference` recognises these pictures by.
 */
const FOLDER = '/apps/quick-video/assets/reference-demos/';

const PRODUCTS = [
  { id: 'demo-product-headphones', subject: '静界耳机', name: '静界耳机示例图.png', path: 'product-headphones.png' },
  { id: 'demo-product-bottle', subject: '雾绿随行杯', name: '雾绿随行杯示例图.png', path: 'product-bottle.png' },
];

const CHARACTERS = [
  { id: 'demo-character-xiaoya', subject: '小雅', name: '小雅人物示例图.png', path: 'character-woman.png' },
  { id: 'demo-character-aze', subject: '阿泽', name: '阿泽人物示例图.png', path: 'character-man.png' },
];

/** What every new form starts with, named in the display language. */
export function createDemoReferences(translate: (text: string) => string): Record<Specialization, ReferenceSet> {
  const picture = (name: string, path: string) => ({
    type: 'image' as const,
    name: translate(name),
    url: FOLDER + path,
  });

  // Only the first product is primary, and each gets its own copy of the shared default traits.
  const products = PRODUCTS.map(({ id, subject, name, path }, index) => ({
    ...picture(name, path),
    productId: id,
    productName: translate(subject),
    isPrimaryProduct: index === 0,
    productProtections: [...defaultProductProtections],
  }));
  const characters = CHARACTERS.map(({ id, subject, name, path }) => ({
    ...picture(name, path),
    characterId: id,
    nickname: translate(subject),
  }));
  return {
    product: { ...emptyReferenceSet(), image: products },
    character: { ...emptyReferenceSet(), image: characters },
  };
}
