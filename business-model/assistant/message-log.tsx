/*
 * Renders the running chat: a welcome with suggestions while there are no messages, then the
 * messages in order, then a status line while an answer is awaited. MessageLog reads messages and
 * busy from the conversation it is given and holds no state of its own. A click on a suggestion
 * goes back through conversation.suggest, which only fills the question box. Questions are shown
 * as plain text, while answers pass through renderChatMarkdown.
 */
import { useEffect, useMemo, useRef } from 'react';
import type { AssistantMessage } from '../api/operations/assistant.ts';
import { renderChatMarkdown } from './markdown.ts';
import type { AssistantTexts } from './texts.ts';
import type { Conversation } from './use-conversation.ts';

export function MessageLog({ texts, conversation }: { texts: AssistantTexts; conversation: Conversation }) {
  const { messages, busy } = conversation;
  const log = useRef<HTMLDivElement>(null);

  // Busy is a dependency too, because the reading line adds height at the bottom without being a
  // message.
  useEffect(() => {
    if (log.current) log.current.scrollTop = log.current.scrollHeight;
  }, [messages, busy]);

  return (
    <div ref={log} className="mlm-assistant-log" role="log" aria-live="polite" aria-busy={busy}>
      {messages.length === 0 && (
        <div className="mlm-assistant-welcome">
          <p>{texts.welcome}</p>
          {texts.suggestions.map((suggestion) => (
            <button key={suggestion} type="button" onClick={() => conversation.suggest(suggestion)}>
              {suggestion}
            </button>
          ))}
        </div>
      )}
      {messages.map((message, place) => (
        <Message key={place} texts={texts} message={message} />
      ))}
      {busy && <p role="status">{texts.reading}</p>}
    </div>
  );
}

function Message({ texts, message }: { texts: AssistantTexts; message: AssistantMessage }) {
  const { role, content, excerpted } = message;
  // The value may be absent or not an array. Both count as no sources, so the length check below
  // holds and the details block is left out.
  const sources = Array.isArray(message.sources) ? message.sources : [];
  const isQuestion = role === 'user';

  return (
    <article className={`mlm-assistant-message ${isQuestion ? 'user' : 'assistant'}`}>
      <small>{isQuestion ? texts.you : texts.name}</small>
      {isQuestion ? <p>{content}</p> : <Answer markdown={content} />}
      {sources.length > 0 && (
        <details>
          <summary>{`${texts.references} (${sources.length})`}</summary>
          <ul>
            {sources.map((source, place) => (
              <li key={place} title={source.id}>
                {source.label}
              </li>
            ))}
          </ul>
        </details>
      )}
      {excerpted === true && <small>{texts.excerpted}</small>}
    </article>
  );
}

function Answer({ markdown }: { markdown?: string }) {
  // Tied to the markdown text, so a rerender of the log, as when busy flips, reuses the HTML of
  // the older answers.
  const html = useMemo(() => renderChatMarkdown(markdown), [markdown]);
  // Safe as raw HTML: the renderer escapes all of its input
  return <div className="chat-markdown" dangerouslySetInnerHTML={{ __html: html }} />;
}
