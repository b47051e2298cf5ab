type Listener<Args extends unknown[]> = (...args: Args) => void;

/** Calls listeners synchronously, in the order in which they subscribed. A listener that throws ends the emission. */
export class EventEmitter<Args extends unknown[] = unknown[]> {
  private readonly listeners = new Map<string, Set<Listener<Args>>>();

  on(name: string, listener: Listener<Args>): this {
    const listeners = this.listeners.get(name) ?? new Set();
    this.listeners.set(name, listeners.add(listener));
    return this;
  }

  off(name: string, listener: Listener<Args>): this {
    this.listeners.get(name)?.delete(listener);
    return this;
  }

  removeListener(name: string, listener: Listener<Args>): this {
    return this.off(name, listener);
  }

  emit(name: string, ...args: Args): true {
    for (const listener of this.listeners.get(name) ?? []) listener(...args);
    return true;
  }

  /** There is no limit on listeners, so there is none to raise. */
  setMaxListeners(_count: number): this {
    return this;
  }
}
