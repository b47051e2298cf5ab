/**
 * Computes where the assistant's launcher and panel stand and how large the panel is, in the
 * pixels of the viewport. The functions are pure: a `PanelLayout` goes in, and the free room and
 * default size derived from it bound any wanted size. `panelRect` places the panel for display,
 * while `resizePanel` takes a rectangle as it was when the gesture began and the total offset
 * since then.
 */
export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

export type Rect = Point & Size;

/** -1 for the top-left handle, 1 for the bottom-right one. */
export type Direction = -1 | 1;

export interface PanelLayout {
  viewport: Size;
  launcher: Point;
  /** The panel can be resized, and keeps its size. */
  desktopResize: boolean;
  panelSize?: Size;
  /**
   * Where it is absent, the place is worked out from the launcher.
   */
  panelOrigin?: Point;
}

const LAUNCHER_MARGIN = 8;
const PANEL_MARGIN = 12;
const DEFAULT_PANEL: Size = { width: 420, height: 610 };
const GAP = 10;
export const DEFAULT_LAUNCHER: Size = { width: 166, height: 48 };

export const arrowSteps: Record<string, Point> = {
  ArrowLeft: { x: -20, y: 0 },
  ArrowRight: { x: 20, y: 0 },
  ArrowUp: { x: 0, y: -20 },
  ArrowDown: { x: 0, y: 20 },
};

export const moved = (point: Point, by: Point): Point => ({ x: point.x + by.x, y: point.y + by.y });

export const offsetFrom = (start: Point, pointer: { clientX: number; clientY: number }): Point => ({
  x: pointer.clientX - start.x,
  y: pointer.clientY - start.y,
});

/** Keeps a box inside the viewport; where there is no room, the top and left margins win. */
function keepInside(point: Point, size: Size, viewport: Size, margin: number): Point {
  // The margin is applied last. A box 400 wide in a viewport of 360 with margin 12 has a right
  // limit of -52, so x becomes 12 and the overflow is on the right.
  return {
    x: Math.max(margin, Math.min(point.x, viewport.width - size.width - margin)),
    y: Math.max(margin, Math.min(point.y, viewport.height - size.height - margin)),
  };
}

/**
 * A viewport of 1200 by 900 gives (1020, 810), which leaves 14 to the right of a launcher of the
 * default size and 42 below it.
 */
export function initialLauncher(viewport: Size): Point {
  return { x: Math.max(PANEL_MARGIN, viewport.width - 180), y: Math.max(PANEL_MARGIN, viewport.height - 90) };
}

export function clampLauncher(point: Point, launcher: Size, viewport: Size): Point {
  return keepInside(point, launcher, viewport, LAUNCHER_MARGIN);
}

/**
 * Counts the gap to the launcher and the margin at the edge, and never goes below zero. With a
 * height of 900 and the launcher at y 810, there is 788 above and 20 below.
 */
function roomAround({ launcher, viewport }: PanelLayout) {
  return {
    above: Math.max(0, launcher.y - GAP - PANEL_MARGIN),
    below: Math.max(0, viewport.height - launcher.y - DEFAULT_LAUNCHER.height - GAP - PANEL_MARGIN),
  };
}

function largestSize({ width, height }: Size): Size {
  return { width: width - 2 * PANEL_MARGIN, height: height - 2 * PANEL_MARGIN };
}

function defaultSize(layout: PanelLayout): Size {
  const largest = largestSize(layout.viewport);
  const { above, below } = roomAround(layout);
  // A resizable panel may use the viewport's full height and so overlap the launcher; any other is
  // limited to the roomier side.
  const room = layout.desktopResize ? Math.max(0, largest.height) : Math.max(above, below);
  return { width: Math.min(DEFAULT_PANEL.width, largest.width), height: Math.min(DEFAULT_PANEL.height, room) };
}

/** The default size is the smallest, unless the room is smaller still. */
function fitted(wanted: Size, layout: PanelLayout, room: Size): Size {
  const smallest = defaultSize(layout);
  return {
    width: Math.min(room.width, Math.max(smallest.width, wanted.width)),
    height: Math.min(room.height, Math.max(smallest.height, wanted.height)),
  };
}

/** The panel opens on the side of the launcher that has more room, unless a resize has placed it. */
export function panelRect(layout: PanelLayout): Rect {
  const { viewport, launcher, desktopResize, panelSize, panelOrigin } = layout;
  const standard = defaultSize(layout);
  const size = desktopResize ? fitted(panelSize ?? standard, layout, largestSize(viewport)) : standard;

  const { above, below } = roomAround(layout);
  // Equal room goes to the upper side. The result may still lie outside the viewport: with a
  // height of 900, a launcher at y 300 and a panel 610 high, y is 358 here, and `keepInside` lifts
  // it to 278.
  const y = above >= below ? launcher.y - size.height - GAP : launcher.y + DEFAULT_LAUNCHER.height + GAP;
  const origin = desktopResize && panelOrigin ? panelOrigin : { x: launcher.x, y };
  return { ...keepInside(origin, size, viewport, PANEL_MARGIN), ...size };
}

/** Moves one corner of `rect` by `offset`; the opposite corner stays in place. */
export function resizePanel(layout: PanelLayout, rect: Rect, direction: Direction, offset: Point): Rect {
  // For the top-left handle the sign turns round: a move of -20 in x widens the panel by 20.
  const wanted = { width: rect.width + direction * offset.x, height: rect.height + direction * offset.y };
  if (direction > 0) {
    const { width, height } = layout.viewport;
    const room = { width: width - rect.x - PANEL_MARGIN, height: height - rect.y - PANEL_MARGIN };
    return { x: rect.x, y: rect.y, ...fitted(wanted, layout, room) };
  }
  const right = rect.x + rect.width;
  const bottom = rect.y + rect.height;
  // The room reaches from the fixed corner to the opposite margin. The origin is then derived from
  // the fitted size, not the wanted one, so a limited resize does not push the fixed corner away.
  const size = fitted(wanted, layout, { width: right - PANEL_MARGIN, height: bottom - PANEL_MARGIN });
  return { x: right - size.width, y: bottom - size.height, ...size };
}
