/*
 * Runs uploads against the demo sets, which already hold two pictures but count no bytes, so the
 * full 32 MB are free at the start. Files are made by their size in MiB, and the cases check the
 * message as well as what the set holds afterwards.
 */
import { expect, test } from 'vitest';
import { filesOfMib } from '../testing/references.ts';
import { createDemoReferences } from './demo-references.ts';
import { pictureUploadRefusal, uploadPictures, uploadProductViews, uploadVideos } from './reference-uploads.ts';
import { getProductGroups, getSubjectNames } from './references.ts';

const TOO_LARGE = '部分素材过大：单张图片限 12 MB、单个视频限 24 MB，合计限 32 MB。';

const demos = () => createDemoReferences((text) => text);

test('files beyond their own limit or the total are dropped, and the warning outlasts the success', () => {
  const { product } = demos();
  // 13 exceeds the limit of one picture; 11 and 11 leave 10, so the third 11 is skipped, yet the
  // 10 after it still fits.
  expect(uploadPictures(product, 'product', filesOfMib(13, 11, 11, 11, 10))).toBe(TOO_LARGE);
  expect(product.image.slice(2).map(({ name }) => name)).toEqual(['file-1', 'file-2', 'file-4']);
  expect(getSubjectNames(product.image, 'product')).toEqual(['静界耳机', '雾绿随行杯', '商品3']);
  expect(pictureUploadRefusal(product, 'product')).toBe('参考商品最多 3 件，可以为已有商品补充更多角度。');
});

test('products share nine pictures', () => {
  const { product } = demos();
  const [first] = getProductGroups(product.image);
  if (!first) throw new Error('No demo product');

  expect(uploadProductViews(product, first, filesOfMib(13))).toBe('图片未添加，请检查文件大小。');
  // Two of nine places are taken, so seven of the eight files go in.
  expect(uploadProductViews(product, first, filesOfMib(1, 1, 1, 1, 1, 1, 1, 1))).toBe(
    '已为“静界耳机”补充 7 张参考图。',
  );
  expect(uploadProductViews(product, first, filesOfMib(1))).toBe('商品参考图片最多 9 张。 ');
  expect(uploadPictures(product, 'product', filesOfMib(1))).toBe('商品参考图片最多 9 张，多余图片已自动忽略。');
  expect(getProductGroups(product.image).map(({ items }) => items.length)).toEqual([8, 1]);
});

test('there is room for three characters, and a default name never repeats', () => {
  const { character } = demos();
  expect(uploadPictures(character, 'character', filesOfMib(1, 1))).toBe('参考人物最多 3 位，多余图片已自动忽略。');
  character.image.shift();
  expect(uploadPictures(character, 'character', filesOfMib(1))).toBe('参考人物已添加，可以修改昵称。');
  // With two names left the count suggests 人物3, which is in use, so the number moves on to 4.
  expect(getSubjectNames(character.image, 'character')).toEqual(['阿泽', '人物3', '人物4']);
});

test('a pick of videos replaces the list, and frees its share of the total', () => {
  const { product } = demos();
  uploadVideos(product, filesOfMib(24));
  // These 23 MB fit only because the earlier 24 are released first. All four files fit, and the
  // first three are kept.
  expect(uploadVideos(product, filesOfMib(20, 1, 1, 1))).toBe('素材已加入创作准备区。');
  expect(product.video).toHaveLength(3);
  // 30 MB is over the limit for one video, but the old list is gone all the same.
  expect(uploadVideos(product, filesOfMib(30))).toBe(TOO_LARGE);
  expect(product.video).toEqual([]);
});
