import type { AssistantMessage, AssistantQuestion } from '../api/operations/assistant.ts';
import { sumOf } from '../kit/lists.ts';

export const MAX_QUESTION_LENGTH = 4000;
const MAX_MESSAGES = 10;
const MAX_CHARACTERS = 24_000;

/** The recent part of a conversation that travels with a question. The question itself, the last message, always does. */
export function historyOf(messages: readonly AssistantMessage[]): AssistantQuestion['messages'] {
  const history = messages.slice(-MAX_MESSAGES).map(({ role, content }) => ({ role, content: content ?? '' }));
  const length = () => sumOf(history, ({ content }) => content.length);
  while (history.length > 1 && length() > MAX_CHARACTERS) history.shift();
  return history;
}
