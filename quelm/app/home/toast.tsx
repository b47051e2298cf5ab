/*
 * Shows one short message at a time: showToast replaces the present message and starts a timer of
 * 2.2 seconds, and the page draws Toast while a message is set.
 */
import { useState } from 'react';
import { classes } from '../../kit/classes.ts';

const TOAST_MS = 2200;

export interface ToastMessage {
  text: string;
  failed?: boolean;
}

/** Every timer takes down whichever toast is showing when it fires. */
export function useToast() {
  const [toast, setToast] = useState<ToastMessage>();

  function showToast(message: ToastMessage): void {
    setToast(message);
    setTimeout(() => setToast(undefined), TOAST_MS);
  }

  return { toast, showToast };
}

/**
 * Leaving `failed` out counts as success.
 */
export function Toast({ text, failed }: ToastMessage) {
  return (
    <div className={classes('toast', failed && 'failed')} role="status">
      <i>{failed ? '!' : '✓'}</i>
      <span>{text}</span>
    </div>
  );
}
