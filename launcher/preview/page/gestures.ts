import type { EventData } from '#runtime/protocol.ts';
import type { AppKind } from '../../apps.ts';
import { EVENT_TYPES, type Gesture, TAP_TARGETS } from '../../screen/input.ts';
import type { ViewElement } from '../../screen/view.ts';
import type { AppMessage } from '../messages.ts';
import type { Painter } from './painter.ts';

const FIELDS = 'input:not([type=file], [type=submit]), textarea, select';
const CHOICES = 'select, [type=checkbox], [type=radio]';
const ASSISTANT_LAUNCHER = '.mlm-assistant-launcher';
const JOB_INDICATOR = '#videoBackgroundIndicator';
const DRAG_THRESHOLD = 6;

type Field = HTMLInputElement;

const caretOf = ({ selectionStart, selectionEnd }: Field) => ({
  selectionStart: selectionStart ?? undefined,
  selectionEnd: selectionEnd ?? undefined,
});

/** Turns what the user does on the screen into the app's input events. */
export class Gestures {
  private sequence = 0;
  private handled = 0;
  private composing: Element | null = null;
  private readonly edits = new Map<Element, number>();

  constructor(
    private readonly kind: AppKind,
    private readonly painter: Painter,
    private readonly send: (message: AppMessage) => void,
  ) {
    this.on('mousedown', (_, element) => this.deliver(element, 'press'));
    this.on('click', (event, element) => this.tap(event, element));
    this.on('submit', (event) => event.preventDefault());
    this.on('input', (_, element) => this.edit(element as Field));
    this.on(
      'change',
      (_, element) => element.matches(CHOICES) || this.deliver(element, 'commit', { value: (element as Field).value }),
    );
    this.on('keydown', (event, element) => this.key(event, element));
    // On a phone, only a field has the focus.
    this.on('focusin', (_, element) => element.matches(FIELDS) && this.deliver(element, 'focus'));
    // The caret may have moved since the last input, and the next tap may insert something there.
    this.on(
      'focusout',
      (_, element) => element.matches(FIELDS) && this.deliver(element, 'blur', caretOf(element as Field)),
    );
    this.on('pointerdown', (event, element) => this.startDrag(event, element));
    // With a mouse, the browser would drag a link's address instead.
    this.on('dragstart', (event) => event.preventDefault());
    this.on('compositionstart', (_, element) => {
      this.composing = element;
    });
    this.on('compositionend', (_, element) => {
      this.composing = null;
      this.edit(element as Field);
    });
  }

  isBeingEdited(field: Element): boolean {
    const reflected = Math.max(this.handled, this.painter.view?.sequence ?? 0);
    return field === this.composing || (this.edits.get(field) ?? 0) > reflected;
  }

  /** The app has had this input. It may have refused it without sending a new tree, so the fields are set again. */
  acknowledge(sequence: number): void {
    this.handled = sequence;
    for (const field of this.edits.keys()) {
      if (this.isBeingEdited(field)) continue;
      this.edits.delete(field);
      this.painter.syncField(field);
    }
  }

  private on<Type extends keyof DocumentEventMap>(
    type: Type,
    listener: (event: DocumentEventMap[Type], target: Element) => void,
  ) {
    this.painter.document.addEventListener(type, (event) => listener(event, event.target as Element));
  }

  private recordAround(element: Element | null): ViewElement | undefined {
    if (!element) return undefined;
    return this.painter.recordOf(element) ?? this.recordAround(element.parentElement);
  }

  private deliver(element: Element, gesture: Gesture, data: EventData = {}): void {
    for (const type of EVENT_TYPES[this.kind][gesture] ?? []) this.sendEvent(element, type, data);
  }

  private sendEvent(element: Element, type: string, data: EventData): void {
    const record = this.recordAround(element);
    // Of a component tree's events only these two bubble; the others are for nodes that ask for them.
    if (!record || (record.events && !record.events.includes(type) && !/^on(Click|KeyDown)$/.test(type))) return;
    const sequence = ++this.sequence;
    this.send({ type: 'call', name: '__event', args: [record.id, type, { ...data, sequence }], sequence });
  }

  private tap(event: MouseEvent, element: Element): void {
    const target = element.closest(TAP_TARGETS);
    if (!target && (element.closest('label')?.control ?? element).matches(`${FIELDS}, video[controls]`)) return;
    // A component tree has no default actions for a summary: unfolding it is the host's.
    if (this.kind === 'workbench' && target?.matches('summary')) return;
    event.preventDefault();
    const modal = this.painter.elementOf(this.painter.view?.modal ?? 0);
    if (modal?.matches('dialog') && !modal.contains(element)) return;
    if (!target?.matches(':disabled')) this.deliver(target ?? element, 'tap');
  }

  private edit(field: Field): void {
    const { value, checked } = field;
    if (field.matches('select')) this.deliver(field, 'choose', { value });
    else if (field.matches(CHOICES)) this.deliver(field, 'choose', { checked });
    else this.deliver(field, 'type', { value, ...caretOf(field) });
    this.edits.set(field, this.sequence);
  }

  private key(event: KeyboardEvent, element: Element): void {
    const { key, shiftKey, isComposing } = event;
    // The app's answer would come too late to keep the line break out of a text that Enter sends.
    const sends = key === 'Enter' && !shiftKey && !isComposing && element.matches('textarea');
    if (sends && this.recordAround(element)?.events?.includes('onKeyDown')) event.preventDefault();
    this.deliver(element, 'key', { key, shiftKey, isComposing });
  }

  private startDrag(down: PointerEvent, element: Element): void {
    const dragged = element.closest<HTMLElement>(`${ASSISTANT_LAUNCHER}, ${JOB_INDICATOR}`);
    if (!dragged || down.button !== 0) return;
    const follow = dragged.matches(JOB_INDICATOR) ? this.forwardPointer(dragged) : this.moveLauncher(dragged, down);
    const listening = new AbortController();
    const step = (event: PointerEvent) => {
      follow(event);
      if (/up|cancel/.test(event.type)) listening.abort();
    };
    for (const type of ['pointermove', 'pointerup', 'pointercancel'] as const) {
      dragged.addEventListener(type, step, { signal: listening.signal });
    }
    dragged.setPointerCapture(down.pointerId);
    step(down);
  }

  private forwardPointer(dragged: HTMLElement) {
    return ({ type, clientX, clientY, movementX, movementY, pointerId }: PointerEvent) => {
      const bounds = dragged.getBoundingClientRect().toJSON();
      this.sendEvent(dragged, type, { button: 0, clientX, clientY, movementX, movementY, pointerId, bounds });
    };
  }

  /** The host moves the assistant's launcher by itself, and reports only where it was dropped. */
  private moveLauncher(launcher: HTMLElement, down: PointerEvent) {
    const { x, y, width, height } = launcher.getBoundingClientRect();
    let moved = false;
    return ({ type, clientX, clientY }: PointerEvent) => {
      const [dx, dy] = [clientX - down.clientX, clientY - down.clientY];
      moved ||= Math.hypot(dx, dy) > DRAG_THRESHOLD;
      const record = this.painter.recordOf(launcher);
      if (!moved || !record) return;
      launcher.style.translate = type === 'pointermove' ? `${dx}px ${dy}px` : '';
      if (type === 'pointermove') return;
      const bounds = { x, y, width, height };
      const cancelled = type === 'pointercancel';
      this.send({
        type: 'call',
        name: '__launcherDrop',
        args: [record.id, x + dx, y + dy, bounds, ++this.sequence, cancelled],
      });
    };
  }
}
