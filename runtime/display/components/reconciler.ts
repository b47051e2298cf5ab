/*
 * Connects React's reconciler to a tree of RendererNode objects in memory. React creates nodes
 * while it renders and links, updates, hides or removes them during the commit; none of these
 * operations contacts the host. Once the changes of a commit are in place, `afterCommit` runs, and
 * that is the moment to read the tree. The current update priority is a module variable, so
 * reconcilers made here share it.
 */
import { createContext } from 'react';
import Reconciler from 'react-reconciler';
import { DefaultEventPriority, NoEventPriority } from 'react-reconciler/constants.js';
import { append, type Props, RendererNode, release, remove } from './renderer-node.ts';

type TimerHandle = ReturnType<typeof setTimeout>;

/**
 * The reconciler compares host contexts by identity; one constant object tells it that no level of
 * the tree differs from another.
 */
const context = {};
let priority: number = NoEventPriority;

const nothing = () => {};
const none = () => null;
const never = () => false;

function emptyChildren(node: RendererNode): void {
  node.children = [];
}

function removeChild(parent: RendererNode, child: RendererNode): void {
  remove(parent, child);
  // The reconciler releases deleted elements itself, but never a text that is deleted on its own.
  if (child.type === '#text') release(child);
}

function hide(node: RendererNode): void {
  // The node keeps its place and state, since React hides content that it means to show again, as
  // with a suspended subtree.
  node.hidden = true;
}

function unhide(node: RendererNode): void {
  node.hidden = false;
}

/**
 * `append` can serve every insertion because React passes the following sibling as a third
 * argument to the insert-before calls and leaves it out of the others. A move arrives as a second
 * insertion of the same node.
 */
const treeOperations = {
  createInstance: (type: string, props: Props) => new RendererNode(type, props),
  createTextInstance: (text: string) => new RendererNode('#text', {}, text),
  appendInitialChild: append,
  appendChild: append,
  appendChildToContainer: append,
  insertBefore: append,
  insertInContainerBefore: append,
  removeChild,
  removeChildFromContainer: removeChild,
  clearContainer: emptyChildren,
  resetTextContent: emptyChildren,
  finalizeInitialChildren: never,
  shouldSetTextContent: never,
  commitUpdate(node: RendererNode, _type: string, _previous: Props, props: Props) {
    // The node object and its id outlast an update, so references stay valid. Replacing the props
    // as a whole also puts the new event handlers in force, as these are looked up in `props` at
    // dispatch.
    node.props = props;
  },
  commitTextUpdate(node: RendererNode, _previous: string, text: string) {
    node.text = text;
  },
  hideInstance: hide,
  hideTextInstance: hide,
  unhideInstance: unhide,
  unhideTextInstance: unhide,
  detachDeletedInstance: release,
  getPublicInstance: (node: RendererNode) => node,
  getRootHostContext: () => context,
  getChildHostContext: () => context,
};

const scheduling = {
  scheduleTimeout: (run: () => unknown, delay?: number) => setTimeout(run, delay),
  cancelTimeout: (handle: TimerHandle) => clearTimeout(handle),
  noTimeout: -1,
  supportsMicrotasks: true,
  scheduleMicrotask: (run: () => unknown) => queueMicrotask(run),
  getCurrentUpdatePriority: () => priority,
  setCurrentUpdatePriority(next: number) {
    priority = next;
  },
  // NoEventPriority is 0, so an update for which React has set no priority gets the default one.
  resolveUpdatePriority: () => priority || DefaultEventPriority,
  requestPostPaintCallback(callback: (time: number) => void) {
    // No paint signal is used here; a zero timer puts the callback after the current work.
    setTimeout(() => callback(Date.now()), 0);
  },
  resolveEventType: none,
  resolveEventTimeStamp: () => Date.now(),
  trackSchedulerEvent: nothing,
};

/** Transitions, suspended commits, form actions, portals and scopes have no counterpart on the host. */
const unusedFeatures = {
  shouldAttemptEagerTransition: never,
  maySuspendCommit: never,
  maySuspendCommitOnUpdate: never,
  maySuspendCommitInSyncRender: never,
  preloadInstance: () => true,
  startSuspendingCommit: none,
  suspendInstance: nothing,
  suspendOnActiveViewTransition: nothing,
  waitForCommitToBeReady: none,
  getSuspendedCommitReason: none,
  NotPendingTransition: null,
  HostTransitionContext: createContext(null),
  resetFormInstance: nothing,
  preparePortalMount: nothing,
  getInstanceFromNode: none,
  beforeActiveInstanceBlur: nothing,
  afterActiveInstanceBlur: nothing,
  prepareScopeUpdate: nothing,
  getInstanceFromScope: none,
};

export function createReconciler(afterCommit: () => void) {
  return Reconciler({
    rendererVersion: '1',
    rendererPackageName: 'ixu-android-native',
    extraDevToolsConfig: null,
    isPrimaryRenderer: true,
    supportsMutation: true,
    supportsPersistence: false,
    supportsHydration: false,
    prepareForCommit: none,
    resetAfterCommit: afterCommit,
    // The reconciler expects a function to call later, so nothing is logged at this point.
    bindToConsole: (method: string, args: unknown[]) => () => console[method as 'error'](...args),
    ...treeOperations,
    ...scheduling,
    ...unusedFeatures,
  });
}
