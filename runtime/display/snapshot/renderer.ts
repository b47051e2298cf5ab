import type { SnapshotRole, SnapshotTree } from '../../trees.ts';
import { createTreeSender, observeBody } from '../document/changes.ts';
import { LocalImages } from './pictures.ts';
import { type SnapshotContext, serializeBody } from './serialize.ts';
import { Targets } from './targets.ts';
import { findOverlays, visible } from './visibility.ts';

const TICK_MS = 120;

function fontSize(): string | undefined {
  return document.documentElement.getAttribute('data-font-size') ?? undefined;
}

/** Sends the page to the host whenever it may have changed. */
export class SnapshotRenderer implements SnapshotContext {
  readonly targets: Targets;
  readonly images = new LocalImages(() => this.render());
  /** The newest input that the page reflects. */
  inputSequence = 0;

  private readonly send = createTreeSender<SnapshotTree>();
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
    this.targets.dropDisconnected();

    const { toasts, modal } = findOverlays();
    const shownToasts = toasts.filter((toast) => visible(toast, this.role));
    this.send({
      role: this.role,
      sequence: this.inputSequence,
      fontSize: fontSize(),
      toast: shownToasts.map((toast) => toast.textContent).join(''),
      root: serializeBody(this),
      modal: modal ? this.targets.idOf(modal) : 0,
      hash: location.hash,
    });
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
