import type { Callback, Callbacks, LaunchConfig, Operations, WebAnswer, WebRequest } from '#runtime/protocol.ts';
import type { AppPackage } from '../apps.ts';
import { computations } from '../operations/computations.ts';
import { dispatcher, type HostCall } from '../operations/dispatch.ts';
import { assetOperations } from '../operations/files.ts';
import { openStore, type Store } from '../operations/store.ts';
import type { Clock } from './clock.ts';
import { isMediaType, MediaLibrary, type Medium } from './media-library.ts';
import { type Destination, destinationOf } from './navigation.ts';
import type { Network, NetworkReply } from './network.ts';
import { ScriptEngine } from './script-engine.ts';

type ScreenOperation = 'render' | 'focus' | 'scroll' | 'video' | 'route' | 'accountChanged' | 'error';
type UserOperation = 'notice' | 'confirm' | 'clipboard' | 'share' | 'download' | 'pick' | 'downloadMedia';

/** The phone around an app: the preview, or a test's driver. */
export interface Device extends Pick<Operations, ScreenOperation | UserOperation> {
  /** A fresh engine is about to run: node ids and input sequence numbers start anew. */
  reset(): void;
  /** The destinations that a session cannot reach by itself. */
  open(destination: Exclude<Destination, { to: 'page' | 'export' | 'workbench' }>): void;
}

interface SessionOptions {
  app: AppPackage;
  config: LaunchConfig;
  storeFolder: string;
  platformOrigin: string;
  clock: Clock;
  network: Network;
  device: Device;
  /** Lets a test watch or break the bridge. */
  wrapBridge?(call: HostCall): HostCall;
}

/** All that ends with one engine. */
interface Run {
  engine?: ScriptEngine;
  store: Store;
  timers: Map<number, () => void>;
  requests: Set<number>;
}

const textOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

const mimeOf = ({ headers }: NetworkReply) => headers['content-type']?.split(';')[0] ?? '';

/** One running app: its engine, its store, and the operations and callbacks between them. */
export class AppSession {
  readonly media = new MediaLibrary();
  readonly config: LaunchConfig;
  /** Settles when the latest start has finished. */
  started: Promise<void> = Promise.resolve();
  private run?: Run;

  constructor(private readonly options: SessionOptions) {
    this.config = { role: options.app.role, ...options.config };
  }

  /** Starts a fresh engine on the same store. `address` is where the workbench's sign-in came back to. */
  start(address?: string): Promise<void> {
    this.started = this.started.then(() => this.boot(address));
    return this.started;
  }

  stop(): void {
    for (const cancel of this.run?.timers.values() ?? []) cancel();
    this.run?.store.close();
    this.run = undefined;
  }

  /** Calls the script, if it has that callback. What it throws reaches the caller. */
  call<Name extends Callback>(name: Name, ...args: Parameters<Callbacks[Name]>) {
    const engine = this.run?.engine;
    return (engine?.has(name) ? engine.call(name, args) : undefined) as
      | Awaited<ReturnType<Callbacks[Name]>>
      | undefined;
  }

  /** `call` for the launcher's own occasions: what the script throws is reported, and the app runs on. */
  notify<Name extends Callback>(name: Name, ...args: Parameters<Callbacks[Name]>) {
    return this.reporting(() => this.call(name, ...args));
  }

  navigate(address: string): void {
    const { app, platformOrigin, device } = this.options;
    const destination = destinationOf(address, app.kind, platformOrigin);
    if (destination.to === 'page') this.showPage(destination.path, destination.fragment);
    else if (destination.to === 'export') this.notify('__download');
    else if (destination.to === 'workbench') void this.start(destination.address);
    else if (destination.to === 'outside' && app.kind === 'workbench') void this.followRedirect(destination.address);
    else device.open(destination);
  }

  /** The content behind a media handle, or behind an address that the app shows or downloads. */
  async readResource(address: string): Promise<Medium | undefined> {
    const held = this.media.find(address);
    if (held) return held;
    const reply = await this.get(address);
    return reply?.status === 200 ? { mime: mimeOf(reply), bytes: reply.bytes } : undefined;
  }

  hasOpenTransaction(): boolean {
    return this.run?.store.hasOpenTransaction() ?? false;
  }

  heapSize(): number {
    return this.run?.engine?.heapSize() ?? 0;
  }

  memorySize(): number {
    return this.run?.engine?.memorySize() ?? 0;
  }

  private async boot(address?: string): Promise<void> {
    const { app, clock, device, storeFolder, wrapBridge = (call) => call } = this.options;
    this.stop();
    const run: Run = { store: openStore(storeFolder), timers: new Map(), requests: new Set() };
    this.run = run;
    const engine = await ScriptEngine.create(wrapBridge(dispatcher(this.operationsOf(run))), clock.now);
    if (this.run !== run) return;
    run.engine = engine;
    device.reset();

    this.reporting(() => {
      for (const [index, script] of app.scripts.entries()) {
        engine.load(script);
        if (index === 0) this.call('__startBackend');
      }
      if (app.kind !== 'workbench') return;
      const { width, height } = this.config;
      if (width && height) this.call('__viewport', width, height);
      this.call('__start', address);
    });
  }

  private operationsOf(run: Run): Operations {
    const { app, clock, device } = this.options;
    const { reset, open, ...deviceOperations } = device;

    const cancelTimer: Operations['cancelTimer'] = ({ id }) => {
      run.timers.get(id)?.();
      run.timers.delete(id);
      return null;
    };
    // No callback is made inside a bridge call, so whatever enters the script again waits for its turn.
    const afterwards = (task: () => void) => {
      clock.schedule(() => this.run === run && task(), 0);
      return null;
    };
    const send = (request: WebRequest) => {
      void this.perform(run, request);
      return null;
    };

    return {
      ...computations,
      ...run.store.operations,
      ...assetOperations(app.assetsFolder),
      ...deviceOperations,
      config: () => this.config,
      backendReady: () => null,
      readMedia: ({ source }) => this.media.dataUrl(source),
      timer: ({ id, delay }) => {
        cancelTimer({ id });
        const fire = () => run.timers.delete(id) && this.notify('__timer', id);
        run.timers.set(id, clock.schedule(fire, Math.max(0, delay)));
        return null;
      },
      cancelTimer,
      request: send,
      fetch: send,
      cancelRequest: ({ id }) => {
        run.requests.delete(id);
        return null;
      },
      navigate: ({ url }) => afterwards(() => this.navigate(url)),
      reload: () => afterwards(() => void this.start()),
    };
  }

  private async perform(run: Run, { id, ...request }: WebRequest): Promise<void> {
    run.requests.add(id);
    const answer = await this.options.network(request).then(
      (reply) => this.answerOf(reply),
      (error) => ({ error: textOf(error) }),
    );
    if (this.run === run && run.requests.delete(id)) this.notify('__response', id, answer);
  }

  private answerOf(reply: NetworkReply): WebAnswer {
    const { status, headers, bytes } = reply;
    const mime = mimeOf(reply);
    if (this.options.app.kind === 'video' && isMediaType(mime)) {
      return { status, headers, media: this.media.add({ mime, bytes }), mime, size: bytes.length };
    }
    return { status, headers, body: Buffer.from(bytes).toString('utf8') };
  }

  private showPage(path: string, fragment: string): void {
    this.config.path = path;
    this.options.device.scroll({ y: 0 });
    this.notify('__page', path);
    if (fragment) this.options.device.open({ to: 'fragment', fragment });
  }

  /** There is no browser to sign in with: an identity provider that answers at once with a redirect is followed. */
  private async followRedirect(address: string): Promise<void> {
    const location = (await this.get(address))?.headers.location;
    if (location) this.navigate(location);
    else this.options.device.open({ to: 'outside', address });
  }

  private get(url: string): Promise<NetworkReply | undefined> {
    return this.options.network({ url, method: 'GET', headers: {}, body: null }).catch(() => undefined);
  }

  private reporting<Result>(run: () => Result): Result | undefined {
    try {
      return run();
    } catch (error) {
      this.options.device.error({ message: textOf(error) });
      return undefined;
    }
  }
}
