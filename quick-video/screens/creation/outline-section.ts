import { html, type Markup, setMarkup } from '#runtime/markup.ts';
import { creative } from '../../domain/creative-state.ts';
import { getSubjectNames } from '../../domain/references.ts';
import { delegate, part } from '../elements.ts';
import { showToast } from '../toast.ts';
import type { CreativeForm } from './creative-form.ts';
import { purposeTexts } from './purpose-texts.ts';

export const outlineMarkup = html`<section class="form-card">
  <div class="outline-head">
    <div class="form-card-head">
      <h2>创作大纲</h2>
      <button class="button small tinted" type="button" data-creative-help-write>帮帮写提示词</button>
    </div>
    <p class="rewrite-status" role="status" data-creative-help-status></p>
  </div>
  <div class="mention-bar" data-creative-mentions></div>
  <textarea class="outline-field" name="outline" rows="5" aria-label="创作大纲" data-creative-outline></textarea>
</section>`;

function mentionButton(name: string): Markup {
  const mention = `@${name}`;
  return html`<button class="mention" type="button" title="插入 ${mention}"
    data-creative-mention="${mention}">${mention}</button>`;
}

export function renderMentions(form: CreativeForm): void {
  const { mentionsLabel, mentionsHint } = purposeTexts();
  const names = getSubjectNames(form.selected.image, creative.easyVideoSpecialization);
  const choices = names.length > 0 ? names.map(mentionButton) : html`<span class="hint">${mentionsHint}</span>`;
  setMarkup(part(form.root, '[data-creative-mentions]'), [
    html`<span class="mention-label">${mentionsLabel}</span>`,
    choices,
  ]);
}

export function bindMentions(form: CreativeForm): void {
  delegate(form.root, 'click', 'data-creative-mention', (mention) => {
    if (form.outline.showsNotice) return;
    form.outline.insertMention(mention);
    showToast(`已在大纲中引用 ${mention}。`);
  });
}
