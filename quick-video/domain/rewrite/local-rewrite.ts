/** The prompt that the client writes by itself when the chat route gives none. */
import type { CreativeState } from '../creative-state.ts';
import {
  formatProductReferenceName,
  getProductGroups,
  getReferenceNames,
  MEDIA_KINDS,
  protectedTraitsText,
  type ReferenceAsset,
  type ReferenceSet,
} from '../references.ts';
import { ADAPTIVE_RATIO, resolveEasyVideoMode } from '../video-parameters.ts';
import { mediaMention, type RewriteBrief, referenceTag } from './rewrite-brief.ts';
import { FIRST_FRAME_ALIGNMENT, firstAndLastFrameAlignment } from './system-prompt.ts';

/**
 * Built once in buildLocalVideoPromptRewrite and read only by the product branch; the character
 * branch puts the same values into its single paragraph directly.
 */
interface Facts {
  idea: string;
  /** Duration, frame and resolution in words. */
  format: string;
  /**
   * Kept as a number beside the worded format, because the sentence for two pictures needs it with
   * two decimals: 8 becomes "8.00".
   */
  seconds: number;
  selected: ReferenceSet;
}

const PRODUCT_SHOTS =
  '开场以清晰稳定的中近景交代商品、包装、材质与所处环境，镜头缓慢推进，让商品标识和关键细节始终清楚可辨；' +
  '中段呈现一次连续且符合物理规律的商品交互或使用过程，并以材质特写加强质感；' +
  '结尾让主商品回到视觉中心，以克制的品牌定格收束。' +
  '不得虚构用户未提供的功能、价格、促销信息、认证、Logo 或包装文字。';

const CHARACTER_SHOTS =
  '开场以明确的主体和环境建立情境，用平稳跟拍或缓慢推进呈现一个核心动作；' +
  '中段让人物的动作、表情与环境反馈自然发展；结尾以近景或中景落下情绪重点。' +
  '全程保持人物外貌、服装、空间方向和光线连续，动作符合物理规律。' +
  '环境声、脚步声、衣料摩擦声和动作音效清晰且与画面同步，配乐随情绪渐强并在结尾收束。';

/**
 * This line and MUSIC_LINE close the product prompt in each mode, so productSections must not
 * return sound or music fields of its own.
 */
const SOUND_LINE =
  'overall_soundscape: 使用与场景一致的环境底噪、商品接触声、包装或材质的细节声，声音清晰且与动作严格同步。';
const MUSIC_LINE =
  'non_diegetic_music: 使用节奏简洁、不过度抢占主体的现代商业配乐，随镜头推进逐步增强，并在最终定格时干净收束。';

function productDefinitions(pictures: ReferenceAsset[]): string {
  const definitions = getProductGroups(pictures).map((product, index) => {
    const tags = product.pictureNumbers.map((number) => referenceTag('image', number)).join('、');
    const name = formatProductReferenceName(product.name, index);
    return `@${name}=${tags}（保护${protectedTraitsText(product)}${product.primary ? '，主商品' : ''}）`;
  });
  // With no products the result is empty rather than a heading with nothing after it, so the
  // caller can insert it unconditionally.
  return definitions.length > 0 ? `商品映射为：${definitions.join('；')}。` : '';
}

/**
 * Numbering restarts at 1 for each kind, so two pictures and one video give <Picture 1>, <Picture
 * 2> and <Video 1>. With nothing selected the result is empty; the text mode does not use it.
 */
function referenceList(selected: ReferenceSet): string {
  const entries = MEDIA_KINDS.flatMap((kind) =>
    selected[kind].map(({ name }, index) => `${referenceTag(kind, index + 1)}（${name}）`),
  );
  return entries.join('、');
}

/** The fields that precede sound and music; the same structures that the chat model is asked for. */
function productSections({ idea, format, seconds, selected }: Facts): string[] {
  const core = `[Shot 1] 围绕“${idea}”创作一支 ${format} 的商品视频。${productDefinitions(selected.image)}${PRODUCT_SHOTS}`;
  const references = referenceList(selected);

  // The cases cover each VideoMode and there is no default. A new mode needs its own case, or the
  // function returns undefined and the spread in buildLocalVideoPromptRewrite throws.
  switch (resolveEasyVideoMode(selected)) {
    case 'text':
      return [`integrated_multimodal_description: ${core}`];
    case 'image':
      // The image mode means exactly one or two pictures and no clips, so one test on the length
      // picks the sentence. It is an entry of its own, which puts a blank line between it and the
      // description.
      return [
        selected.image.length === 1 ? FIRST_FRAME_ALIGNMENT : firstAndLastFrameAlignment(seconds.toFixed(2)),
        `integrated_multimodal_description: ${core} 以 ${references} 锚定商品外观、构图、光线和场景，并让首尾画面自然连续。`,
      ];
    case 'reference':
      return [
        `subject_definitions: ${references}；只使用用户提供的素材特征，保持商品外观、包装、颜色、材质和标识跨镜头一致。`,
        `summary: 围绕“${idea}”制作一支 ${format} 的商品展示视频，参考素材各自用于外观、动作、节奏或声音锚定。`,
        `retention_analysis: ${references} 均作为 reference 使用；商品身份特征 fully_preserved，动作、运镜与声音仅在符合当前创意时 transferred 或 reused。`,
        `detailed_description: ${core} 参考素材只用于其可感知特征，不添加素材中不存在的商业信息。`,
      ];
  }
}

/**
 * Pictures define who appears, while videos and audio only add motion or sound, so the two are
 * listed apart. Either list may be empty alone and is then worded as 无 or 无其他素材.
 */
function characterInstruction(selected: ReferenceSet): string {
  const characters = getReferenceNames(selected.image, 'character')
    .map((mention, index) => `${mention}（参考图片 ${index + 1}）`)
    .join('、');
  const others = (['video', 'audio'] as const)
    .flatMap((kind) => selected[kind].map(({ name }, index) => `${mediaMention(kind, index + 1)}（${name}）`))
    .join('、');

  if (!characters && !others) return '不依赖参考素材，创建无法识别为任何真实人物的原创角色与场景。';
  return (
    `人物身份映射为 ${characters || '无'}；参考 ${others || '无其他素材'} 补充动作、运镜或声音。` +
    '生成内容必须原样保留 @人物昵称，并确保同一昵称在所有镜头中始终对应同一人物。'
  );
}

/**
 * Needs no request: the whole prompt is assembled from the brief and the current state. The
 * references and purpose come from the brief, the duration, ratio and resolution from the state.
 */
export function buildLocalVideoPromptRewrite(brief: RewriteBrief, state: CreativeState): string {
  const { originalPrompt, selected, specialization } = brief;
  const { easyVideoDurationSeconds: seconds, easyVideoRatio: ratio } = state;
  // Line breaks are folded into single spaces because the idea is quoted inside sentences and
  // blank lines separate the product fields. " 雨夜\n 街头 " becomes "雨夜 街头".
  const idea = originalPrompt.replace(/\s+/g, ' ').trim();
  const frame = ratio === ADAPTIVE_RATIO ? '智能适配画幅' : `${ratio} 画幅`;
  const format = `${seconds} 秒，${frame}，${state.resolutionLabel}分辨率`;

  if (specialization === 'character') {
    return `围绕“${idea}”创作一支 ${format} 的人物视频。${characterInstruction(selected)} ${CHARACTER_SHOTS}`;
  }
  return [...productSections({ idea, format, seconds, selected }), SOUND_LINE, MUSIC_LINE].join('\n\n');
}
