import { asciiJson } from '../../ascii-json.ts';
import type { SnapshotRole, SnapshotTree } from '../../trees.ts';
import { createTreeSender, observeBody } from '../document/changes.ts';
import { markChanged, takeDetached } from '../document/kept.ts';
import { walkElements } from '../document/nodes.ts';
import { LocalImages } from './pictures.ts';
import { forgetSerialised, type SnapshotContext, serializeBody } from './serialize.ts';
import { Targets } from './targets.ts';
import { findOverlays, visible } from './visibility.ts';

const TICK_MS = 120;

function fontSize(): string | undefined {
  return document.documentElement.getAttribute('data-font-size') ?? undefined;
}

/** Sends the page to the host whenever it may have changed. */
export class SnapshotRenderer implements SnapshotContext {
  readonly targets: Targets;
  readonly images = new LocalImages((element) => {
    markChanged(element);
    this.render();
  });
  /** The newest input that the page reflects. */
  inputSequence = 0;

  private readonly send = createTreeSender();
  private readonly forgetMutations = observeBody(() => this.bodyChanged());
  private bodyIsSent = false;
  private sentSurroundings = '';

  constructor(readonly role: SnapshotRole) {
    this.targets = new Targets(role);
    setInterval(() => {
      if (!document.hidden) this.renderIfChanged();
    }, TICK_MS);
  }

  render(): void {
    this.forgetMutations();
    this.bodyIsSent = true;
    this.sentSurroundings = this.surroundings();
    this.dropDetached();

    const { toasts, modal } = findOverlays();
    const shownToasts = toasts.filter((toast) => visible(toast, this.role));
    const head: Partial<SnapshotTree> = {
      role: this.role,
      sequence: this.inputSequence,
      fontSize: fontSize(),
      toast: shownToasts.map((toast) => toast.textContent).join(''),
    };
    const root = serializeBody(this);
    const tail: Partial<SnapshotTree> = { modal: modal ? this.targets.idOf(modal) : 0, hash: location.hash };
    this.send([`${asciiJson(head).slice(0, -1)},"root":`, ...root, `,${asciiJson(tail).slice(1)}`]);
  }

  /** Renders without what was kept of earlier trees. */
  renderAfresh(): void {
    walkElements(document.body, forgetSerialised);
    this.render();
  }

  /** An element that comes back later is serialised anew, which enters it in the node table again. */
  private dropDetached(): void {
    const drop = (element: Element) => {
      this.targets.drop(element);
      forgetSerialised(element);
    };
    for (const element of takeDetached()) walkElements(element, drop);
  }

  /** All that a tree holds besides the body. No mutation tells of these, so each tick compares them. */
  private surroundings(): string {
    return `${this.inputSequence} ${fontSize()} ${location.hash}`;
  }

  private bodyChanged(): void {
    this.bodyIsSent = false;
    queueMicrotask(() => this.renderIfChanged());
  }

  private renderIfChanged(): void {
    if (!this.bodyIsSent || this.sentSurroundings !== this.surroundings()) this.render();
  }
}
