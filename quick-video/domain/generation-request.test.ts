/*
 * Checks the request body and the refusals against whole texts, since a model reads the prompt
 * word for word. Each case lays a few fields over a new `CreativeState`, so whatever a case does
 * not name keeps its default.
 */
import { expect, test } from 'vitest';
import { clip, picture, setOf, TWO_CHARACTERS, TWO_PRODUCTS } from '../testing/references.ts';
import { CreativeState } from './creative-state.ts';
import { buildGenerationRequest, generationRefusal } from './generation-request.ts';

const stateWith = (fields: Partial<CreativeState>) => Object.assign(new CreativeState(), fields);

test('without references the prompt is the template and the outline', () => {
  // Comparing the JSON text rather than the object also fixes the order of the members, and shows
  // that no `reference_` member appears without references.
  expect(JSON.stringify(buildGenerationRequest('大纲', stateWith({})))).toBe(
    '{"specialization":"product","generation_mode":"text","template":"都市逆袭",' +
      '"prompt":"Selected template: 都市逆袭\\n\\n大纲","duration":15,"resolution":"2K","ratio":"16:9",' +
      '"bitrate_mode":"high","generate_audio":true,"seed":-1,"watermark":false,"return_last_frame":false}',
  );
});

test('the prompt maps names to picture numbers', () => {
  // One product can own pictures that are not neighbours: numbers 1 and 3 belong to the first, 2
  // to the second.
  const products = buildGenerationRequest('大纲', stateWith({ easyCreativeAssets: setOf({ image: TWO_PRODUCTS }) }));
  expect(products.prompt).toContain(
    '\n\n商品参考映射：@耳机 = 参考图片 1、3（主商品），保护外形、颜色；@杯 = 参考图片 2，保护外形、颜色、Logo、包装文字。同一商品',
  );

  const easyCreativeAssets = setOf({ image: TWO_CHARACTERS, video: [clip('v.mp4')] });
  const characters = buildGenerationRequest(
    '大纲',
    stateWith({ easyVideoSpecialization: 'character', easyCreativeAssets }),
  );
  expect(characters.prompt).toContain('人物参考映射：@小雅 = 参考图片 1；@人物2 = 参考图片 2。同一昵称');
  expect(characters).toMatchObject({
    generation_mode: 'reference',
    reference_images: ['data:a.png', 'data:b.png'],
    reference_videos: ['data:v.mp4'],
  });
});

test('refuses an overlong outline, and audio alone', () => {
  const audioAlone = stateWith({ easyCreativeAssets: setOf({ audio: [picture('a.mp3', { type: 'audio' })] }) });
  expect(generationRefusal('字'.repeat(7000), stateWith({}))).toBeUndefined();
  // This outline breaks both rules, and the length is the one reported because it is checked
  // first.
  expect(generationRefusal('字'.repeat(7001), audioAlone)).toBe('视频提示词不能超过 7000 个字符。');
  expect(generationRefusal('字', audioAlone)).toBe('参考音频不能单独生成，请同时上传图片或视频。');
});
