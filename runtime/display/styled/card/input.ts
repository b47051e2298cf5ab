/*
 * Turns the host's input into direct calls of React handlers, without dispatching document events.
 * One event object serves a whole delivery: handlers set its flags, and a click reads them to
 * decide whether to climb further and whether a default action follows. A click on a submit button
 * can thus end in the form's `onSubmit`, once validation has passed.
 */
import { flushSync } from 'react-dom';
import type { StyledEventData } from '../../../trees.ts';
import { isSubmitButton, writeInput } from '../../document/controls.ts';
import { followLink, toggleDetails } from '../../document/default-actions.ts';
import { isDisabled } from '../../document/nodes.ts';
import { validateForm } from './validation.ts';

type HandlerName = 'onClick' | 'onChange' | 'onInput' | 'onMouseDown' | 'onSubmit';
type Handlers = Partial<Record<HandlerName, (event: HandlerEvent) => void>>;

/** The document renderer keeps an element's current properties on the element, under this name and a random suffix. */
const PROPERTIES_KEY = '__reactProps$';

class HandlerEvent {
  currentTarget: Element;
  defaultPrevented = false;
  stopped = false;

  constructor(
    public target: Element,
    readonly key: string,
  ) {
    this.currentTarget = target;
  }

  preventDefault(): void {
    this.defaultPrevented = true;
  }

  stopPropagation(): void {
    this.stopped = true;
  }
}

function callHandler(element: Element, name: HandlerName, event: HandlerEvent): void {
  // The suffix is random, so the key has to be searched for. An element without one gets an empty
  // set of handlers, and the call does nothing.
  const key = Object.keys(element).find((candidate) => candidate.startsWith(PROPERTIES_KEY));
  const handlers: Handlers = key ? Reflect.get(element, key) : {};
  event.currentTarget = element;
  handlers[name]?.(event);
}

function submit(form: Element, event: HandlerEvent): void {
  if (!validateForm(form)) return;
  // The event came from the button that was clicked; `onSubmit` must find the form as its target.
  event.target = form;
  callHandler(form, 'onSubmit', event);
}

function defaultClick(element: Element, event: HandlerEvent): void {
  // The link is looked for first, so a submit button inside a link follows the link and submits
  // nothing.
  const link = element.closest('a');
  if (link) {
    followLink(link, 'PAMU.json');
  } else if (isSubmitButton(element)) {
    const form = element.closest('form');
    if (form) submit(form, event);
  } else if (element.localName === 'summary') {
    toggleDetails(element);
  }
}

function click(element: Element, event: HandlerEvent): void {
  // Climbs as bubbling does. A disabled ancestor is skipped without ending the climb.
  for (let current: Element | null = element; current && !event.stopped; current = current.parentElement) {
    if (!isDisabled(current)) callHandler(current, 'onClick', event);
  }
  // Only `preventDefault` holds back the default action; a click whose propagation was stopped
  // still follows its link or submits.
  if (!event.defaultPrevented) defaultClick(element, event);
}

function change(element: Element, event: HandlerEvent): void {
  callHandler(element, 'onChange', event);
  callHandler(element, 'onInput', event);
}

const DELIVERIES = new Map<string, (element: Element, event: HandlerEvent) => void>([
  ['mousedown', (element, event) => callHandler(element, 'onMouseDown', event)],
  ['input', change],
  ['change', change],
  ['click', click],
  ['submit', submit],
]);

/** Calls the components' handlers directly; the document shows their state changes when this returns. */
export function deliverToHandlers(element: Element, type: string, data: StyledEventData): void {
  flushSync(() => {
    // Must come before the handlers, which read the new value from the element. A type without a
    // delivery still gets this far.
    writeInput(element, data);
    DELIVERIES.get(type)?.(element, new HandlerEvent(element, data.key ?? ''));
  });
}
