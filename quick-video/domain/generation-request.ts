/*
 * Decides whether an outline can be submitted, and builds the request body for a generation task.
 * Both functions read the `CreativeState` without changing it and go by `dataUrl`, so the
 * references have to be converted beforehand. `buildGenerationRequest` refuses nothing itself,
 * which is why `generationRefusal` has to be asked first.
 */
import type { CreativeState } from './creative-state.ts';
import { characterMapping, productMapping, type ReferenceAsset } from './references.ts';
import { mapVideoAspectRatio, resolveEasyVideoMode, type Specialization } from './video-parameters.ts';

export type GenerationRequest = ReturnType<typeof buildGenerationRequest>;

const MAX_OUTLINE_LENGTH = 7000;

const REFERENCE_PREAMBLES: Record<Specialization, (pictures: ReferenceAsset[]) => string> = {
  character: (pictures) =>
    `人物参考映射：${characterMapping(pictures)}。` +
    '同一昵称必须始终对应同一人物，保持面部、发型、年龄感和服装连续，不得交换人物身份。',
  product: (pictures) =>
    `商品参考映射：${productMapping(pictures, ' = ')}。` +
    '同一商品名称必须始终对应同一商品；不得改变受保护特征，不得虚构参考图片中不存在的结构、接口、Logo 或包装文字。',
};

function dataOf(references: ReferenceAsset[]): string[] {
  // An absent or empty `dataUrl` becomes an empty list, which `flatMap` flattens away.
  return references.flatMap(({ dataUrl }) => dataUrl || []);
}

/** Why this outline cannot be submitted with the converted references, if it cannot. */
export function generationRefusal(outline: string, { easyCreativeAssets }: CreativeState): string | undefined {
  const { image, video, audio } = easyCreativeAssets;
  if (!outline) return '请先填写视频生成提示词。';
  // Only the outline counts, in UTF-16 units, without the template line and the preamble: 7000
  // pass, 7001 do not.
  if (outline.length > MAX_OUTLINE_LENGTH) return '视频提示词不能超过 7000 个字符。';
  const audioAlone = dataOf(audio).length > 0 && dataOf([...image, ...video]).length === 0;
  return audioAlone ? '参考音频不能单独生成，请同时上传图片或视频。' : undefined;
}

/** The body of a generation task. */
export function buildGenerationRequest(outline: string, state: CreativeState) {
  const { easyCreativeAssets: assets, easyVideoSpecialization: specialization, selectedIxuTemplate: template } = state;
  const image = dataOf(assets.image);
  const video = dataOf(assets.video);
  const audio = dataOf(assets.audio);
  const preamble = image.length > 0 ? [REFERENCE_PREAMBLES[specialization](assets.image)] : [];

  // Spreading `false` adds nothing, so a kind without data has no member at all instead of an
  // empty list.
  return {
    specialization,
    generation_mode: resolveEasyVideoMode({ image, video, audio }),
    template,
    prompt: [`Selected template: ${template}`, ...preamble, outline].join('\n\n'),
    duration: state.easyVideoDurationSeconds,
    resolution: state.easyVideoResolution,
    ratio: mapVideoAspectRatio(state.easyVideoRatio),
    bitrate_mode: 'high',
    generate_audio: true,
    seed: -1,
    watermark: false,
    return_last_frame: false,
    ...(image.length > 0 && { reference_images: image }),
    ...(video.length > 0 && { reference_videos: video }),
    ...(audio.length > 0 && { reference_audios: audio }),
  };
}
