import { useLayoutEffect, useRef } from 'react';
import type { RendererNode } from '#runtime/display/components/renderer-node.ts';

/** Nobody can have read a button any sooner: a tap that comes before this is the second half of a double tap. */
const DOUBLE_TAP_MS = 400;

/** The others, such as the loss of the focus, may come between the halves of a double tap. */
const DELIBERATE_INPUTS = new Set(['onClick', 'onChange', 'onKeyDown']);

/** A node and its ancestors, each with its position among the siblings of its type. */
type Place = { node: RendererNode; position: string }[];

interface Tap {
  place: Place;
  /** When the screen showed that the command had gone through which the tap had started. */
  doneAt: number;
}

let latest: Tap = { place: [], doneAt: 0 };

function placeOf(tapped: RendererNode): Place {
  const place: Place = [];
  for (let node: RendererNode | null = tapped; node; node = node.parent) {
    const { type, parent } = node;
    const alike = parent?.children.filter((sibling) => sibling.type === type) ?? [];
    place.push({ node, position: `${type} ${alike.indexOf(node)}` });
  }
  return place;
}

/** Nothing is laid out here, so what has replaced a node is known by its position below the nodes that have stayed. */
function isSamePlace(before: Place, now: Place): boolean {
  const stayed = now.findIndex(({ node }, depth) => node === before[depth]?.node);
  return stayed >= 0 && now.slice(0, stayed).every(({ position }, depth) => position === before[depth]?.position);
}

/**
 * Whether the user means an input. The second half of a double tap is not meant for what the first half has brought to
 * its place: the next step, the next record's button, or the same button that is ready to send again.
 */
export function isMeant(node: RendererNode, input: string): boolean {
  if (!DELIBERATE_INPUTS.has(input)) return true;
  const place = placeOf(node.closest('button') ?? node);
  // A clock that has been set back since must not keep the button dead until it catches up.
  const isSecondHalf = Math.abs(Date.now() - latest.doneAt) < DOUBLE_TAP_MS && isSamePlace(latest.place, place);
  if (!isSecondHalf) latest = { place, doneAt: 0 };
  return !isSecondHalf;
}

/**
 * Gives a function to call as a command starts, which gives another to call once the command has gone through. That
 * counts from the next drawing, which can take long on a slow phone.
 */
export function useFollowTap() {
  const undrawn = useRef<Tap>(undefined);
  useLayoutEffect(() => {
    if (undrawn.current) undrawn.current.doneAt = Date.now();
    undrawn.current = undefined;
  });

  return () => {
    const tap = latest;
    return () => {
      undrawn.current = tap;
    };
  };
}
