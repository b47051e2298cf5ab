/*
 * Configures the style engine for two apps. The video set is built by a function, since its last
 * step runs the caller's layout overrides; the card set is constant and has no such step.
 */
import { resolveInsets } from './computed-style.ts';
import type { StyleOptions } from './engine.ts';
import { viewportMeets, widthMeets } from './media.ts';
import { flatTokens, resolveLogicalSides, tokens } from './shorthands.ts';

export type LayoutOverrides = NonNullable<StyleOptions['adjust']>;

export function currentTheme(): string | undefined {
  return document.documentElement.getAttribute('data-ixu-theme') ?? undefined;
}

export function videoStyleOptions(overrideLayout: LayoutOverrides): StyleOptions {
  return {
    rootPrefix: '[data-app-id="quick-video"] #app ',
    mediaHolds: viewportMeets,
    splitValue: tokens,
    colourBehindImages: 'transparent',
    // Part of the engine's cache key: `390x844|undefined` without a theme, so a turn or a theme
    // switch matches the rules afresh.
    surroundings: () => `${innerWidth}x${innerHeight}|${currentTheme()}`,
    adjust(style, element, parent) {
      resolveInsets(style);
      resolveLogicalSides(style);
      overrideLayout(style, element, parent);
    },
  };
}

export const cardStyleOptions: StyleOptions = {
  rootPrefix: '[data-app-id="quelm"] #app ',
  mediaHolds: widthMeets,
  splitValue: flatTokens,
  // Width alone will do, as `widthMeets` reads nothing else.
  surroundings: () => String(innerWidth),
};
