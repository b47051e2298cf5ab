/*
 * Writes the user message of a rewrite as plain lines: the outline, the video's parameters, the
 * materials and the rules for naming them. The layout is common to both purposes, and the wording
 * that differs is looked up in one table by specialization. Tags and mentions come from the same
 * helpers as in the local rewrite, so a reference keeps its number in either prompt.
 */
import type { CreativeState } from '../creative-state.ts';
import {
  characterMapping,
  formatCharacterReferenceName,
  formatProductReferenceName,
  getReferenceNames,
  MEDIA_KINDS,
  productMapping,
  type ReferenceAsset,
} from '../references.ts';
import {
  easyVideoSpecializations,
  getEasyVideoModeLabel,
  getEasyVideoRatioLabel,
  resolveEasyVideoMode,
  type Specialization,
} from '../video-parameters.ts';
import { mediaMention, type RewriteBrief, referenceTag } from './rewrite-brief.ts';

interface Wording {
  /**
   * `index` counts from 0 within the reference's own kind; the labels add 1.
   */
  materialLabel(reference: ReferenceAsset, index: number): string;
  /**
   * Called only with at least one picture; ruleLines leaves it out otherwise.
   */
  pictureRule(pictures: ReferenceAsset[]): string;
  /** `allowed` lists the purpose's mentions in parentheses, or is empty. */
  modeRule(allowed: string): string;
}

const WORDINGS: Record<Specialization, Wording> = {
  product: {
    // Only a picture carries a product name. A clip is identified by its tag alone, such as <Video
    // 1>.
    materialLabel({ type, productName }, index) {
      const tag = referenceTag(type, index + 1);
      return type === 'image' ? `${tag}（@${formatProductReferenceName(productName, index)}）` : tag;
    },
    pictureRule: (pictures) =>
      `商品引用规则：${productMapping(pictures, '=')}。` +
      '输出需保留 @商品名称，不得改变受保护的商品特征，也不得虚构参考图中不存在的结构、接口、Logo 或包装文字。',
    modeRule: (allowed) =>
      `模式隔离规则：当前是商品专用。只允许引用本次商品素材${allowed}；禁止引用人物昵称、人物身份映射或任何人物专用素材。`,
  },
  character: {
    // The early return also narrows the type, as mediaMention accepts only video and audio. A
    // picture is introduced by its nickname, with its number given after it.
    materialLabel({ type, nickname }, index) {
      if (type !== 'image') return mediaMention(type, index + 1);
      return `@${formatCharacterReferenceName(nickname, index)}（对应参考图片 ${index + 1}）`;
    },
    pictureRule: (pictures) =>
      `人物引用规则：${characterMapping(pictures)}。` +
      '输出必须原样保留这些 @人物昵称，不得改名、合并或交换人物身份；未在情节中使用的人物不必强行加入。',
    modeRule: (allowed) =>
      `模式隔离规则：当前是人物专用。只允许引用本次人物素材${allowed}；禁止引用商品名称、商品映射或任何商品专用素材。`,
  },
};

function materialLines({ selected, specialization }: RewriteBrief): string[] {
  const { materialLabel } = WORDINGS[specialization];
  // Walks the kinds in the order of MEDIA_KINDS and restarts the index in each, so the printed
  // order is also the numbering that the system prompt tells the model to follow.
  const lines = MEDIA_KINDS.flatMap((kind) =>
    selected[kind].map((reference, index) => `${materialLabel(reference, index)}：${reference.name}`),
  );
  if (lines.length === 0) return ['当前没有上传参考素材。'];
  return ['已上传参考素材，请无感结合素材思考，并在提示词中明确标注用途：', ...lines];
}

function ruleLines({ selected: { image }, specialization }: RewriteBrief): string[] {
  const { pictureRule, modeRule } = WORDINGS[specialization];
  // Without pictures there are no names to map or allow, even if clips are present. The mode rule
  // still goes out, with no parentheses, to keep the other purpose's material away.
  if (image.length === 0) return [modeRule('')];
  return [pictureRule(image), modeRule(`（${getReferenceNames(image, specialization).join('、')}）`)];
}

/** The user message of a rewrite: the outline, the video's parameters and what the references are. */
export function buildVideoPromptRewriteUserPrompt(brief: RewriteBrief, state: CreativeState): string {
  // Only the ends of the outline are trimmed; its inner line breaks stay. An outline of nothing
  // but spaces is replaced by a request to work from the template. The empty strings become the
  // blank lines between the blocks.
  return [
    '用户原始提示词：',
    brief.originalPrompt.trim() || '请基于当前模板生成一个可直接用于视频生成的提示词。',
    '',
    '当前视频参数：',
    `模板：${state.selectedIxuTemplate}`,
    `用途：${easyVideoSpecializations[brief.specialization].label}`,
    `生成方式：${getEasyVideoModeLabel(resolveEasyVideoMode(brief.selected))}`,
    `时长：${state.easyVideoDurationSeconds} 秒`,
    `画幅：${getEasyVideoRatioLabel(state.easyVideoRatio)}`,
    `分辨率：${state.resolutionLabel}`,
    '',
    ...materialLines(brief),
    ...ruleLines(brief),
    '',
    '请直接输出一条可用的视频生成提示词，覆盖用户原提示词。',
  ].join('\n');
}
