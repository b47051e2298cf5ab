/*
 * Draws one corner button of the panel and turns pointer drags and arrow keys into calls of
 * placement.resize. A drag begins in onPointerDown, which fills the resizing ref shared through
 * the placement; moves read it, and release, cancel or lost capture clears it. The placement
 * clears it as well when the viewport changes, which ends a drag under way.
 */
import type { KeyboardEvent, PointerEvent } from 'react';
import { entryOf } from '../domain/tables.ts';
import { arrowSteps, type Direction, offsetFrom } from './geometry.ts';
import { releasePointer } from './launcher.tsx';
import type { AssistantTexts } from './texts.ts';
import type { Placement } from './use-placement.ts';

interface Props {
  texts: AssistantTexts;
  placement: Placement;
  direction: Direction;
}

export function ResizeHandle({ texts, placement, direction }: Props) {
  const { resizing, panel } = placement;

  function onPointerDown(event: PointerEvent<HTMLButtonElement>): void {
    if (event.button !== 0) return;
    const { clientX, clientY, pointerId, currentTarget } = event;
    event.preventDefault();
    event.stopPropagation();
    // Focus is set by hand so that the arrow keys work on the handle right after a press;
    // preventScroll keeps the page still.
    currentTarget.focus({ preventScroll: true });
    // Moves are measured from this start and this rectangle, not from the previous move, so limits
    // met on the way do not add up.
    resizing.current = { start: { x: clientX, y: clientY }, rect: panel, direction, pointerId };
    currentTarget.setPointerCapture(pointerId);
  }

  function onPointerMove(event: PointerEvent): void {
    const gesture = resizing.current;
    // Turns away moves without a gesture as well as those of a second pointer.
    if (gesture?.pointerId !== event.pointerId) return;
    event.preventDefault();
    placement.resize(gesture.rect, gesture.direction, offsetFrom(gesture.start, event));
  }

  function endGesture(): void {
    resizing.current = undefined;
  }

  function onPointerUp(event: PointerEvent): void {
    endGesture();
    releasePointer(event);
  }

  function onKeyDown(event: KeyboardEvent): void {
    const step = entryOf(arrowSteps, event.key);
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    // Starts from the present panel, unlike a drag, so repeated presses build on each other.
    placement.resize(panel, direction, step);
  }

  return (
    <button
      type="button"
      className={`mlm-assistant-resize ${direction < 0 ? 'top-left' : 'bottom-right'}`}
      aria-label={direction < 0 ? texts.resizeTopLeft : texts.resizeBottomRight}
      title={texts.resizeHint}
      {...{ onPointerDown, onPointerMove, onPointerUp, onKeyDown }}
      onPointerCancel={endGesture}
      onLostPointerCapture={endGesture}
    />
  );
}
