import { defineGlobals } from '../../bridge.ts';
import { controlState } from '../document/controls.ts';
import { attributesOf } from '../document/nodes.ts';
import { isJustNow } from '../double-taps.ts';
import { kindOf, matcherOf, successorMatcherOf, type TargetHint, type Targets } from './targets.ts';
import { activeModal, showsError } from './visibility.ts';

/** A tap, and how far the commands that it sent have got. */
interface Tap {
  control: Element;
  meaning: string;
  kind: string;
  place: string;
  modal: Element | undefined;
  neighbours: readonly Element[];
  /** All else that the user could have tapped, the neighbours included. */
  others: readonly TargetHint[];
  unanswered: number;
  /** Whether an answer has come that is not on the screen yet. */
  isUndrawn: boolean;
  drawnAt: number;
}

/** The positions of an element and its ancestors among their siblings. Nothing is laid out, so this has to do. */
function placeOf(element: Element): string {
  const positions: number[] = [];
  for (let at = element; at.parentElement; at = at.parentElement) {
    positions.push([...at.parentElement.children].indexOf(at));
  }
  return positions.join();
}

/** A control's text, and what the fields beside it hold. */
function meaningOf(control: Element): string {
  const siblings = [...(control.parentElement?.children ?? [])];
  return [control.textContent, ...siblings.flatMap((sibling) => controlState(sibling)?.value ?? [])].join('\n');
}

const isOver = ({ unanswered, isUndrawn, drawnAt }: Tap): boolean =>
  unanswered === 0 && !isUndrawn && !isJustNow(drawnAt);

/** Whether a control was on the screen with the tapped one. The next step can share its neighbour's data, but not its text. */
function wasBeside(control: Element, { neighbours, others }: Tap): boolean {
  const twin = neighbours.find(matcherOf({ tag: control.localName, attrs: attributesOf(control) }));
  if (twin) return twin.textContent === control.textContent;
  return others.some((hint) => successorMatcherOf(hint)(control));
}

/**
 * Drops the second half of a double tap, which would press what the answer to the first has put in the place of the
 * tapped button: the record's next step, the same step once more, or the button of a row that has moved up.
 */
export class DoubleTaps {
  private current?: Tap;
  /** The last tap, if it has sent a command. */
  private commanding?: Tap;

  constructor(private readonly targets: Targets) {
    const { fetch } = globalThis;
    defineGlobals({
      fetch: (...request: Parameters<typeof fetch>) => {
        const answer = fetch(...request);
        this.follow(answer, (request[1]?.method ?? 'GET') !== 'GET');
        return answer;
      },
    });
  }

  deliver(element: Element, act: () => void): void {
    const control = element.closest('button, a, summary') ?? element;
    if (this.isSecondHalf(control)) return;
    this.forget();
    const id = this.targets.idOf(control);
    this.current = {
      control,
      meaning: meaningOf(control),
      kind: kindOf(control),
      place: placeOf(control),
      modal: activeModal(),
      neighbours: [...(control.parentElement?.children ?? [])].filter((neighbour) => neighbour !== control),
      others: this.targets.shown.filter((hint) => hint.id !== id),
      unanswered: 0,
      isUndrawn: false,
      drawnAt: 0,
    };
    try {
      act();
    } finally {
      this.current = undefined;
    }
  }

  /** Whoever does anything else between two taps means both. */
  forget(): void {
    this.commanding = undefined;
  }

  /** To be called once the host has been sent the page. */
  noteDrawn(): void {
    const tap = this.commanding;
    if (!tap) return;
    // A dialog that closes takes the tapped place with it.
    if (isOver(tap) || activeModal() !== tap.modal) this.forget();
    else if (tap.isUndrawn) Object.assign(tap, { isUndrawn: false, drawnAt: Date.now() });
  }

  private isSecondHalf(control: Element): boolean {
    const tap = this.commanding;
    if (!tap) return false;
    // A command is not sent again before it is answered.
    if (!tap.drawnAt) return control === tap.control;
    if (!isJustNow(tap.drawnAt)) return false;
    // A button that no answer has replaced may be tapped again, as after a refusal, unless it now means something else.
    if (control === tap.control) return meaningOf(control) !== tap.meaning && !showsError();
    if (placeOf(control) === tap.place) return true;
    return kindOf(control) === tap.kind && !wasBeside(control, tap);
  }

  /** An answer can lead to more requests, as a command's does to a reload. The page is only new after the last. */
  private follow(answer: Promise<unknown>, isCommand: boolean): void {
    if (isCommand && this.current) this.commanding = this.current;
    else if (!this.commanding || isOver(this.commanding)) return;
    const tap = this.commanding;
    tap.unanswered++;
    const noteAnswer = () => {
      tap.unanswered--;
      tap.isUndrawn = true;
    };
    answer.then(noteAnswer, noteAnswer);
  }
}
