/** Changes to the references that a set already holds. */
import { cutText } from '#runtime/text.ts';
import {
  cleanReferenceName,
  getProductGroups,
  MEDIA_KINDS,
  type Product,
  type ReferenceAsset,
  type ReferenceSet,
} from './references.ts';
import type { Specialization } from './video-parameters.ts';

export const NAME_RULES: Record<Specialization, { maxLength: number; empty: string; duplicate: string }> = {
  product: { maxLength: 20, empty: '商品名称不能为空。', duplicate: '商品名称不能重复，请换一个名称。' },
  character: { maxLength: 16, empty: '人物昵称不能为空。', duplicate: '人物昵称不能重复，请换一个名字。' },
};

/**
 * The name is cleaned before it is cut, so a leading "@" and spaces use up none of the length.
 * Duplicates are sought in the shortened name, ignoring case. `otherNames` must leave out the
 * subject's own name, or keeping it would be refused.
 */
export function checkNewName(
  specialization: Specialization,
  entered: string,
  otherNames: readonly string[],
): { name: string } | { refusal: string } {
  const { maxLength, empty, duplicate } = NAME_RULES[specialization];
  const name = cutText(cleanReferenceName(entered), maxLength);
  if (!name) return { refusal: empty };
  return otherNames.some((other) => other.toLowerCase() === name.toLowerCase()) ? { refusal: duplicate } : { name };
}

/**
 * Matches by identity, so a copy of a reference removes nothing. Each list is replaced by a new
 * array, and one fetched earlier goes stale.
 */
export function removeReferences(set: ReferenceSet, references: readonly ReferenceAsset[]): void {
  // Frees the memory behind picked files; for a platform path this has no effect.
  for (const { url } of references) URL.revokeObjectURL(url);
  for (const kind of MEDIA_KINDS) set[kind] = set[kind].filter((reference) => !references.includes(reference));
}

export function setPrimaryProduct(set: ReferenceSet, product: Product): void {
  for (const picture of set.image) picture.isPrimaryProduct = product.items.includes(picture);
}

/** While there are products one of them is primary, so the first inherits the mark. */
export function removeProduct(set: ReferenceSet, product: Product): void {
  removeReferences(set, product.items);
  // Groups are read again after the removal, while `product.primary` still tells how things stood
  // before it.
  const [first] = getProductGroups(set.image);
  if (first && product.primary) setPrimaryProduct(set, first);
}

/** Answers whether the trait is protected afterwards. */
export function toggleProtection({ items, protections }: Product, trait: string): boolean {
  const protects = !protections.includes(trait);
  const traits = protects ? [...protections, trait] : protections.filter((other) => other !== trait);
  // All pictures of a product must agree, because `getProductGroups` reads the traits from the
  // first. The `product` passed in keeps its old list.
  for (const picture of items) picture.productProtections = [...traits];
  return protects;
}
