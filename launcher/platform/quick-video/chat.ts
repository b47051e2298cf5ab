/*
 * Answers the video client's chat requests with a video prompt assembled from fixed phrases and
 * the user's own words. The route takes the last user message, flattens it to text, pulls the
 * outline and the labelled parameters out of it, and wraps the result in a chat completion shape.
 * It keeps no state between requests.
 */
import type { PlatformContext } from '../context.ts';
import { ensure } from '../refusal.ts';
import { APP_ROOT, signedInRoutes } from './signed-in.ts';

interface ChatMessage {
  role: string;
  content: string | { text?: string }[];
}

const PATH = `${APP_ROOT}/ai/chat`;

function textOf({ content }: ChatMessage): string {
  // Content may be a list of parts; those without text, such as pictures, add an empty string.
  return typeof content === 'string' ? content : content.map(({ text = '' }) => text).join('');
}

/** No model stands behind this: it dresses the user's outline in the shape that a real answer has. */
function promptFor(request: string): string {
  // The outline is the text between the two headings. If either heading is missing, the whole
  // request serves as the outline.
  const outline = /用户原始提示词：\n([\s\S]*?)\n\n当前视频参数：/.exec(request)?.[1] ?? request;
  // Reads one labelled line: 时长：8秒 gives 8秒, and a missing label gives an empty string. The name
  // goes into the pattern unescaped, so it must hold no regex characters.
  const fact = (name: string) => new RegExp(`^${name}：(.*)$`, 'm').exec(request)?.[1] ?? '';
  const format = `${fact('时长')}，${fact('画幅')}画幅，${fact('分辨率')}，${fact('模板')}风格。`;

  if (fact('用途') === '人物专用') {
    return `${outline} ${format}开场中景跟拍，交代人物与环境；随后镜头推近，动作与情绪逐步展开；结尾特写定格。环境声清晰，配乐渐强后收束。`;
  }
  const anchor = request.includes('<Picture 1>') ? '商品外观以 <Picture 1> 为准，' : '';
  return [
    `integrated_multimodal_description: [Shot 1] ${outline} ${format}${anchor}柔和侧光扫过表面，镜头缓慢环绕后推近定格。`,
    'overall_soundscape: 安静的室内底噪，伴随轻微的触碰声。',
    'non_diegetic_music: 舒缓的电子钢琴，中速，结尾渐弱。',
  ].join('\n\n');
}

export function chatRoute(context: PlatformContext) {
  return signedInRoutes(context, PATH).post(PATH, async (c) => {
    const { model, messages } = await c.req.json<{ model?: string; messages?: ChatMessage[] }>();
    const request = messages?.findLast(({ role }) => role === 'user');
    ensure(model && request, '缺少模型或用户消息', 400);
    return c.json({ model, choices: [{ message: { role: 'assistant', content: promptFor(textOf(request)) } }] });
  });
}
