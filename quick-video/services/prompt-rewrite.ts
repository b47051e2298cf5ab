/** Has the platform's chat route turn an outline into a prompt, and falls back on the client's own when it will not. */

import { cutText } from '#runtime/text.ts';
import { jsonBody } from '#runtime/web/json-body.ts';
import { withTimeLimit } from '#runtime/web/time-limit.ts';
import { creative } from '../domain/creative-state.ts';
import { chatAnswerText, sanitizeVideoPromptOutput } from '../domain/rewrite/chat-answer.ts';
import { buildLocalVideoPromptRewrite } from '../domain/rewrite/local-rewrite.ts';
import type { RewriteBrief } from '../domain/rewrite/rewrite-brief.ts';
import { buildVideoPromptRewriteSystemText } from '../domain/rewrite/system-prompt.ts';
import { buildVideoPromptRewriteUserPrompt } from '../domain/rewrite/user-prompt.ts';
import type { Specialization } from '../domain/video-parameters.ts';
import { getWebsiteLocale } from '../locale/locale.ts';
import { account, appFetch } from './account.ts';
import { resolveChatApiConfig } from './chat-config.ts';
import { buildReferenceImageParts, type ImagePart } from './reference-data.ts';

/**
 * `usedFallback` is true only when the prompt was built locally because no stage gave one.
 */
interface RewriteResult {
  prompt: string;
  usedFallback: boolean;
}

/**
 * Limits one try, not the whole rewrite. Two stages of two tries can spend four of these and two
 * pauses, about 241 seconds, before the local prompt is used.
 */
const TRY_TIMEOUT_MS = 60_000;
const RETRY_PAUSE_MS = 450;
const QUOTED_BODY_LENGTH = 120;

/**
 * Stands for an answer outside 200-299. Its own class lets the retry decision tell it from
 * failures that carry no status, such as a timeout.
 */
class ChatRefusal extends Error {
  constructor(
    readonly status: number,
    body: string,
  ) {
    // An empty body adds nothing to the message; otherwise a colon and the shortened body follow.
    super(`提示词重构服务暂时不可用${body && `：${cutText(body, QUOTED_BODY_LENGTH)}`}`);
  }
}

/** A request that the route or the account refuses would be refused again; a busy route or a lost answer may pass. */
function isRetryablePromptRewriteError(failure: unknown): boolean {
  // Timeouts, network failures and answers without usable text come here. An invalidated account
  // never becomes active again, so a second try could not succeed.
  if (!(failure instanceof ChatRefusal)) return account.accountCacheActive();
  // A 400 or 403 ends the stage at once, while 408, 429 and 503 get the second try.
  return failure.status === 408 || failure.status === 429 || failure.status >= 500;
}

function waitForPromptRewriteRetry(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, RETRY_PAUSE_MS));
}

async function askChat(endpoint: string, body: BodyInit): Promise<string> {
  const response = await withTimeLimit(TRY_TIMEOUT_MS, (signal) =>
    appFetch(endpoint, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body, signal }),
  );
  if (!response.ok) throw new ChatRefusal(response.status, await response.text());
  const prompt = sanitizeVideoPromptOutput(chatAnswerText(await response.json()));
  // An answer that is cleaned down to nothing counts as a failure, so it is tried again instead of
  // being returned as an empty prompt.
  if (!prompt) throw new Error('提示词重构没有返回有效内容。');
  return prompt;
}

/** One stage: at most two tries with the same body. */
async function requestVideoPromptRewrite(textPrompt: string, imageParts: ImagePart[], specialization: Specialization) {
  const { endpoint, model } = resolveChatApiConfig();
  // Without pictures the content is a plain string; with two pictures it is a list of three parts,
  // the text first.
  const content = imageParts.length > 0 ? [{ type: 'text', text: textPrompt }, ...imageParts] : textPrompt;
  const messages = [
    { role: 'system', content: buildVideoPromptRewriteSystemText(specialization, getWebsiteLocale()) },
    { role: 'user', content },
  ];
  const body = jsonBody({ model, stream: false, messages });

  try {
    // The `await` matters: a bare `return` would let the rejection pass this `catch`, and there
    // would be no second try.
    return await askChat(endpoint, body);
  } catch (failure) {
    if (!isRetryablePromptRewriteError(failure)) throw failure;
    await waitForPromptRewriteRetry();
    // A second failure goes to the caller whatever its kind.
    return askChat(endpoint, body);
  }
}

/** Asks with the pictures, then without them. Fails only when a picture cannot be read. */
export async function rewriteVideoPromptWithAi(brief: RewriteBrief): Promise<RewriteResult> {
  const textPrompt = buildVideoPromptRewriteUserPrompt(brief, creative);
  const imageParts = await buildReferenceImageParts(brief.selected.image);

  // Two stages with pictures, one without, since a second would only repeat the same request.
  const stages = imageParts.length > 0 ? [imageParts, []] : [[]];
  for (const parts of stages) {
    // A failed stage becomes undefined and the loop goes on, so even a 400, which is not retried,
    // still leads from the stage with pictures to the one without.
    const prompt = await requestVideoPromptRewrite(textPrompt, parts, brief.specialization).catch(() => undefined);
    if (prompt) return { prompt, usedFallback: false };
  }
  return { prompt: buildLocalVideoPromptRewrite(brief, creative), usedFallback: true };
}
