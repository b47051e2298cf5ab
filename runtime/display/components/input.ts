import { workbenchHost as host } from '../../bridge.ts';
import type { ComponentEventData } from '../../trees.ts';
import type { RendererNode } from './renderer-node.ts';

/** Runs some work and commits the state changes it made before returning. */
type Flush = (work: () => void) => void;

interface InputEvent {
  currentTarget: RendererNode;
}

const BUBBLING_HANDLERS = new Set(['onClick', 'onKeyDown']);

/** Just beyond the distance at which a press turns into a drag. */
const DRAG_START_DISTANCE = 7;

function callHandler(node: RendererNode, name: string, event: InputEvent): void {
  const handler = node.props[name];
  if (typeof handler !== 'function') return;
  event.currentTarget = node;
  handler(event);
}

/** The node as a handler sees it: with the value and checked state that the user has just given it. */
function eventTarget(node: RendererNode, data: ComponentEventData): RendererNode {
  return new Proxy(node, {
    get(target, member) {
      if (member === 'value' || member === 'checked') return data[member] ?? target.props[member];
      return Reflect.get(target, member);
    },
  });
}

function runDefaultClick(node: RendererNode, event: InputEvent): void {
  const { href, type } = node.props;
  if (node.type === 'a' && href) host('navigate', { url: String(href) });
  if (node.type === 'button' && (type ?? 'submit') === 'submit') {
    const form = node.closest('form');
    if (form) callHandler(form, 'onSubmit', event);
  }
}

export function dispatchInput(node: RendererNode, name: string, data: ComponentEventData, flush: Flush): void {
  let prevented = false;
  let stopped = false;
  const event = {
    ...data,
    type: name,
    button: 0,
    pointerId: 1,
    detail: 1,
    target: eventTarget(node, data),
    currentTarget: node,
    nativeEvent: { isComposing: Boolean(data.isComposing) },
    preventDefault() {
      prevented = true;
    },
    stopPropagation() {
      stopped = true;
    },
  };

  flush(() => {
    for (let current: RendererNode | null = node; current && !stopped; current = current.parent) {
      callHandler(current, name, event);
      if (!BUBBLING_HANDLERS.has(name)) break;
    }
  });
  if (name === 'onClick' && !prevented) runDefaultClick(node, event);
}

/** The host drags a floating node on its own and reports the end; its handlers get the pointer events they expect. */
export function replayDrag(node: RendererNode, x: number, y: number, cancelled: boolean, flush: Flush): void {
  const { left = 0, top = 0 } = (node.props.style ?? {}) as { left?: number; top?: number };
  const steps = [
    ['onPointerDown', 0, 0],
    ['onPointerMove', DRAG_START_DISTANCE, 0],
    ['onPointerMove', x - left, y - top],
    [cancelled ? 'onPointerCancel' : 'onPointerUp', x, y],
  ] as const;

  flush(() => {
    for (const [name, clientX, clientY] of steps) {
      const event = {
        button: 0,
        pointerId: 1,
        clientX,
        clientY,
        target: node,
        currentTarget: node,
        preventDefault() {},
        stopPropagation() {},
      };
      callHandler(node, name, event);
    }
  });
}
