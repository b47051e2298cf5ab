import type { AppKind } from '../apps.ts';

/** What a user does with a control. `commit` is leaving a text field after typing; `choose` is a select or a tick. */
export type Gesture = 'press' | 'tap' | 'type' | 'commit' | 'choose' | 'key' | 'focus' | 'blur';

/** The `__event` types that each gesture becomes, in order. */
export const EVENT_TYPES: Record<AppKind, Partial<Record<Gesture, string[]>>> = {
  exchange: { tap: ['click'], type: ['input'], commit: ['change'], choose: ['change'] },
  workbench: {
    press: ['onMouseDown'],
    tap: ['onClick'],
    type: ['onChange'],
    choose: ['onChange'],
    key: ['onKeyDown'],
    focus: ['onFocus'],
    blur: ['onBlur'],
  },
  video: {
    tap: ['click'],
    type: ['input'],
    commit: ['change'],
    choose: ['input', 'change'],
    key: ['keydown'],
    focus: ['focus'],
    blur: ['blur', 'focusout'],
  },
  card: { press: ['mousedown'], tap: ['click'], type: ['input'], choose: ['change'] },
};

/** A tap on anything inside one of these is addressed to it. */
export const TAP_TARGETS = 'button, a, summary';
