/** The pictures and videos that guide a generation, and the names by which an outline mentions them. */
import type { MediaKind, Specialization } from './video-parameters.ts';

export interface ReferenceAsset {
  type: MediaKind;
  /** The file's name. */
  name: string;
  /** The object address of a picked file, or the platform path of a demo reference. */
  url: string;
  file?: File;
  characterId?: string;
  nickname?: string;
  /** The four product fields are the same on every picture of one product. */
  productId?: string;
  productName?: string;
  isPrimaryProduct?: boolean;
  productProtections?: string[];
  /** Only on a converted reference. */
  dataUrl?: string;
}

export type ReferenceSet = Record<MediaKind, ReferenceAsset[]>;

interface ProductGroup {
  id: string;
  items: [ReferenceAsset, ...ReferenceAsset[]];
}

export interface Product extends ProductGroup {
  name: string;
  primary: boolean;
  protections: string[];
  /** Where its pictures stand in the whole picture list, from 1. */
  pictureNumbers: number[];
}

export const MEDIA_KINDS: readonly MediaKind[] = ['image', 'video', 'audio'];
export const defaultProductProtections: readonly string[] = ['外形', '颜色', 'Logo', '包装文字'];

/** A subject without a name of its own is called by this word and its number. */
export const SUBJECT_WORDS: Record<Specialization, string> = { product: '商品', character: '人物' };

export function emptyReferenceSet(): ReferenceSet {
  return { image: [], video: [], audio: [] };
}

export function allReferences(set: ReferenceSet): ReferenceAsset[] {
  return MEDIA_KINDS.flatMap((kind) => set[kind]);
}

/** Demo references lie on the platform, and are read through their address. */
export function isPlatformReference({ url }: ReferenceAsset): boolean {
  return url.startsWith('/');
}

/** A copy that later edits of the set do not reach. */
export function copyReferenceSet({ image, video, audio }: ReferenceSet): ReferenceSet {
  const copy = (references: ReferenceAsset[]) => references.map((reference) => ({ ...reference }));
  return { image: copy(image), video: copy(video), audio: copy(audio) };
}

export function cleanReferenceName(name = ''): string {
  return name.replace(/^@+/, '').replace(/\s+/g, '');
}

export function formatCharacterReferenceName(nickname: string | undefined, index: number): string {
  return cleanReferenceName(nickname) || `${SUBJECT_WORDS.character}${index + 1}`;
}

export function formatProductReferenceName(productName: string | undefined, index: number): string {
  return cleanReferenceName(productName) || `${SUBJECT_WORDS.product}${index + 1}`;
}

function groupProductReferenceItems(pictures: readonly ReferenceAsset[]): ProductGroup[] {
  const groups = new Map<string, ProductGroup>();
  for (const [index, picture] of pictures.entries()) {
    const id = picture.productId || `product-${index + 1}`;
    const group = groups.get(id);
    if (group) group.items.push(picture);
    else groups.set(id, { id, items: [picture] });
  }
  return [...groups.values()];
}

function getProductName({ items }: ProductGroup, index: number): string {
  return items[0].productName?.trim() || formatProductReferenceName('', index);
}

export function getCharacterNickname({ nickname }: ReferenceAsset, index: number): string {
  return nickname?.trim() || formatCharacterReferenceName('', index);
}

export function getProductGroups(pictures: readonly ReferenceAsset[]): Product[] {
  return groupProductReferenceItems(pictures).map(({ id, items }, index) => ({
    id,
    items,
    name: getProductName({ id, items }, index),
    primary: items.some((picture) => picture.isPrimaryProduct),
    protections: items[0].productProtections ?? [...defaultProductProtections],
    pictureNumbers: items.map((picture) => pictures.indexOf(picture) + 1),
  }));
}

/** What a prompt asks to keep of a product. With every trait switched off, it still asks for all of them. */
export function protectedTraitsText({ protections }: Product): string {
  return (protections.length > 0 ? protections : defaultProductProtections).join('、');
}

/** The characters or products that these pictures show, in order and named as their cards have them. */
export function getSubjects(
  pictures: readonly ReferenceAsset[],
  specialization: Specialization,
): { id: string; name: string }[] {
  if (specialization === 'product') return getProductGroups(pictures);
  return pictures.map((picture, index) => ({
    id: picture.characterId ?? '',
    name: getCharacterNickname(picture, index),
  }));
}

export function getSubjectNames(pictures: readonly ReferenceAsset[], specialization: Specialization): string[] {
  return getSubjects(pictures, specialization).map(({ name }) => name);
}

/** The same names as a prompt writes them. */
export function getReferenceNames(pictures: readonly ReferenceAsset[], specialization: Specialization): string[] {
  const format = specialization === 'character' ? formatCharacterReferenceName : formatProductReferenceName;
  return getSubjectNames(pictures, specialization).map((name, index) => `@${format(name, index)}`);
}

/** Tells a model which picture shows which character. */
export function characterMapping(pictures: readonly ReferenceAsset[]): string {
  return getReferenceNames(pictures, 'character')
    .map((mention, index) => `${mention} = 参考图片 ${index + 1}`)
    .join('；');
}

/** Tells a model which pictures show which product; `equals` stands between a name and its pictures. */
export function productMapping(pictures: readonly ReferenceAsset[], equals: string): string {
  const entries = getProductGroups(pictures).map((product, index) => {
    const shownIn = `参考图片 ${product.pictureNumbers.join('、')}${product.primary ? '（主商品）' : ''}`;
    return `@${formatProductReferenceName(product.name, index)}${equals}${shownIn}，保护${protectedTraitsText(product)}`;
  });
  return entries.join('；');
}
