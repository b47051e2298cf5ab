import { isElement } from './nodes.ts';

/** The ids under which the host knows nodes. A node keeps its id for life, and no id is given twice. */
export class NodeTable {
  private readonly ids = new WeakMap<Node, number>();
  private readonly nodes = new Map<number, Node>();
  private lastId = 0;

  idOf(node: Node): number {
    let id = this.ids.get(node);
    if (id === undefined) {
      id = ++this.lastId;
      this.ids.set(node, id);
    }
    this.nodes.set(id, node);
    return id;
  }

  element(id: number): Element | undefined {
    const node = this.nodes.get(id);
    return node && isElement(node) ? node : undefined;
  }

  connectedElement(id: number): Element | undefined {
    const element = this.element(id);
    return element?.isConnected ? element : undefined;
  }

  drop(node: Node): void {
    this.nodes.delete(this.ids.get(node) ?? 0);
  }

  dropDisconnected(): void {
    this.nodes.forEach((node, id) => {
      if (!node.isConnected) this.nodes.delete(id);
    });
  }
}
