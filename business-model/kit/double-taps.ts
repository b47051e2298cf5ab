import { useLayoutEffect, useRef } from 'react';
import type { RendererNode } from '#runtime/display/components/renderer-node.ts';
import { DoubleTaps } from '#runtime/display/double-taps.ts';

/** The others, such as the loss of the focus, may come between the halves of a double tap. */
const DELIBERATE_INPUTS = new Set(['onClick', 'onChange', 'onKeyDown']);

const doubleTaps = new DoubleTaps<RendererNode>({
  parentOf: ({ parent }) => parent,
  // Among the siblings of its type, since messages come and go above a button.
  positionOf(node) {
    const alike = node.parent?.children.filter(({ type }) => type === node.type) ?? [];
    return `${node.type} ${alike.indexOf(node)}`;
  },
});

/** Whether the user means an input, and not what a command has just put in the place of the tapped button. */
export const isMeant = (node: RendererNode, input: string): boolean =>
  !DELIBERATE_INPUTS.has(input) || doubleTaps.isMeant(node.closest('button') ?? node, input === 'onClick');

/**
 * Gives a function to call as a command starts, which gives another to call once the command has gone through. That
 * counts from the next drawing, which can take long on a slow phone.
 */
export function useFollowTap() {
  const undrawn = useRef<() => void>(undefined);
  useLayoutEffect(() => {
    undrawn.current?.();
    undrawn.current = undefined;
  });

  return () => {
    const noteDone = doubleTaps.follow();
    return () => {
      undrawn.current = noteDone;
    };
  };
}
