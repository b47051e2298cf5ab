/*
 * Keeps the state of the chat and sends its questions to the assistant API. Sending moves the
 * draft into the messages at once, then either appends the answer or, on failure, puts messages
 * and draft back and sets the error. The activeRequest ref is the lock that send and reset check,
 * while busy tells the components to show the wait.
 */
import { useEffect, useRef, useState } from 'react';
import { api } from '../api/api.ts';
import type { AssistantMessage } from '../api/operations/assistant.ts';
import { failureText } from '../kit/failure.ts';
import { historyOf, MAX_QUESTION_LENGTH } from './history.ts';

interface Options {
  tenantId: string;
  /** Only while the questions concern one project. */
  projectId?: string;
  failureFallback: string;
}

export type Conversation = ReturnType<typeof useConversation>;

/** The questions and answers, held in memory only. One question is in flight at a time. */
export function useConversation({ tenantId, projectId, failureFallback }: Options) {
  const [messages, setMessages] = useState<AssistantMessage[]>([]);
  const [draft, setDraft] = useState('');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  // A ref and not state, because send must see the lock at once: two calls before the next render
  // would otherwise both go out.
  const activeRequest = useRef<AbortController>(undefined);
  const questionBox = useRef<HTMLTextAreaElement>(null);
  const focusQuestionBox = () => questionBox.current?.focus();

  // Unmounting aborts the request; send then finds its signal aborted and returns without touching
  // state.
  useEffect(() => () => activeRequest.current?.abort(), []);

  async function send(): Promise<void> {
    const question = draft.trim();
    if (!question || question.length > MAX_QUESTION_LENGTH || activeRequest.current) return;
    activeRequest.current = new AbortController();
    const { signal } = activeRequest.current;
    // Built on the messages of this render, which also serve as the value to go back to on
    // failure. This holds because reset is refused while the request runs.
    const asked: AssistantMessage[] = [...messages, { role: 'user', content: question }];
    setMessages(asked);
    setDraft('');
    setBusy(true);
    setError('');

    try {
      const answer = await api.mlmAssistant({ tenantId, projectId, messages: historyOf(asked) }, signal);
      if (signal.aborted) return;
      setMessages([...asked, { role: 'assistant', ...answer }]);
    } catch (failure) {
      if (signal.aborted) return;
      setMessages(messages);
      setDraft(question);
      setError(failureText(failure, failureFallback));
    }
    setBusy(false);
    activeRequest.current = undefined;
    focusQuestionBox();
  }

  // Refused during a request, since the answer is written together with the earlier messages and
  // would bring the emptied list back.
  function reset(): void {
    if (activeRequest.current) return;
    setMessages([]);
    setError('');
    suggest('');
  }

  /** Puts a text into the question box without sending it. */
  function suggest(text: string): void {
    setDraft(text);
    focusQuestionBox();
  }

  return { messages, draft, setDraft, busy, error, questionBox, send, reset, suggest };
}
