/*
 * Turns input reported by the host into changes and events on document elements. `applyInput`
 * stores values, selection and box; `dispatchInput` fires the event and then, for a click that no
 * listener prevented, does what a browser would do by itself: open a file picker, download, follow
 * a link or submit a form. The stored boxes are shared with the window module, which answers
 * `getBoundingClientRect` from them.
 */
import { host } from '../../../bridge.ts';
import { toBase64 } from '../../../services/bytes.ts';
import type { StyledEventData } from '../../../trees.ts';
import { isSubmitButton, writeInput } from '../../document/controls.ts';
import { blobAt } from '../../document/default-actions.ts';
import type { NodeTable } from '../../document/node-table.ts';
import { dispatchUserEvent } from '../../document/nodes.ts';

const FILE_INPUT = 'input[type="file"]';
const EVENT_DEFAULTS = { button: 0, key: '', ctrlKey: false, shiftKey: false, metaKey: false, altKey: false };

/** The box that the host last reported for each element. */
export const reportedBounds = new WeakMap<Element, NonNullable<StyledEventData['bounds']>>();

export function applyInput(element: Element, data: StyledEventData): void {
  const { bounds, selectionStart, selectionEnd } = data;
  writeInput(element, data);
  // Compared with undefined because 0 is a valid position, the start of the text.
  if (selectionStart !== undefined) Object.assign(element, { selectionStart });
  if (selectionEnd !== undefined) Object.assign(element, { selectionEnd });
  if (bounds) {
    const { x, y, width, height } = bounds;
    // A box at x 10, y 20 of 100 by 50 is stored with right 110 and bottom 70.
    reportedBounds.set(element, { left: x, top: y, right: x + width, bottom: y + height, ...bounds });
  }
}

function download(link: HTMLAnchorElement): void {
  const blob = blobAt(link.href);
  // A blob with a handle goes by that handle, a blob with bytes goes as base64, and any other
  // address is sent with null data.
  host('downloadMedia', {
    source: blob?.native ?? link.href,
    name: link.download || 'IXU-video.mp4',
    data: blob && !blob.native ? toBase64(blob.bytes) : null,
  });
}

function defaultClick(element: Element, nodes: NodeTable): void {
  // A click inside a label counts for the file input that the label contains.
  const picker = element.matches(FILE_INPUT) ? element : element.closest('label')?.querySelector(FILE_INPUT);
  const link = element.closest('a');
  if (picker) {
    const accept = picker.getAttribute('accept') || '*/*';
    host('pick', { id: nodes.idOf(picker), accept, multiple: picker.hasAttribute('multiple') });
  } else if (link?.hasAttribute('download')) {
    download(link);
  } else if (link) {
    if (link.href) location.assign(link.href);
  } else if (isSubmitButton(element)) {
    const form = element.closest('form');
    if (form) dispatchUserEvent(form, 'submit');
  }
}

export function dispatchInput(element: Element, type: string, data: StyledEventData, nodes: NodeTable): void {
  const event = dispatchUserEvent(element, type, { ...EVENT_DEFAULTS, ...data });
  if (type === 'click' && !event.defaultPrevented) defaultClick(element, nodes);
}
