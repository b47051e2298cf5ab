import { getProductGroups, getSubjectNames, type ReferenceSet } from '../references.ts';
import type { MediaKind, Specialization } from '../video-parameters.ts';

/** What a rewrite is asked for. It is fixed when the rewrite starts, whatever the user switches to afterwards. */
export interface RewriteBrief {
  originalPrompt: string;
  selected: ReferenceSet;
  specialization: Specialization;
}

const TAG_WORDS: Record<MediaKind, string> = { image: 'Picture', video: 'Video', audio: 'Audio' };

/** How a product prompt names a reference; `number` counts within its kind, from 1. */
export function referenceTag(kind: MediaKind, number: number): string {
  return `<${TAG_WORDS[kind]} ${number}>`;
}

/** How a character prompt names a reference that is no picture. */
export function mediaMention(kind: 'video' | 'audio', number: number): string {
  return `@${kind === 'video' ? '视频' : '音频'}${number}`;
}

/** What is rewritten in place of an empty outline; without any picture there is nothing to start from. */
export function startingIdea({ image }: ReferenceSet, specialization: Specialization, template: string): string {
  if (image.length === 0) return '';
  if (specialization === 'character') {
    const mentions = getSubjectNames(image, 'character').map((nickname) => `@${nickname}`);
    return `以${mentions.join('、')}为主要人物，基于“${template}”模板设计一段完整的视频情节。`;
  }
  const products = getProductGroups(image);
  const lead = products.find(({ primary }) => primary) ?? products[0];
  return `以@${lead?.name}为主商品，基于“${template}”模板设计一支完整的商业展示视频。`;
}
