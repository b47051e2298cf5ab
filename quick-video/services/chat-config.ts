import { chatEndpoint } from '../settings.ts';

interface AiApiProvider {
  id: string;
  label: string;
  capability: 'chat' | 'image' | 'image-edit' | 'video';
  /** Absent where the platform chooses the model. */
  model?: string;
}

/** The platform's AI services. The client reaches them through platform routes only, never through their gateway. */
const aiApiProviders: readonly [AiApiProvider, ...AiApiProvider[]] = [
  { id: 'ixu-chat', label: '对话', capability: 'chat', model: 'openai/gpt-5.6-terra' },
  { id: 'ixu-image', label: '图片生成', capability: 'image' },
  { id: 'ixu-image-edit', label: '图片编辑', capability: 'image-edit' },
  { id: 'ixu-video', label: '视频生成', capability: 'video' },
];

export function resolveChatApiConfig() {
  const { model } = aiApiProviders.find(({ capability }) => capability === 'chat') ?? aiApiProviders[0];
  return { endpoint: chatEndpoint, model };
}
