import { controlsOf } from '#runtime/display/document/controls.ts';
import { type MarkupValue, setMarkup } from '#runtime/markup.ts';
import { byId, setShown, setText } from '../../shared/elements.ts';
import { state } from '../state.ts';

/** The backdrop stays while the drawer slides out. */
const BACKDROP_LINGER_MS = 220;

let backdropTimer: ReturnType<typeof setTimeout> | undefined;

interface DrawerContent {
  eyebrow: string;
  title: string;
  body: MarkupValue;
}

/** Names the record that the drawer shows. Empty while it is closed. */
export function shownRecord(): string {
  if (!byId('detail-drawer').classList.contains('open')) return '';
  return ['drawer-eyebrow', 'drawer-title'].map((id) => byId(id).textContent).join();
}

function setOpen(open: boolean): void {
  clearTimeout(backdropTimer);
  const drawer = byId('detail-drawer');
  drawer.classList.toggle('open', open);
  drawer.setAttribute('aria-hidden', String(!open));
}

/** The body is always built anew, so that its forms start from their defaults. */
export function showDrawer({ eyebrow, title, body }: DrawerContent): void {
  setText('drawer-eyebrow', eyebrow);
  setText('drawer-title', title);
  setMarkup(byId('drawer-body'), body);
  byId('drawer-body').scrollTop = 0;
  setShown('drawer-backdrop', true);
  setOpen(true);
}

/**
 * To be called as a form is sent. The function returned shows the changed record around what is being typed beside it:
 * only a field that still holds what was sent starts anew.
 */
export function followTyping(form?: Element): (redraw: () => void) => void {
  const sent = new Map(form && controlsOf(form).map((control) => [control, control.value]));
  return (redraw) => {
    const body = byId('drawer-body');
    // A select tells no default, but keeping its choice is always right.
    const typed = controlsOf(body).filter(
      (control) =>
        !('defaultValue' in control && control.value === control.defaultValue) && control.value !== sent.get(control),
    );
    redraw();
    for (const { id, name, value } of typed) {
      const successor = controlsOf(body).find((control) => control.id === id && control.name === name);
      if (successor) successor.value = value;
    }
  };
}

export function closeDrawer(): void {
  clearTimeout(state.dividendPreviewTimer);
  state.dividendPreviewSequence += 1;
  setOpen(false);
  state.activeMemberId = '';
  state.activeFundMemberId = '';
  backdropTimer = setTimeout(() => setShown('drawer-backdrop', false), BACKDROP_LINGER_MS);
}
