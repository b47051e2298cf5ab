/*
 * Draws the template cards and makes a click on one the current choice. The choice is kept in the
 * shared `creative` state; the handler sets it, writes it to the address and draws the picker
 * again. The click listener is bound once, to the grid, which stays in place when the cards are
 * redrawn.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { creative } from '../domain/creative-state.ts';
import { findTemplate, type IxuTemplate, ixuTemplates } from '../domain/templates.ts';
import { delegate, part, twoDigits } from './elements.ts';
import { redraw } from './redraw.ts';
import { videoTemplateHref } from './template-link.ts';
import { showToast } from './toast.ts';

/**
 * Positions count from zero and labels from one, so index 0 reads '01' and index 9 reads '10'.
 */
function templateCard(name: IxuTemplate, index: number): Markup {
  const selected = name === creative.selectedIxuTemplate;
  return html`<button class="ixu-template-card ${selected && 'active'}" type="button" role="option"
      data-ixu-template="${name}" aria-selected="${selected}">
    <span class="template-card-index">${twoDigits(index + 1)}</span>
    <span class="template-card-check" aria-hidden="true">✓</span>
    <strong class="template-card-name">${name}</strong>
  </button>`;
}

/**
 * The link to the next step is fixed when drawn and carries the choice of that moment, so a new
 * choice needs a new drawing.
 */
function pickerMarkup(nextHref: string): Markup {
  return html`<section class="ixu-template-shell" aria-label="IXU 视频模板选择">
    <header class="template-head">
      <div class="page-intro">
        <span class="eyebrow">IXU 模板库</span>
        <h1>选择视频叙事模板</h1>
        <p>先确定故事结构与视觉方向，后续只需补充素材和创作要求。</p>
      </div>
      <div class="template-selection" aria-live="polite">
        <span>当前选择</span><strong>${creative.selectedIxuTemplate}</strong>
      </div>
    </header>
    <div class="template-library">
      <span><strong>${ixuTemplates.length}</strong> 个 IXU 创作模板</span>
      <span>点击卡片即可切换</span>
    </div>
    <div class="template-grid" role="listbox" aria-label="视频叙事模板">${ixuTemplates.map(templateCard)}</div>
    <footer class="template-footer">
      <a class="button primary" href="${videoTemplateHref(nextHref)}">继续上传素材<span aria-hidden="true">→</span></a>
    </footer>
  </section>`;
}

export function renderIxuTemplateModule(mount: Element, { nextHref }: { nextHref: string }): void {
  redraw(mount, pickerMarkup(nextHref));
  delegate(part(mount, '.template-grid'), 'click', 'data-ixu-template', (name) => {
    // The attribute is plain text, so it is looked up among the templates. A name that is not
    // found leaves the choice as it was.
    creative.selectedIxuTemplate = findTemplate(name) ?? creative.selectedIxuTemplate;
    // Replacing the entry keeps the back button from stepping through earlier choices.
    history.replaceState(history.state, '', videoTemplateHref(location.href));
    showToast(`已选择 IXU 模板：${creative.selectedIxuTemplate}`);
    // Comes after the state is set, since the markup reads the choice from there.
    redraw(mount, pickerMarkup(nextHref));
  });
}
