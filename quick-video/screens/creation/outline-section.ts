import { html, type Markup } from '#runtime/markup.ts';
import { creative } from '../../domain/creative-state.ts';
import { getSubjects } from '../../domain/references.ts';
import { delegate, part } from '../elements.ts';
import { redraw } from '../redraw.ts';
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

function mentionButton({ id, name }: { id: string; name: string }): Markup {
  return html`<button class="mention" type="button" title="插入 @${name}" data-creative-mention="${id}">@${name}</button>`;
}

function subjectsOf({ selected }: CreativeForm) {
  return getSubjects(selected.image, creative.easyVideoSpecialization);
}

/**
 * With no subjects, the purpose's hint takes the place of the buttons, so the row is not left
 * bare.
 */
export function renderMentions(form: CreativeForm): void {
  const { mentionsLabel, mentionsHint } = purposeTexts();
  const subjects = subjectsOf(form);
  const choices = subjects.length > 0 ? subjects.map(mentionButton) : html`<span class="hint">${mentionsHint}</span>`;
  redraw(part(form.root, '[data-creative-mentions]'), [
    html`<span class="mention-label">${mentionsLabel}</span>`,
    choices,
  ]);
}

export function bindMentions(form: CreativeForm): void {
  delegate(form.root, 'click', 'data-creative-mention', (id) => {
    const subject = subjectsOf(form).find((listed) => listed.id === id);
    // The subject may have gone since the button was drawn, and while the outline shows a notice
    // there is no user text to insert into.
    if (!subject || form.outline.showsNotice) return;
    const mention = `@${subject.name}`;
    form.outline.insertMention(mention);
    showToast(`已在大纲中引用 ${mention}。`);
  });
}
