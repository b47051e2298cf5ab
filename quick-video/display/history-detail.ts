/** Building the history page anew closes the detail that is open; this opens it again before the user sees that. */
import { isEasyVideoHistoryRoute } from '../screens/routes.ts';

const DETAIL = 'data-video-history-detail';
const OPEN = 'data-video-history-open';
const CLOSE = 'data-video-history-close';

let openedJob = '';

export function noteHistoryClick(element: Element): void {
  const opener = element.closest(`[${OPEN}]`);
  if (opener) openedJob = opener.getAttribute(OPEN) ?? '';
  else if (element.closest(`[${CLOSE}]`) || element.hasAttribute(DETAIL)) openedJob = '';
}

export function retainHistoryDetail(): void {
  if (!isEasyVideoHistoryRoute()) openedJob = '';
  if (!openedJob || !document.querySelector(`[${DETAIL}]`)?.hasAttribute('hidden')) return;

  const opener = [...document.querySelectorAll(`[${OPEN}]`)].find((button) => button.getAttribute(OPEN) === openedJob);
  if (opener) opener.dispatchEvent(new Event('click', { bubbles: true }));
  else openedJob = '';
}
