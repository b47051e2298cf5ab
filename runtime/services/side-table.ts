/**
 * A weak table that keeps each value on its key, under a hidden property. The build puts it in the place of the
 * document model's weak maps, whose entries the engine cannot free while a value refers to its key.
 */
export class SideTable<Key extends object, Value> {
  private readonly slot = Symbol('native DOM metadata');

  has(key: Key): boolean {
    return Object.hasOwn(Object(key), this.slot);
  }

  get(key: Key): Value | undefined {
    return this.has(key) ? (Reflect.get(key, this.slot) as Value) : undefined;
  }

  set(key: Key, value: Value): this {
    Object.defineProperty(key, this.slot, { value, writable: true, configurable: true });
    return this;
  }

  delete(key: Key): boolean {
    return this.has(key) && Reflect.deleteProperty(key, this.slot);
  }
}
