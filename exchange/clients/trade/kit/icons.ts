/*
 * Wraps path outlines in one common SVG frame and offers the finished pictures by name. They are
 * built once, when the module loads, and shared by the views that use them. The stroke follows the
 * surrounding text colour, and the picture is hidden from screen readers, so a button showing only
 * an icon needs its own label.
 */
import { html } from '#runtime/markup.ts';

// The host draws each picture without a style sheet, so it carries its own stroke.
const icon = (path: string) => html`
  <svg class="icon" xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" width="24" height="24" aria-hidden="true"
    fill="none" stroke="currentColor" stroke-width="1.7" stroke-linecap="round" stroke-linejoin="round"
  ><path d="${path}"></path></svg>`;

/**
 * Coordinates belong to the 24 by 24 view box. Circles are drawn as two half arcs, because an arc
 * that ends where it starts draws nothing.
 */
export const ICONS = {
  home: icon('M3 11l9-8 9 8M5 9.5V21h5v-6h4v6h5V9.5'),
  market: icon('M3 21h18M6 17v-5M12 17V8M18 17V3'),
  trade: icon('M4 8h16l-4-4M20 16H4l4 4'),
  asset: icon('M5 5h14a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2zM3 10h18M7 15h4'),
  user: icon('M8 8a4 4 0 1 0 8 0 4 4 0 1 0-8 0M4 21c0-4 3.5-6 8-6s8 2 8 6'),
  bell: icon('M6 10a6 6 0 0 1 12 0v4l2 4H4l2-4zM10 21h4'),
  eye: icon('M2 12s4-7 10-7 10 7 10 7-4 7-10 7S2 12 2 12zM9 12a3 3 0 1 0 6 0 3 3 0 1 0-6 0'),
  search: icon('M4 11a7 7 0 1 0 14 0 7 7 0 1 0-14 0M16 16l5 5'),
  back: icon('M15 5l-7 7 7 7'),
  deposit: icon('M6 4h12a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2zM12 8v8M8 12h8'),
  delivery: icon(
    'M5 17H2V6h12v11H9M14 9h4l4 4v4h-2M14 17h2M5 17a2 2 0 1 0 4 0 2 2 0 1 0-4 0M16 17a2 2 0 1 0 4 0 2 2 0 1 0-4 0',
  ),
  receipt: icon('M6 3h12v18l-3-2-3 2-3-2-3 2zM9 8h6M9 12h6'),
  message: icon('M4 5h16v12H10l-4 4v-4H4zM8 9h8M8 13h5'),
  info: icon('M3 12a9 9 0 1 0 18 0 9 9 0 1 0-18 0M12 11v6M12 7.5v.5'),
  refresh: icon('M20 11A8 8 0 0 0 6 7L4 9M4 4v5h5M4 13a8 8 0 0 0 14 4l2-2M20 20v-5h-5'),
};

export type IconName = keyof typeof ICONS;
