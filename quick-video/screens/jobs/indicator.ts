/** The floating link that shows a running job and leads to the history. The user may drag it anywhere. */
import { html } from '#runtime/markup.ts';
import { memberAt, parseJson } from '../../domain/loose-json.ts';
import { videoIndicatorPositionStorageKey } from '../../domain/storage-keys.ts';
import { progressPercent, type VideoJob } from '../../domain/video-job.ts';
import { accountStorage } from '../../services/account.ts';
import { readPreference, storePreference } from '../../services/preferences.ts';
import { redraw } from '../redraw.ts';
import { isEasyVideoHistoryRoute, ROUTES } from '../routes.ts';

/**
 * The offsets are the distance from the link's top left corner to the pointer where it went down.
 * Keeping them stops the link from jumping to the pointer.
 */
interface Drag {
  pointerId: number;
  offsetX: number;
  offsetY: number;
  moved: boolean;
}

const INDICATOR_ID = 'videoBackgroundIndicator';
const TITLE = '视频后台生成中';

/** The room that it keeps within the viewport, in pixels. */
const MARGIN = 8;
const ROOM = { width: 270, height: 46 };
/** A finger that moves no further than this at a time is tapping. */
const TREMOR = 1;

function place(indicator: HTMLElement, left: number, top: number): void {
  // In a window 1000 pixels wide the limit is 1000 - 270 - 8 = 722, so a left of 900 becomes 722
  // and one of -20 becomes 8. At a width of 280 the difference would be 2, and the margin of 8
  // takes over.
  const maxLeft = Math.max(MARGIN, innerWidth - ROOM.width - MARGIN);
  const maxTop = innerHeight - ROOM.height - MARGIN;
  indicator.style.left = `${Math.min(Math.max(MARGIN, left), maxLeft)}px`;
  indicator.style.top = `${Math.min(Math.max(MARGIN, top), maxTop)}px`;
  // A right or bottom set by a style sheet would otherwise compete with the new left and top.
  indicator.style.right = 'auto';
  indicator.style.bottom = 'auto';
}

function restoreVideoIndicatorPosition(indicator: HTMLElement): void {
  // With nothing stored, the text 'null' parses to `null`, so the entry is removed only when
  // parsing yields `undefined`.
  const stored = parseJson(readPreference(videoIndicatorPositionStorageKey) || 'null');
  if (stored === undefined) accountStorage.removeItem(videoIndicatorPositionStorageKey);
  const left = memberAt(stored, 'left');
  const top = memberAt(stored, 'top');
  // Placing limits the position again, so one stored in a larger window comes back into view.
  if (typeof left === 'number' && typeof top === 'number') place(indicator, left, top);
}

function bindVideoIndicatorDrag(indicator: HTMLElement): void {
  // Set from pressing to letting go. The handlers share it and ignore events of other pointers by
  // its id.
  let drag: Drag | undefined;

  function begin({ button, pointerId, clientX, clientY }: PointerEvent): void {
    // Accepts the main button or a touch. A second finger cannot take over a running drag.
    if (button !== 0 || (drag && drag.pointerId !== pointerId)) return;
    const { left, top } = indicator.getBoundingClientRect();
    drag = { pointerId, offsetX: clientX - left, offsetY: clientY - top, moved: false };
    indicator.dataset.dragMoved = 'false';
    indicator.classList.add('is-dragging');
    // With the capture, moves and the release reach the link even when the pointer has left it.
    indicator.setPointerCapture(pointerId);
  }

  function move({ pointerId, clientX, clientY, movementX, movementY }: PointerEvent): void {
    if (!drag || drag.pointerId !== pointerId) return;
    place(indicator, clientX - drag.offsetX, clientY - drag.offsetY);
    // Once set, it stays set for the whole drag: a single step of 2 pixels is enough, while steps
    // of 1 leave it unset.
    drag.moved ||= Math.abs(movementX) > TREMOR || Math.abs(movementY) > TREMOR;
  }

  function end({ pointerId }: PointerEvent): void {
    if (!drag || drag.pointerId !== pointerId) return;
    // Kept on the element because the click arrives after `drag` has been cleared.
    if (drag.moved) indicator.dataset.dragMoved = 'true';
    drag = undefined;
    indicator.classList.remove('is-dragging');
    indicator.releasePointerCapture(pointerId);
    const { left, top } = indicator.getBoundingClientRect();
    storePreference(videoIndicatorPositionStorageKey, JSON.stringify({ left, top }));
  }

  /** On some hosts letting go after a drag arrives as a click, which must not open the history. */
  function ignoreClickOfDrag(event: Event): void {
    if (indicator.dataset.dragMoved !== 'true') return;
    // Keeps the link from being followed. Resetting the mark lets the next click through, and
    // `begin` resets it too, for hosts that send no click after a drag.
    event.preventDefault();
    indicator.dataset.dragMoved = 'false';
  }

  indicator.dataset.dragBound = 'true';
  indicator.addEventListener('pointerdown', begin);
  indicator.addEventListener('pointermove', move);
  indicator.addEventListener('pointerup', end);
  indicator.addEventListener('pointercancel', end);
  indicator.addEventListener('click', ignoreClickOfDrag);
}

/** It stands outside the app root, so that rebuilding a page leaves it in place. */
function createIndicator(): HTMLElement {
  const indicator = document.createElement('a');
  indicator.id = INDICATOR_ID;
  indicator.className = 'job-indicator';
  indicator.href = ROUTES.history;
  indicator.setAttribute('aria-label', '查看后台视频生成进度');
  indicator.setAttribute('title', TITLE);
  document.body.append(indicator);
  restoreVideoIndicatorPosition(indicator);
  bindVideoIndicatorDrag(indicator);
  return indicator;
}

export function updateGlobalVideoJobIndicator(active: VideoJob | undefined): void {
  const indicator = document.getElementById(INDICATOR_ID);
  // The history shows the job itself, so the link is removed there. A later call builds a new one,
  // which takes its position from the storage.
  if (!active || isEasyVideoHistoryRoute()) {
    indicator?.remove();
    return;
  }
  // The badge has room for a figure, but not for a sentence.
  const progressClass = progressPercent(active) === undefined ? 'visually-hidden' : 'job-indicator-figure';
  // Redrawing an existing link changes its content and not the link itself, so its position, its
  // listeners and a running drag survive a progress update.
  redraw(
    indicator ?? createIndicator(),
    html`<span class="state-dot" aria-hidden="true"></span>
      <strong class="visually-hidden">${TITLE}</strong>
      <small class="${progressClass}">${active.progress || '鼠标悬停查看进度'}</small>`,
  );
}
