/*
 * Holds the launcher's position, the viewport and the panel's size in one layout state, and
 * derives the panel's rectangle from it on each render. Viewport and media query events refresh
 * the layout, while moveLauncher and resize change it on the user's behalf. The size is read from
 * storage for the first layout and written back by an effect. The resizing ref belongs to the
 * resize handles but lives here, so that a viewport change can end their drag.
 */
import { useEffect, useRef, useState } from 'react';
import {
  clampLauncher,
  DEFAULT_LAUNCHER,
  type Direction,
  initialLauncher,
  type PanelLayout,
  type Point,
  panelRect,
  type Rect,
  resizePanel,
  type Size,
} from './geometry.ts';
import { readPanelSize, storePanelSize } from './stored-size.ts';

/**
 * All three conditions must hold, so a device whose main pointer is a finger fails whatever its
 * width.
 */
const DESKTOP_QUERY = '(min-width: 768px) and (hover: hover) and (pointer: fine)';

interface ResizeGesture {
  start: Point;
  rect: Rect;
  direction: Direction;
  pointerId: number;
}

const windowSize = (): Size => ({ width: window.innerWidth, height: window.innerHeight });

/**
 * The visual viewport is the part really visible, for instance under pinch zoom; browsers without
 * it fall back to the window. Its numbers are copied out because the object itself is live.
 */
function viewportSize(): Size {
  const { width, height } = window.visualViewport ?? windowSize();
  return { width, height };
}

function initialLayout(): PanelLayout {
  return {
    viewport: windowSize(),
    launcher: initialLauncher(windowSize()),
    desktopResize: matchMedia(DESKTOP_QUERY).matches,
    panelSize: readPanelSize(),
  };
}

export type Placement = ReturnType<typeof usePlacement>;

/** Where the launcher and the panel lie; both are kept on screen while the viewport changes. */
export function usePlacement() {
  const [layout, setLayout] = useState(initialLayout);
  const launcherElement = useRef<HTMLButtonElement>(null);
  const resizing = useRef<ResizeGesture>(undefined);

  function clamp(point: Point): Point {
    // The default serves before the element is mounted and also when it measures 0, as a hidden
    // element does, hence || and not ??.
    const width = launcherElement.current?.offsetWidth || DEFAULT_LAUNCHER.width;
    const height = launcherElement.current?.offsetHeight || DEFAULT_LAUNCHER.height;
    return clampLauncher(point, { width, height }, viewportSize());
  }

  useEffect(() => {
    const desktop = matchMedia(DESKTOP_QUERY);
    function track(): void {
      // The rectangle kept by a drag was taken in the old viewport, so the drag is dropped.
      resizing.current = undefined;
      const display = { viewport: viewportSize(), desktopResize: desktop.matches };
      setLayout((current) => ({ ...current, ...display, launcher: clamp(current.launcher) }));
    }

    // The first layout was made before the launcher could be measured; this run clamps it with its
    // real size.
    track();
    window.addEventListener('resize', track);
    window.visualViewport?.addEventListener('resize', track);
    desktop.addEventListener('change', track);
    return () => {
      window.removeEventListener('resize', track);
      window.visualViewport?.removeEventListener('resize', track);
      desktop.removeEventListener('change', track);
    };
  }, []);

  useEffect(() => {
    if (layout.panelSize) storePanelSize(layout.panelSize);
  }, [layout.panelSize]);

  function moveLauncher(to: Point): void {
    // Clears the corner that a resize has fixed, so panelRect no longer gets it once the launcher
    // has moved.
    setLayout((current) => ({ ...current, launcher: clamp(to), panelOrigin: undefined }));
  }

  function resize(rect: Rect, direction: Direction, offset: Point): void {
    // A resize may shift the corner as well as the size, so both are stored.
    const { x, y, width, height } = resizePanel(layout, rect, direction, offset);
    setLayout((current) => ({ ...current, panelSize: { width, height }, panelOrigin: { x, y } }));
  }

  return { ...layout, panel: panelRect(layout), launcherElement, resizing, moveLauncher, resize };
}
