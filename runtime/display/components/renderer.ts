/*
 * Ties a React component tree to the host in both directions. A commit is serialized, passed
 * through `present` and sent; an event comes back with a node id, which leads to the node and its
 * handlers. These handlers run in a synchronous flush, so state they set there is committed and
 * sent before the flush returns. The highest input number seen so far travels with each tree.
 */
import type { ReactNode } from 'react';
import { ConcurrentRoot } from 'react-reconciler/constants.js';
import { defineCallbacks, workbenchHost as host } from '../../bridge.ts';
import type { ComponentEventData, PropsNodeRecord } from '../../trees.ts';
import { setPageAddress } from '../../web/workbench-page.ts';
import { dispatchInput, replayDrag } from './input.ts';
import { createReconciler } from './reconciler.ts';
import { hasClass, nodes, RendererNode } from './renderer-node.ts';
import { serialize } from './serialize.ts';

interface ComponentRendererOptions {
  /** What `__start` mounts. */
  entry: ReactNode;
  /** Rewrites each tree before the host sees it. */
  present(tree: PropsNodeRecord): PropsNodeRecord;
  /** Sees each input before the components do, and can keep it from them. */
  isMeant(node: RendererNode, input: string): boolean;
  /** The class of the floating node whose drags the host reports with `__launcherDrop`. */
  launcherClass: string;
}

function reportError(error: unknown): void {
  const stack = error instanceof Error ? error.stack : undefined;
  host('error', { message: `${error}\n${stack ?? ''}` });
}

function enabledNode(id: number): RendererNode | undefined {
  const node = nodes.get(id);
  // A released id and a disabled node both give undefined, so a late event for either is dropped
  // by the callers.
  return node?.props.disabled ? undefined : node;
}

/** Installs the host's callbacks. Nothing is sent before `__start`; from then on, the whole tree after every commit. */
export function installComponentRenderer({ entry, present, isMeant, launcherClass }: ComponentRendererOptions) {
  const root = new RendererNode('root');
  let lastInput = 0;

  const presentedTree = () => present(serialize(root, lastInput));
  const reconciler = createReconciler(() => host('render', presentedTree()));
  const container = reconciler.createContainer(
    root,
    ConcurrentRoot,
    null,
    false,
    null,
    '',
    reportError,
    reportError,
    reportError,
    () => {},
    null,
  );
  const flush = (work: () => void) => reconciler.flushSyncFromReconciler(work);
  const mount = (content: ReactNode) => flush(() => reconciler.updateContainer(content, container));

  defineCallbacks({
    __start(address) {
      // Comes before the mount so that the first render already runs under the given address.
      if (address) setPageAddress(address);
      mount(entry);
    },

    // Mounting null unmounts the components, which runs their effect cleanups, and commits an
    // empty root.
    __dispose: () => mount(null),

    __tree: () => JSON.stringify(presentedTree()),

    __bounds(id, bounds) {
      const node = nodes.get(id);
      if (node) node.bounds = bounds;
    },

    __event(id: number, name: string, given?: ComponentEventData | null) {
      const data = given ?? {};
      // Counted before the node is looked up, so an input that reaches no handler is counted too.
      // The maximum keeps the number from falling: 5 followed by 3 stays 5.
      lastInput = Math.max(lastInput, data.sequence ?? 0);
      const node = enabledNode(id);
      if (!node) return;
      // Stored ahead of the dispatch, so that handlers measuring the node get the box that came
      // with this event.
      if (data.bounds) node.bounds = data.bounds;
      if (isMeant(node, name)) dispatchInput(node, name, data, flush);
    },

    __launcherDrop(id, x, y, bounds, sequence, cancelled) {
      const node = enabledNode(id);
      if (!node || !hasClass(node, launcherClass)) return;
      lastInput = Math.max(lastInput, sequence ?? 0);
      node.bounds = bounds;
      replayDrag(node, x, y, cancelled, flush);
    },
  });
}
