/** Takes picked files into a reference set. Each function answers with what the user is to be told, if anything. */
import { removeReferences } from './reference-edits.ts';
import { filesThatFit, MAX_CHARACTERS, MAX_PRODUCTS, MEDIA_LIMITS } from './reference-limits.ts';
import {
  defaultProductProtections,
  getProductGroups,
  getSubjectNames,
  type Product,
  type ReferenceAsset,
  type ReferenceSet,
  SUBJECT_WORDS,
} from './references.ts';
import type { MediaKind, Specialization } from './video-parameters.ts';

const TOO_LARGE = '部分素材过大：单张图片限 12 MB、单个视频限 24 MB，合计限 32 MB。';

const PICTURE_UPLOADS = {
  product: {
    limit: MEDIA_LIMITS.image.count,
    add: addProduct,
    tooMany: '商品参考图片最多 9 张，多余图片已自动忽略。',
    added: '参考商品已添加，可以修改名称并补充角度。',
  },
  character: {
    limit: MAX_CHARACTERS,
    add: addCharacters,
    tooMany: '参考人物最多 3 位，多余图片已自动忽略。',
    added: '参考人物已添加，可以修改昵称。',
  },
};

function referenceTo(type: MediaKind, file: File): ReferenceAsset {
  return { type, name: file.name, url: URL.createObjectURL(file), file };
}

/** After a removal the next number can still be in use, and one mention would then name two subjects. */
function unusedName(set: ReferenceSet, specialization: Specialization): string {
  const taken = getSubjectNames(set.image, specialization);
  let number = taken.length + 1;
  while (taken.includes(SUBJECT_WORDS[specialization] + number)) number += 1;
  return SUBJECT_WORDS[specialization] + number;
}

function addProductPictures(set: ReferenceSet, files: File[], product: Omit<Product, 'items' | 'pictureNumbers'>) {
  for (const file of files) {
    set.image.push({
      ...referenceTo('image', file),
      productId: product.id,
      productName: product.name,
      isPrimaryProduct: product.primary,
      productProtections: [...product.protections],
    });
  }
}

function addProduct(set: ReferenceSet, files: File[]): void {
  addProductPictures(set, files, {
    id: crypto.randomUUID(),
    name: unusedName(set, 'product'),
    primary: set.image.length === 0,
    protections: [...defaultProductProtections],
  });
}

function addCharacters(set: ReferenceSet, files: File[]): void {
  for (const file of files) {
    const nickname = unusedName(set, 'character');
    set.image.push({ ...referenceTo('image', file), characterId: crypto.randomUUID(), nickname });
  }
}

/** Why the set takes no further pick of pictures at all. */
export function pictureUploadRefusal(set: ReferenceSet, specialization: Specialization): string | undefined {
  const full = specialization === 'product' && getProductGroups(set.image).length >= MAX_PRODUCTS;
  return full ? '参考商品最多 3 件，可以为已有商品补充更多角度。' : undefined;
}

/** One pick makes one product, or one character of each picture. A warning counts for more than the success. */
export function uploadPictures(set: ReferenceSet, specialization: Specialization, files: File[]): string | undefined {
  const { limit, add, tooMany, added } = PICTURE_UPLOADS[specialization];
  const fitting = filesThatFit(set, 'image', files);
  const taken = fitting.slice(0, Math.max(0, limit - set.image.length));
  if (taken.length > 0) add(set, taken);

  if (taken.length < fitting.length) return tooMany;
  if (fitting.length < files.length) return TOO_LARGE;
  return taken.length > 0 ? added : undefined;
}

/** A pick of videos replaces the list, also when none of them is taken. */
export function uploadVideos(set: ReferenceSet, files: File[]): string | undefined {
  removeReferences(set, set.video);
  const fitting = filesThatFit(set, 'video', files);
  set.video = fitting.slice(0, MEDIA_LIMITS.video.count).map((file) => referenceTo('video', file));

  if (fitting.length < files.length) return TOO_LARGE;
  return set.video.length > 0 ? '素材已加入创作准备区。' : undefined;
}

export function uploadProductViews(set: ReferenceSet, product: Product, files: File[]): string {
  const room = MEDIA_LIMITS.image.count - set.image.length;
  if (room <= 0) return '商品参考图片最多 9 张。 ';

  const taken = filesThatFit(set, 'image', files).slice(0, room);
  addProductPictures(set, taken, product);
  return taken.length > 0 ? `已为“${product.name}”补充 ${taken.length} 张参考图。` : '图片未添加，请检查文件大小。';
}
