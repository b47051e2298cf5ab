/*
 * Puts the assistant together: the launcher, and while it is open a non-modal dialog with the
 * scope choice, the log, the question box and, on desktop, two resize handles. The conversation
 * and the placement are created here, outside the part that opens and closes, so closing the panel
 * keeps the messages, the draft and the size. The chosen scope becomes the projectId that goes
 * with a question.
 */
import { type KeyboardEvent, useState } from 'react';
import type { Project } from '../domain/project.ts';
import { Button, Select } from '../kit/controls.tsx';
import { FaultBoundary } from '../kit/fault-boundary.tsx';
import { ErrorLine } from '../kit/messages.tsx';
import { Composer } from './composer.tsx';
import { Launcher } from './launcher.tsx';
import { MessageLog } from './message-log.tsx';
import { ResizeHandle } from './resize-handle.tsx';
import { assistantTexts } from './texts.ts';
import { useConversation } from './use-conversation.ts';
import { usePlacement } from './use-placement.ts';

type QuestionScope = 'project' | 'all';

/** The read-only assistant: a floating launcher, and the chat panel that it opens. */
export function MlmAssistant({ tenantId, project }: { tenantId: string; project?: Project }) {
  const texts = assistantTexts();
  const [open, setOpen] = useState(false);
  // Read on the first render only; afterwards only changeScope sets it.
  const [scope, setScope] = useState<QuestionScope>(project ? 'project' : 'all');
  const placement = usePlacement();
  // Undefined for the scope 'all', and also when the scope is 'project' but no project is given.
  // The Select goes by this value, so it shows 'all' in both cases.
  const projectId = scope === 'project' ? project?.id : undefined;
  const conversation = useConversation({ tenantId, projectId, failureFallback: texts.failure });
  const { busy } = conversation;
  const { x, y, width, height } = placement.panel;

  const scopeOptions = [
    ...(project ? [{ value: 'project', label: String(project.name) } as const] : []),
    { value: 'all', label: texts.allProjects } as const,
  ];

  // The conversation is emptied along with the change, so that answers about one scope are not
  // sent as history with questions about another. The reset does nothing while a request is in
  // flight; the Select is disabled during that time, which keeps the two steps together.
  function changeScope(chosen: QuestionScope): void {
    conversation.reset();
    setScope(chosen);
  }

  // Closing removes the panel and whatever had focus inside it, so focus is handed to the
  // launcher, where a keyboard user can go on.
  function close(): void {
    setOpen(false);
    placement.launcherElement.current?.focus();
  }

  // Key presses bubble up here from the fields inside the panel. Escape is stopped so that React
  // handlers further up do not act on the same press; other keys pass on.
  function onPanelKeyDown(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    close();
  }

  return (
    <div id="mlm-assistant-root">
      <Launcher texts={texts} placement={placement} open={open} onToggle={() => setOpen(!open)} onClose={close} />
      {open && (
        <section
          id="mlm-assistant-panel"
          className="mlm-assistant-panel"
          role="dialog"
          aria-modal={false}
          aria-labelledby="mlm-assistant-title"
          style={{ left: x, top: y, width, height }}
          onKeyDown={onPanelKeyDown}
        >
          <header className="mlm-assistant-header">
            <h2 id="mlm-assistant-title">{texts.name}</h2>
            <Button disabled={busy} onClick={conversation.reset}>
              {texts.newChat}
            </Button>
            <Button tone="icon" aria-label={texts.close} onClick={close}>
              ×
            </Button>
          </header>
          <div className="mlm-assistant-context">
            <Select
              label={texts.scope}
              aria-label={texts.scope}
              options={scopeOptions}
              value={projectId ? 'project' : 'all'}
              disabled={busy}
              onChange={changeScope}
            />
            <small>{texts.notice}</small>
          </div>
          <FaultBoundary subject={String(conversation.messages.length)} onRetry={conversation.reset}>
            <MessageLog texts={texts} conversation={conversation} />
          </FaultBoundary>
          <ErrorLine text={conversation.error} />
          <Composer texts={texts} conversation={conversation} />
          {placement.desktopResize && (
            <>
              <ResizeHandle texts={texts} placement={placement} direction={-1} />
              <ResizeHandle texts={texts} placement={placement} direction={1} />
            </>
          )}
        </section>
      )}
    </div>
  );
}
