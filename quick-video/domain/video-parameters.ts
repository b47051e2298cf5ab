/** What a video is made for; it decides the model, the resolutions and what a reference picture stands for. */
export type Specialization = 'product' | 'character';
export type VideoMode = 'text' | 'image' | 'reference';
export type MediaKind = 'image' | 'video' | 'audio';

export interface Choice {
  value: string;
  label: string;
}

interface SpecializationFacts {
  label: string;
  modelLabel: string;
  description: string;
  /**
   * A fixed pair, standard before high, so code may rely on both being there and on their order.
   */
  resolutions: readonly [standard: Choice, high: Choice];
}

// The two models spell their resolutions differently, and each gets its own spelling.
export const easyVideoSpecializations: Record<Specialization, SpecializationFacts> = {
  product: {
    label: '商品专用',
    modelLabel: 'MiniMax H3',
    description: '商品展示、广告镜头与批量目录视频',
    resolutions: [
      { value: '768P', label: '标清' },
      { value: '2K', label: '高清' },
    ],
  },
  character: {
    label: '人物专用',
    modelLabel: 'Seedance 2.0 Mini',
    description: '人物一致性、对白、声音与多素材参考',
    resolutions: [
      { value: '480p', label: '标清' },
      { value: '720p', label: '高清' },
    ],
  },
};

export const SPECIALIZATIONS: readonly Specialization[] = ['product', 'character'];
export const ADAPTIVE_RATIO = 'adaptive';
export const DURATION_SECONDS = { min: 4, max: 15 };

const FIXED_RATIOS = ['9/16', '16/9', '1/1', '21/9', '4/3', '3/4'] as const;
/**
 * Puts the adaptive choice first, ahead of the same fixed ratios.
 */
const easyVideoRatios = [ADAPTIVE_RATIO, ...FIXED_RATIOS] as const;

const MODE_LABELS: Record<VideoMode, string> = { text: '文生视频', image: '图生视频', reference: '参考生视频' };

/**
 * Derives the mode from what is attached, so it is not stored and cannot disagree with the
 * references. A list that is left out counts as empty.
 */
export function resolveEasyVideoMode({
  image = [],
  video = [],
  audio = [],
}: Partial<Record<MediaKind, readonly unknown[]>>): VideoMode {
  // Any clip decides for reference, whatever the pictures. Two pictures still serve as first and
  // last frame; a third has no such place, so three pictures mean reference as well.
  if (video.length > 0 || audio.length > 0 || image.length > 2) return 'reference';
  return image.length > 0 ? 'image' : 'text';
}

export function getEasyVideoModeLabel(mode: VideoMode): string {
  return MODE_LABELS[mode];
}

/** A product video that starts from one or two pictures takes its frame from them. */
export function isRatioLocked(specialization: Specialization, mode: VideoMode): boolean {
  return specialization === 'product' && mode === 'image';
}

/**
 * The return type promises at least one entry, so a caller can take the first without checking for
 * undefined.
 */
export function getEasyVideoRatioOptions(
  specialization: Specialization,
  mode: VideoMode,
): readonly [string, ...string[]] {
  // This test has to come first: the line below would offer a product in image mode the full list.
  if (isRatioLocked(specialization, mode)) return [ADAPTIVE_RATIO];
  // Only a product video made from text alone goes without the adaptive choice. Character videos
  // get it in each mode, including text.
  return specialization === 'product' && mode === 'text' ? FIXED_RATIOS : easyVideoRatios;
}

export function getEasyVideoRatioLabel(ratio: string): string {
  return ratio === ADAPTIVE_RATIO ? '智能适配' : ratio;
}

export function getEasyVideoResolutionLabel(specialization: Specialization, resolution: string): string {
  const { resolutions } = easyVideoSpecializations[specialization];
  // The lookup is limited to the given purpose. "720p" is 高清 for a character, but has no entry for
  // a product and comes back unchanged.
  return resolutions.find(({ value }) => value === resolution)?.label ?? resolution;
}

/** The ratio as the video service spells it. */
export function mapVideoAspectRatio(ratio: string): string {
  // "16/9" becomes "16:9", while "adaptive" has no slash and passes through. An empty ratio is
  // sent as adaptive.
  return ratio.replace('/', ':') || ADAPTIVE_RATIO;
}

/**
 * Turns whatever was entered into whole seconds from 4 to 15: "7.6" gives 8 and 20 gives 15.
 */
export function clampDuration(entered: string | number): number {
  // Text that is no number gives NaN, which like 0 and an empty entry falls back to the minimum.
  // Without this NaN would pass through Math.min and Math.max unchanged.
  const seconds = Math.round(Number(entered) || DURATION_SECONDS.min);
  return Math.min(DURATION_SECONDS.max, Math.max(DURATION_SECONDS.min, seconds));
}
