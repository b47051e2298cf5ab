/*
 * Frames any content as a modal window with a backdrop, a header and a close button. It keeps no
 * open state: the parent shows it by rendering it, and has to stop rendering it when `onClose` is
 * called.
 */
import type { ReactNode } from 'react';

interface Props {
  /** The id of the heading among the children that names the dialog. */
  headingId: string;
  eyebrow: string;
  subject: string;
  closeLabel: string;
  onClose(): void;
  /**
   * When left out, a press on the backdrop does nothing.
   */
  closesOnBackdrop?: boolean;
  children: ReactNode;
}

/**
 * Presses inside the window bubble up to the backdrop, so `target` is compared with
 * `currentTarget` to close only for a press on the backdrop itself. Listening for mouse down also
 * keeps the window open when a drag, such as selecting text, starts inside and ends outside.
 */
export function Dialog({ headingId, eyebrow, subject, closeLabel, onClose, closesOnBackdrop, children }: Props) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for the close button
    <div
      className="dialog-backdrop"
      role="presentation"
      onMouseDown={closesOnBackdrop ? (event) => event.target === event.currentTarget && onClose() : undefined}
    >
      <section className="dialog card" role="dialog" aria-modal="true" aria-labelledby={headingId}>
        <header className="record-header">
          <div>
            <span className="eyebrow">{eyebrow}</span>
            <strong>{subject}</strong>
          </div>
          <button type="button" className="dialog-close" aria-label={closeLabel} onClick={onClose}>
            ×
          </button>
        </header>
        {children}
      </section>
    </div>
  );
}
