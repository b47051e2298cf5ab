/*
 * Posts a conversation to the assistant and passes its answer through `asRecord`. The caller may
 * hand in an abort signal to give up a question that is still running.
 */
import { request } from '../request.ts';
import { asRecord } from '../rows.ts';

export interface AssistantSource {
  id: string;
  label: string;
}

export interface AssistantAnswer {
  /** Markdown. */
  content?: string;
  sources?: AssistantSource[];
  /** The server answered from retrieved excerpts, not from the whole material. */
  excerpted?: boolean;
}

export interface AssistantMessage extends AssistantAnswer {
  role: 'user' | 'assistant';
}

export interface AssistantQuestion {
  tenantId: string;
  projectId?: string;
  /**
   * Only role and content are asked for; sources and the excerpt mark of earlier answers are not
   * part of a question.
   */
  messages: Required<Pick<AssistantMessage, 'role' | 'content'>>[];
}

export const assistantOperations = {
  mlmAssistant: (body: AssistantQuestion, signal?: AbortSignal) =>
    asRecord(
      request<AssistantAnswer | undefined>('/api/apps/business-model/mlm-assistant', {
        method: 'POST',
        body: JSON.stringify(body),
        signal,
      }),
    ),
};
