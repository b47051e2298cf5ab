import type { Callback, Callbacks, EventData, LaunchConfig, LocalRequestInit } from '#runtime/protocol.ts';
import type { RenderTree } from '#runtime/trees.ts';
import type { AppPackage } from '../apps.ts';
import type { Medium } from '../engine/media-library.ts';
import { networkOver } from '../engine/network.ts';
import { AppSession, type Device } from '../engine/session.ts';
import type { Platform } from '../platform/platform.ts';
import { EVENT_TYPES, type Gesture } from '../screen/input.ts';
import { type ViewElement, viewOf } from '../screen/view.ts';
import { Recorder } from './recorder.ts';
import { Screen, type Target } from './screen.ts';
import { TestNetwork } from './test-network.ts';
import type { VirtualClock } from './virtual-clock.ts';

/** The time that one step of a user takes: one tick of the exchange clients' render loop. */
const STEP_MS = 120;

interface DriverOptions {
  app: AppPackage;
  config: LaunchConfig;
  storeFolder: string;
  platformOrigin: string;
  platform: Platform;
  clock: VirtualClock;
}

/** Uses a built app as a person would, through its render trees. Every step waits until the app is idle again. */
export class AppDriver {
  readonly host = new Recorder();
  readonly network: TestNetwork;
  readonly session: AppSession;
  readonly platform: Platform;
  readonly clock: VirtualClock;
  /** What the user answers to the host's confirmation dialog. */
  confirms = true;
  /** Unless this is set, a step fails when the app throws or sends `error`. */
  allowsErrors = false;
  readonly errors: string[] = [];
  /** How many trees the app has sent. */
  renders = 0;

  private lastTree?: RenderTree;
  private lastScreen?: Screen;
  private sequence = 0;

  constructor(readonly options: DriverOptions) {
    this.platform = options.platform;
    this.clock = options.clock;
    this.network = new TestNetwork(networkOver(options.platform.fetch, options.platformOrigin));
    this.session = new AppSession({
      ...options,
      network: this.network.send,
      device: this.device(),
      wrapBridge: (call) => this.host.around(call),
    });
  }

  get tree(): RenderTree {
    if (!this.lastTree) throw new Error('The app has sent no tree');
    return this.lastTree;
  }

  get screen(): Screen {
    this.lastScreen ??= new Screen(viewOf(this.tree));
    return this.lastScreen;
  }

  // Reading the screen.

  all(selector: string): Element[] {
    return [...this.screen.root.querySelectorAll(selector)];
  }

  has(selector: string): boolean {
    return this.all(selector).length > 0;
  }

  texts(selector: string): string[] {
    return this.all(selector).map((element) => element.textContent ?? '');
  }

  /** The text of the whole screen, or of everything that the selector matches. */
  text(selector?: string): string {
    return selector ? this.texts(selector).join('\n') : (this.screen.root.textContent ?? '');
  }

  /** The record of a button or any other element. */
  node(target: Target): ViewElement {
    return this.screen.recordOf(this.screen.tappable(target));
  }

  /** The record of a field, with its `value`, `checked` and `options`. */
  field(target: Target): ViewElement {
    return this.screen.recordOf(this.screen.field(target));
  }

  isDisabled(target: Target): boolean {
    return 'disabled' in this.node(target).attrs;
  }

  // Using the app.

  click(target: Target): Promise<void> {
    return this.use(this.node(target), ['press', {}], ['tap', {}]);
  }

  /** Types into a text field and leaves it, or chooses a select's option by its value or its label. */
  fill(target: Target, value: string): Promise<void> {
    const field = this.field(target);
    if (!field.options) return this.use(field, ['type', { value }], ['commit', { value }], ['blur', {}]);
    const option =
      field.options.find((offered) => offered.value === value) ??
      field.options.find(({ label }) => label.includes(value));
    if (!option) throw new Error(`No option "${value}" among ${JSON.stringify(field.options)}`);
    return this.use(field, ['choose', { value: option.value }]);
  }

  /** Fills several fields in turn, given by their labels. */
  async fillAll(values: Record<string, string>, within?: string): Promise<void> {
    for (const [text, value] of Object.entries(values)) await this.fill({ text, within }, value);
  }

  /** Types into a text field and stays in it. */
  type(target: Target, value: string): Promise<void> {
    return this.use(this.field(target), ['type', { value }]);
  }

  check(target: Target, checked = true): Promise<void> {
    return this.use(this.field(target), ['choose', { checked }]);
  }

  pressKey(target: Target, key: string): Promise<void> {
    return this.use(this.field(target), ['key', { key }]);
  }

  /** Answers the file picker that the app opened last. */
  async pickFiles(files: (Medium & { name: string })[]): Promise<void> {
    const picker = this.host.sent('pick').at(-1);
    if (!picker) throw new Error('The app has opened no file picker');
    const picked = files.map(({ name, ...medium }) => this.session.media.addPicked(name, medium));
    await this.call('__files', picker.id, picked);
  }

  async back(): Promise<boolean> {
    return Boolean(await this.call('__back'));
  }

  /** Follows an address as if the app had asked for it, such as "/quelm/me". */
  async open(address: string): Promise<void> {
    this.session.navigate(address);
    await this.settle();
  }

  /** Makes any callback, as one step. */
  async call<Name extends Callback>(name: Name, ...args: Parameters<Callbacks[Name]>) {
    const answer = this.session.call(name, ...args);
    await this.settle();
    return answer;
  }

  /** Asks the exchange's backend directly, as another party would. No time passes. */
  request(url: string, init?: LocalRequestInit): { status: number; body: string } {
    const answer = this.session.call('__localRequest', url, init);
    if (!answer) throw new Error(`No answer to ${url}`);
    return answer;
  }

  /** A fresh engine on the same store, with any changes to the launch configuration. */
  async restart(config: LaunchConfig = {}): Promise<void> {
    Object.assign(this.session.config, config);
    await this.session.start();
    await this.settle();
  }

  /** Lets time pass, with every timer that falls due and every answer that it asks for. */
  async advance(milliseconds: number): Promise<void> {
    const limit = this.clock.now() + milliseconds;
    do {
      await this.network.idle();
      await this.session.started;
      await this.network.idle();
    } while (this.clock.runNext(limit));
    if (!this.allowsErrors && this.errors.length > 0) throw new Error(`The app reported: ${this.errors.join('\n')}`);
  }

  async settle(): Promise<void> {
    await this.advance(STEP_MS);
    if (this.options.app.kind === 'exchange') await this.expectNothingUnsent();
  }

  /** The render loop skips the ticks in which it has noticed no change; a forced render shows whether it missed one. */
  private async expectNothingUnsent(): Promise<void> {
    const before = this.renders;
    this.session.call('__render');
    if (this.renders !== before) throw new Error('The app had changed without sending its tree');
  }

  private async use(node: ViewElement, ...gestures: [Gesture, EventData][]): Promise<void> {
    if ('disabled' in node.attrs) throw new Error(`<${node.tag}> is disabled: ${JSON.stringify(node)}`.slice(0, 400));
    for (const [gesture, data] of gestures) {
      for (const type of EVENT_TYPES[this.options.app.kind][gesture] ?? []) {
        this.session.call('__event', node.id, type, { ...data, sequence: ++this.sequence });
      }
    }
    await this.settle();
  }

  private device(): Device {
    // The recorder has already noted each of these.
    const noted = () => null;
    return {
      reset: () => {
        this.sequence = 0;
        this.show(undefined);
      },
      render: (tree) => {
        this.renders++;
        this.show(tree);
        return null;
      },
      error: ({ message }) => {
        this.errors.push(message);
        return null;
      },
      confirm: () => this.confirms,
      open: noted,
      focus: noted,
      scroll: noted,
      video: noted,
      route: noted,
      accountChanged: noted,
      notice: noted,
      clipboard: noted,
      share: noted,
      download: noted,
      downloadMedia: noted,
      pick: noted,
    };
  }

  private show(tree: RenderTree | undefined): void {
    this.lastTree = tree;
    this.lastScreen = undefined;
  }
}
