/*
 * Draws the question form on top of a conversation whose draft, busy flag and text box reference
 * are held by its caller. The button and the Enter key both end in `conversation.send`.
 */
import { type KeyboardEvent, type SyntheticEvent, useEffect } from 'react';
import { Button } from '../kit/controls.tsx';
import { MAX_QUESTION_LENGTH } from './history.ts';
import type { AssistantTexts } from './texts.ts';
import type { Conversation } from './use-conversation.ts';

export function Composer({ texts, conversation }: { texts: AssistantTexts; conversation: Conversation }) {
  const { draft, busy, questionBox } = conversation;

  // The box is disabled while an answer is awaited and cannot hold the focus then, so it is
  // focused again once `busy` falls, and also on the first display.
  useEffect(() => {
    if (!busy) questionBox.current?.focus();
  }, [busy]);

  // Preventing the default stops the form from loading a new page, and stops Enter from adding a
  // line break.
  function submit(event: SyntheticEvent): void {
    event.preventDefault();
    void conversation.send();
  }

  function onKeyDown(event: KeyboardEvent): void {
    // Shift+Enter stays a line break, and an Enter that confirms an input method's candidate must
    // not send a half-written question.
    if (event.key === 'Enter' && !event.shiftKey && !event.nativeEvent.isComposing) submit(event);
  }

  return (
    <form className="mlm-assistant-composer" onSubmit={submit}>
      <textarea
        ref={questionBox}
        rows={3}
        maxLength={MAX_QUESTION_LENGTH}
        value={draft}
        disabled={busy}
        aria-label={texts.question}
        placeholder={texts.placeholder}
        onChange={(event) => conversation.setDraft(event.target.value)}
        onKeyDown={onKeyDown}
      />
      <small>{`${draft.length}/${MAX_QUESTION_LENGTH} · ${texts.newLineHint}`}</small>
      <Button tone="primary" type="submit" disabled={busy || !draft.trim()}>
        {busy ? texts.answering : texts.send}
      </Button>
    </form>
  );
}
