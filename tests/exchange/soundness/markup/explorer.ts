import type { AppDriver } from '#launcher/testing/driver.ts';
import { CHECK_MS } from '../../trade/member.ts';
import { INJECTED, INTACT, PAYLOAD } from './planting.ts';

const MODALS = 'dialog, [role="dialog"], #detail-drawer';
const MARKERS = /^(id$|data-(?!label$))/;
/** A value that names a tab or a mode, as opposed to a record. */
const CHOICE = /^([A-Z_]{6,}|[a-z][A-Za-z-]+|BUY|SELL|SWEEP)$/;
const CONTROLS = 'button, tr, article, [role="button"]';
const NEVER_TAPPED = '[disabled], [id$="close"]';
const NARROWS_A_LIST = /-(tab|filter|preset|direction|proof|section|mode|execution|hall)(=| |$)/;

/** Controls of one kind do the same thing to different records. */
function kindOf(control: Element): string {
  const markers = [...control.attributes].filter(({ name }) => MARKERS.test(name));
  return markers.map(({ name, value }) => (CHOICE.test(value) ? `${name}=${value}` : name)).join(' ');
}

/** Taps one control of each kind that it meets, and notes where the payload is not shown as it was written. */
export class Explorer {
  readonly findings = new Set<string>();
  /** The views in which the payload was never seen, and which have therefore proved nothing. */
  readonly viewsWithoutPayload = new Set<string>();
  /** The ids of the sheets, drawers and dialogs that were open, and the markers of the controls that opened them. */
  readonly opened = new Set<string>();
  private readonly tapped = new Set<string>();

  /** `avoided` selects the controls that would end the tour or leave the view. */
  constructor(
    private readonly app: AppDriver,
    private readonly avoided: string,
  ) {}

  /** `enter` leads to the view, and back to it whenever a control has led elsewhere. */
  async tour(view: string, enter: () => Promise<void>, isThere: () => boolean): Promise<void> {
    this.viewsWithoutPayload.add(view);
    await enter();
    this.inspect(view, 'entering');
    for (;;) {
      const modal = this.app.all(MODALS).at(-1);
      const control = this.nextControl(modal ?? this.app.screen.root);
      if (control) await this.tap(view, control);
      else if (modal) await this.close(view);
      else return;
      if (!this.app.has(MODALS) && !isThere()) await enter();
    }
  }

  /** Records come before the tabs and filters that would hide them, and of those the innermost come first. */
  private nextControl(scope: Element): Element | undefined {
    const untried = [...scope.querySelectorAll(`:is(${CONTROLS}):not(${NEVER_TAPPED}, ${this.avoided})`)].filter(
      (control) => kindOf(control) && !this.tapped.has(kindOf(control)),
    );
    return untried.find((control) => !NARROWS_A_LIST.test(kindOf(control))) ?? untried.at(-1);
  }

  private async tap(view: string, control: Element): Promise<void> {
    const kind = kindOf(control);
    this.tapped.add(kind);
    await this.app.call('__event', this.app.screen.recordOf(control).id, 'click', {});
    // The trade form checks an order a moment after it has changed, and only then offers to send it.
    if (this.app.has('[data-trade-mode]')) await this.app.advance(CHECK_MS);
    const modal = this.app.all(MODALS).at(-1);
    for (const name of modal ? [modal.id, ...kind.split(/[ =]/)] : []) this.opened.add(name);
    this.inspect(view, kind);
  }

  private async close(place: string): Promise<void> {
    const before = this.app.all(MODALS).length;
    await this.app.back();
    if (this.app.all(MODALS).length >= before) throw new Error(`${place}: a dialog does not close`);
  }

  private inspect(view: string, step: string): void {
    const place = `${view}, after ${step}`;
    const text = this.app.text();
    if (text.includes(PAYLOAD)) this.viewsWithoutPayload.delete(view);
    for (const element of this.app.all(INJECTED)) this.findings.add(`${place}: ${element.outerHTML.slice(0, 200)}`);
    for (const [shown] of text.matchAll(/«[^«»]*»/g)) {
      if (!INTACT.test(shown)) this.findings.add(`${place}: shown as ${shown}`);
    }
  }
}
