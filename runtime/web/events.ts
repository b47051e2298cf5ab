interface PlainEvent {
  type: string;
}

type Listener = (event: PlainEvent) => void;

/** A minimal event target: no listener options, no propagation, no default prevention. */
export class Events {
  private readonly listeners = new Map<string, Set<Listener>>();

  addEventListener(type: string, listener: Listener): void {
    this.listeners.set(type, (this.listeners.get(type) ?? new Set<Listener>()).add(listener));
  }

  removeEventListener(type: string, listener: Listener): void {
    this.listeners.get(type)?.delete(listener);
  }

  dispatchEvent(event: PlainEvent): void {
    for (const listener of this.listeners.get(event.type) ?? []) listener(event);
  }
}

/** The workbench's event target answers as a browser's does when no listener objects. */
export class WorkbenchEvents extends Events {
  override dispatchEvent(event: PlainEvent): true {
    super.dispatchEvent(event);
    return true;
  }
}
