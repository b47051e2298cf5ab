/*
 * Holds the mutable tree that the renderer works on, with a small part of a DOM element's
 * interface. Sizes come from `bounds`, which is filled in from outside, while focus, scrolling and
 * playback are passed to the host by node id. A node enters the `nodes` map when it is
 * constructed; `remove` only unlinks it, and it can be found by id until `release` is called on it
 * or an ancestor.
 */
import { workbenchHost as host } from '../../bridge.ts';
import type { Bounds } from '../../trees.ts';

export type Props = Readonly<Record<string, unknown>>;

const UNMEASURED_BOX: Bounds = { x: 0, y: 0, width: 360, height: 400 };
const UNMEASURED_WIDTH = 166;
const UNMEASURED_HEIGHT = 48;

/** Every node that has been created and not yet released, by id. */
export const nodes = new Map<number, RendererNode>();
let sequence = 0;

/** An element or text of the tree, with the element-like members that components reach through references. */
export class RendererNode {
  readonly id = ++sequence;
  readonly type: string;
  props: Props;
  text: string | undefined;
  children: RendererNode[] = [];
  parent: RendererNode | null = null;
  hidden = false;
  bounds: Bounds | undefined;
  capture: number | undefined;

  constructor(type: string, props: Props = {}, text?: string) {
    this.type = type;
    this.props = props;
    this.text = text;
    nodes.set(this.id, this);
  }

  get offsetWidth(): number {
    // A measured width of 0 also falls back to the default, because `||` is used and not `??`.
    return this.bounds?.width || UNMEASURED_WIDTH;
  }

  get offsetHeight(): number {
    return this.bounds?.height || UNMEASURED_HEIGHT;
  }

  get isConnected(): boolean {
    return this.parent !== null;
  }

  get scrollHeight(): number {
    return this.bounds?.scrollHeight ?? 0;
  }

  set scrollTop(y: number) {
    host('scroll', { id: this.id, y });
  }

  focus(): void {
    host('focus', { id: this.id });
  }

  play(): Promise<void> {
    host('video', { id: this.id, action: 'play' });
    return Promise.resolve();
  }

  pause(): void {
    host('video', { id: this.id, action: 'pause' });
  }

  load(): void {}

  removeAttribute(): void {}

  setPointerCapture(pointerId: number): void {
    this.capture = pointerId;
  }

  hasPointerCapture(pointerId: number): boolean {
    return this.capture === pointerId;
  }

  releasePointerCapture(): void {
    this.capture = undefined;
  }

  getBoundingClientRect(): Bounds {
    // The default box is copied so that a caller cannot change the shared constant; measured
    // bounds are handed out as the same object.
    return this.bounds ?? { ...UNMEASURED_BOX };
  }

  /** Takes a tag name, not a selector. */
  closest(type: string): RendererNode | null {
    return this.type === type ? this : (this.parent?.closest(type) ?? null);
  }
}

export function remove(parent: RendererNode, child: RendererNode): void {
  const index = parent.children.indexOf(child);
  if (index >= 0) parent.children.splice(index, 1);
  child.parent = null;
}

export function append(parent: RendererNode, child: RendererNode, before?: RendererNode): void {
  // Unlinking must come before the index is looked up, as it can shift the position of `before`.
  // Moving A before C in [A, B, C] first leaves [B, C], finds C at 1 and gives [B, A, C].
  if (child.parent) remove(child.parent, child);
  const index = before ? parent.children.indexOf(before) : -1;
  if (index >= 0) parent.children.splice(index, 0, child);
  else parent.children.push(child);
  child.parent = parent;
}

export function release(node: RendererNode): void {
  nodes.delete(node.id);
  for (const child of node.children) release(child);
}

export function hasClass(node: { props: Props }, name: string): boolean {
  const { className } = node.props;
  // The substring test is a quick filter and the split decides: `card` passes the first for
  // `card-title` but fails the second.
  return typeof className === 'string' && className.includes(name) && className.split(/\s+/).includes(name);
}
