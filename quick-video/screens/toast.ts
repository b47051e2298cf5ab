/*
 * Shows one short message at a time in a shared status element and hides it after 2.2 seconds.
 */
import { html } from '#runtime/markup.ts';

const TOAST_MS = 2200;

export const toastMarkup = html`<div id="toast" class="toast" role="status"></div>`;

let hiding: ReturnType<typeof setTimeout> | undefined;

export function showToast(message: string): void {
  const toast = document.getElementById('toast');
  if (!toast) return;
  toast.textContent = message;
  toast.classList.add('active');
  // Otherwise the timer of an earlier message would hide this one too soon.
  clearTimeout(hiding);
  hiding = setTimeout(() => toast.classList.remove('active'), TOAST_MS);
}
