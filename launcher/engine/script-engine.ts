import {
  newQuickJSWASMModule,
  newVariant,
  type QuickJSContext,
  type QuickJSHandle,
  RELEASE_SYNC,
  type VmCallResult,
} from 'quickjs-emscripten';
import type { Script } from '../apps.ts';
import type { HostCall } from '../operations/dispatch.ts';

const HEAP_LIMIT = 256 * 1024 * 1024;
const WASM_PAGE = 64 * 1024;
const INITIAL_PAGES = 256;
// Low enough that the engine meets its own limit, which a script can catch, before Node meets its own.
const STACK_LIMIT = 320 * 1024;

/** Makes the language's own `Date` read the given clock. */
const SET_CLOCK = `(now) => {
  Date.now = now;
  globalThis.Date = new Proxy(Date, {
    construct: (target, args, subclass) => Reflect.construct(target, args.length ? args : [now()], subclass),
  });
}`;

/** The engine collects cycles only when it has grown enough, so this makes it grow until one of ours is gone. */
const COLLECT_GARBAGE = `{
  const watched = new WeakRef(((cycle) => (cycle.self = cycle))({}));
  for (const ballast = []; watched.deref(); ) ballast.push({});
}`;

/** What a script threw. */
class ScriptError extends Error {}

/** One bare engine: the language and `NativeHost`. It has a memory of its own, so dropping it frees everything. */
export class ScriptEngine {
  private readonly parse: QuickJSHandle;
  private readonly stringify: QuickJSHandle;

  private constructor(
    private readonly context: QuickJSContext,
    private readonly memory: WebAssembly.Memory,
  ) {
    this.parse = this.unwrap(context.evalCode('JSON.parse'));
    this.stringify = this.unwrap(context.evalCode('JSON.stringify'));
  }

  static async create(hostCall: HostCall, now?: () => number): Promise<ScriptEngine> {
    const wasmMemory = new WebAssembly.Memory({ initial: INITIAL_PAGES, maximum: HEAP_LIMIT / WASM_PAGE });
    const runtime = (await newQuickJSWASMModule(newVariant(RELEASE_SYNC, { wasmMemory }))).newRuntime();
    runtime.setMemoryLimit(HEAP_LIMIT);
    runtime.setMaxStackSize(STACK_LIMIT);

    const engine = new ScriptEngine(runtime.newContext(), wasmMemory);
    engine.installBridge(hostCall);
    if (now) engine.installClock(now);
    return engine;
  }

  load({ name, source }: Script): void {
    this.enter(() => this.context.evalCode(source, name, { type: 'global' })).dispose();
  }

  has(name: string): boolean {
    return this.context
      .getProp(this.context.global, name)
      .consume((value) => this.context.typeof(value) === 'function');
  }

  /**
   * Calls a global function, then runs the continuations that it queued. Arguments and answer travel as JSON; a
   * promise is answered by its value, or by undefined while it still waits for the host.
   */
  call(name: string, args: readonly unknown[]): unknown {
    const { context } = this;
    const handles = [context.getProp(context.global, name), ...args.map((value) => this.toHandle(value))];
    const [callee = context.undefined, ...values] = handles;
    try {
      return this.enter(() => context.callFunction(callee, context.undefined, values)).consume((answer) =>
        this.settledValue(answer),
      );
    } finally {
      for (const handle of handles) handle.dispose();
    }
  }

  /** The bytes that the engine's live objects take. */
  heapSize(): number {
    this.load({ name: 'collect-garbage', source: COLLECT_GARBAGE });
    return this.context.runtime.computeMemoryUsage().consume((usage) => this.context.dump(usage).memory_used_size);
  }

  /** The bytes that the engine has claimed. It gives none back, so this is its peak, and what its limit applies to. */
  memorySize(): number {
    return this.memory.buffer.byteLength;
  }

  private installBridge(hostCall: HostCall): void {
    const { context } = this;
    const call = context.newFunction('call', (operation, argumentsJson) =>
      context.newString(hostCall(context.getString(operation), context.getString(argumentsJson))),
    );
    const nativeHost = context.newObject();
    context.setProp(nativeHost, 'call', call);
    context.setProp(context.global, 'NativeHost', nativeHost);
  }

  private installClock(now: () => number): void {
    const { context } = this;
    const clock = context.newFunction('now', () => context.newNumber(now()));
    this.unwrap(context.callFunction(this.unwrap(context.evalCode(SET_CLOCK)), context.undefined, clock));
  }

  private enter(run: () => VmCallResult<QuickJSHandle>): QuickJSHandle {
    const result = run();
    const jobs = this.context.runtime.executePendingJobs();
    if (jobs.error) throw this.toError(jobs.error);
    return this.unwrap(result);
  }

  private settledValue(answer: QuickJSHandle): unknown {
    const state = this.context.getPromiseState(answer);
    if (state.type === 'pending') return undefined;
    if (state.type === 'rejected') throw this.toError(state.error);
    return state.notAPromise ? this.fromHandle(answer) : state.value.consume((value) => this.fromHandle(value));
  }

  private toHandle(value: unknown): QuickJSHandle {
    const { context } = this;
    if (value === undefined) return context.undefined;
    return context
      .newString(JSON.stringify(value))
      .consume((json) => this.unwrap(context.callFunction(this.parse, context.undefined, json)));
  }

  private fromHandle(handle: QuickJSHandle): unknown {
    const { context } = this;
    return this.unwrap(context.callFunction(this.stringify, context.undefined, handle)).consume((json) =>
      context.typeof(json) === 'string' ? JSON.parse(context.getString(json)) : undefined,
    );
  }

  private unwrap(result: VmCallResult<QuickJSHandle>): QuickJSHandle {
    if (result.error) throw this.toError(result.error);
    return result.value;
  }

  private toError(handle: QuickJSHandle): ScriptError {
    const thrown: unknown = handle.consume((value) => this.context.dump(value));
    const { name, message, stack } = Object(thrown);
    return new ScriptError(message === undefined ? String(thrown) : `${name}: ${message}\n${stack ?? ''}`);
  }
}
