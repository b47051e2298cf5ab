/*
 * Renders the page header with its back link, title and theme button, and makes the button switch
 * the theme. Binding looks the button up in the page, so the header must be rendered first.
 * Rendering and clicking both take the theme from the document root, so the button matches only a
 * theme applied before it is rendered.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { ixuWorldMapHref } from '../settings.ts';
import { listen, part } from './elements.ts';
import { shownTheme, type Theme, toggleHomeTheme } from './theme.ts';

/** By the theme on show; the button offers the other one. */
const THEME_BUTTONS: Record<Theme, { label: string; glyph: string }> = {
  dark: { label: '切换到浅色主题', glyph: '☼' },
  light: { label: '切换到深色主题', glyph: '☾' },
};

function renderUnifiedThemeButton(): Markup {
  const { label, glyph } = THEME_BUTTONS[shownTheme()];
  return html`<button class="theme-toggle" type="button" data-unified-theme-toggle aria-label="${label}" title="${label}">
    <span aria-hidden="true">${glyph}</span>
  </button>`;
}

export function renderUnifiedSolutionToolbar(label: string): Markup {
  return html`<header class="unified-solution-toolbar">
    <a class="toolbar-back" href="${ixuWorldMapHref}" aria-label="返回到地图"><span aria-hidden="true">←</span>返回到地图</a>
    <strong class="toolbar-title">${label}</strong>
    ${renderUnifiedThemeButton()}
  </header>`;
}

export function bindUnifiedSolutionToolbar(page: Element): void {
  const button = part(page, '[data-unified-theme-toggle]');
  listen(button, 'click', () => {
    toggleHomeTheme();
    // Read again after the toggle, which changes nothing while the account is inactive. After a
    // switch from dark to light the button shows ☾, the way back.
    const { label, glyph } = THEME_BUTTONS[shownTheme()];
    button.setAttribute('aria-label', label);
    button.setAttribute('title', label);
    part(button, 'span').textContent = glyph;
  });
}
