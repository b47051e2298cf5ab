/*
 * Draws the launcher button and tells a click from a drag on the same element. Pointer events fill
 * `drag` and move the launcher through `placement`; the browser's click follows the release, and
 * `suppressClick` carries the verdict from one to the other. Arrow keys move the button without
 * any gesture.
 */
import { type KeyboardEvent, type MouseEvent, type PointerEvent, useRef } from 'react';
import { entryOf } from '../domain/tables.ts';
import { arrowSteps, moved, offsetFrom, type Point } from './geometry.ts';
import type { AssistantTexts } from './texts.ts';
import type { Placement } from './use-placement.ts';

/**
 * The distance must exceed this: an offset of (4, 4) is about 5.7 and stays a click, (5, 4) is
 * about 6.4 and drags.
 */
const DRAG_THRESHOLD = 6;

interface Drag {
  start: Point;
  /**
   * The launcher's place at the press. Moves add the whole offset to it, so rounding or repeated
   * events do not add up.
   */
  position: Point;
  moved: boolean;
  pointerId: number;
}

interface Props {
  texts: AssistantTexts;
  placement: Placement;
  open: boolean;
  onToggle: () => void;
  onClose: () => void;
}

export function releasePointer({ currentTarget, pointerId }: PointerEvent): void {
  // Releasing a pointer that is no longer active would throw, hence the test first.
  if (currentTarget.hasPointerCapture(pointerId)) currentTarget.releasePointerCapture(pointerId);
}

/** The floating button that opens the assistant. */
export function Launcher({ texts, placement, open, onToggle, onClose }: Props) {
  // The host replays a whole drag inside one update, so the gesture cannot live in state.
  const drag = useRef<Drag>(undefined);
  const suppressClick = useRef(false);
  const position = placement.launcher;

  function onPointerDown(event: PointerEvent): void {
    if (event.button !== 0) return;
    const { clientX, clientY, pointerId } = event;
    suppressClick.current = false;
    drag.current = { start: { x: clientX, y: clientY }, position, moved: false, pointerId };
    // Capture keeps the moves coming to the button when the pointer runs ahead of it.
    event.currentTarget.setPointerCapture(pointerId);
  }

  function onPointerMove(event: PointerEvent): void {
    const gesture = drag.current;
    // Also ends here when no gesture is under way, since undefined equals no pointer id; a second
    // finger is ignored.
    if (gesture?.pointerId !== event.pointerId) return;
    const offset = offsetFrom(gesture.start, event);
    // Once set it stays set, so a drag that returns to its start is still a drag and not a click.
    gesture.moved ||= Math.hypot(offset.x, offset.y) > DRAG_THRESHOLD;
    if (!gesture.moved) return;
    suppressClick.current = true;
    placement.moveLauncher(moved(gesture.position, offset));
  }

  function onPointerUp(event: PointerEvent): void {
    if (drag.current?.pointerId !== event.pointerId) return;
    suppressClick.current = drag.current.moved;
    drag.current = undefined;
    releasePointer(event);
  }

  function onPointerCancel(): void {
    // A cancelled gesture must not open the panel; the next press clears the flag.
    drag.current = undefined;
    suppressClick.current = true;
  }

  /** The click that ends a drag is swallowed; one made with the keyboard has no detail count and never is. */
  function onClick(event: MouseEvent): void {
    if (event.detail !== 0 && suppressClick.current) suppressClick.current = false;
    else onToggle();
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Escape') onClose();
    const step = entryOf(arrowSteps, event.key);
    if (!step) return;
    // Keeps the arrow key from scrolling the page as well.
    event.preventDefault();
    placement.moveLauncher(moved(position, step));
  }

  return (
    <button
      ref={placement.launcherElement}
      type="button"
      className="mlm-assistant-launcher"
      style={{ left: position.x, top: position.y }}
      aria-label={texts.name}
      aria-expanded={open}
      aria-controls="mlm-assistant-panel"
      title={texts.launcherHint}
      {...{ onPointerDown, onPointerMove, onPointerUp, onPointerCancel, onClick, onKeyDown }}
    >
      <span aria-hidden="true">✦</span> {texts.name}
    </button>
  );
}
