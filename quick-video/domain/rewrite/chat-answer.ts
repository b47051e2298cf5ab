import { firstText, memberAt } from '../loose-json.ts';

const FENCED_BLOCK = /```[a-z]*([\s\S]*?)```/gi;
const MODEL_NAME = /seedance(\s*2\.?0)?/gi;
const LEADING_LABEL = /^\s*(视频提示词|提示词|重构后的提示词|输出)\s*[:：]\s*/;

/** Strips what a chat model wraps around a prompt, and what the user should not read in one. */
export function sanitizeVideoPromptOutput(answer: string): string {
  return answer
    .replace(FENCED_BLOCK, '$1')
    .replace(MODEL_NAME, '视频生成模型')
    .replaceAll('生成图片', '生成视频')
    .replaceAll('图片生成', '视频生成')
    .replace(LEADING_LABEL, '')
    .trim();
}

export function chatAnswerText(body: unknown): string {
  const choice = memberAt(body, 'choices', 0);
  return firstText(
    memberAt(choice, 'message', 'content'),
    memberAt(choice, 'delta', 'content'),
    memberAt(body, 'output_text'),
    memberAt(body, 'content'),
  );
}
