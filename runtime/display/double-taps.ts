/** Nobody can have read a button any sooner: a tap that comes before this is the second half of a double tap. */
const DOUBLE_TAP_MS = 400;

/** Whether a moment is so recent. A clock that has been set back since must not keep a button dead until it catches up. */
const isJustNow = (moment: number): boolean => Math.abs(Date.now() - moment) < DOUBLE_TAP_MS;

type Position = string | number | undefined;

interface Tree<Node> {
  parentOf(node: Node): Node | null;
  /** Tells a node from its siblings. Undefined for one that takes all of their room, wherever that was tapped. */
  positionOf(node: Node): Position;
}

/** A node and its ancestors, each with its position. */
type Place<Node> = { node: Node; position: Position }[];

interface Tap<Node> {
  place: Place<Node>;
  /** The id by which the host named the tapped node. */
  id?: number;
  /** When the command had gone through which the tap had started. */
  doneAt: number;
}

/** Nothing is laid out here, so what has replaced a node is known by its position below the nodes that have stayed. */
function isSamePlace<Node>(before: Place<Node>, now: Place<Node>): boolean {
  const stayed = now.findIndex(({ node }, depth) => node === before[depth]?.node);
  return (
    stayed >= 0 &&
    now.slice(0, stayed).every(({ position }, depth) => {
      const earlier = before[depth]?.position;
      return position === undefined || earlier === undefined || position === earlier;
    })
  );
}

/**
 * Knows the second half of a double tap, which is not meant for what the first half has brought to its place: the next
 * step, the next record's button, or the same button that is ready to send again.
 */
export class DoubleTaps<Node> {
  private latest: Tap<Node> = { place: [], doneAt: 0 };

  constructor(private readonly tree: Tree<Node>) {}

  /**
   * Takes note of an input, and tells whether the user means it. A slow phone may still name a node that has been replaced,
   * wherever `node`, its successor, stands. So a host whose taps reach successors gives the `id` that it named.
   */
  isMeant(node: Node, isTap: boolean, id?: number): boolean {
    const { latest } = this;
    const place = this.placeOf(node);
    const isSameName = id !== undefined && id === latest.id;
    const isSecondHalf = isTap && isJustNow(latest.doneAt) && (isSameName || isSamePlace(latest.place, place));
    if (!isSecondHalf) this.latest = { place, id, doneAt: 0 };
    return !isSecondHalf;
  }

  /** To be called as a command starts. The function returned is to be called once the command has gone through. */
  follow(): () => void {
    const tap = this.latest;
    return () => {
      tap.doneAt = Date.now();
    };
  }

  private placeOf(tapped: Node): Place<Node> {
    const { parentOf, positionOf } = this.tree;
    const place: Place<Node> = [];
    for (let node: Node | null = tapped; node; node = parentOf(node)) place.push({ node, position: positionOf(node) });
    return place;
  }
}
