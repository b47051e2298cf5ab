import type { Size } from './geometry.ts';

// The remembered size is a convenience: storage that fails is no reason to trouble the user.

const SIZE_KEY = 'ixu-mlm-panel-size-v1';
const LARGEST_SIDE = 10_000;

const isSide = (value: unknown): value is number => typeof value === 'number' && value > 0 && value <= LARGEST_SIDE;

export function readPanelSize(): Size | undefined {
  try {
    const { width, height }: { width?: unknown; height?: unknown } = JSON.parse(localStorage.getItem(SIZE_KEY) ?? '{}');
    return isSide(width) && isSide(height) ? { width, height } : undefined;
  } catch {
    return undefined;
  }
}

export function storePanelSize({ width, height }: Size): void {
  try {
    localStorage.setItem(SIZE_KEY, JSON.stringify({ width, height }));
  } catch {
    // The size then lasts as long as the page.
  }
}
