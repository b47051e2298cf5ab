/** Step two: the form in which a video is prepared, and the preview beside it. */
import { html, type Markup, setMarkup } from '#runtime/markup.ts';
import { creative } from '../../domain/creative-state.ts';
import { createDemoReferences } from '../../domain/demo-references.ts';
import { translate } from '../../locale/locale.ts';
import type { BackgroundJobs } from '../../services/background-jobs.ts';
import { syncEasyCreativeAssets } from '../../services/reference-data.ts';
import { listen, part } from '../elements.ts';
import { syncVideoJobUi } from '../jobs/job-views.ts';
import { videoTemplateHref } from '../template-link.ts';
import { CreativeForm } from './creative-form.ts';
import { bindMentions, outlineMarkup, renderMentions } from './outline-section.ts';
import { bindParameters, parametersMarkup, renderDynamicVideoParameters } from './parameters.ts';
import { bindPreviewPlayer, playerMarkup, previewReferences } from './preview-player.ts';
import { bindReferenceActions } from './reference-actions.ts';
import { referencesMarkup, renderReferences } from './reference-section.ts';
import { bindRewriteButton } from './rewrite-button.ts';
import { actionsMarkup, bindSubmitButton } from './submission.ts';

interface CreativePrepOptions {
  jobs: BackgroundJobs;
  returnHref: string;
  /** Draws the page that the back link leads to; the address has already moved there. */
  onReturn(): void;
}

function formMarkup(returnHref: string): Markup {
  return html`<section class="creative-prep-workbench">
    <form class="creative-prep-panel" aria-label="参考素材与创作大纲">
      <header class="creative-head">
        <div class="page-intro">
          <span class="eyebrow">当前模板</span>
          <h1>${creative.selectedIxuTemplate}</h1>
        </div>
        <a class="button small" href="${videoTemplateHref(returnHref)}" data-creative-back>返回模板选择</a>
      </header>
      ${parametersMarkup()} ${referencesMarkup} ${outlineMarkup} ${actionsMarkup}
    </form>
    <aside class="creative-preview-panel" aria-label="视频预览">
      ${playerMarkup}
      <div class="creative-settings">
        <span class="eyebrow">当前设置</span>
        <strong data-creative-render-title></strong>
        <span data-creative-render-meta></span>
        <p class="hint">右侧窗口用于预览参考视频或生成结果。上传参考视频后会自动替换当前预览，保持静音循环播放。</p>
      </div>
    </aside>
  </section>`;
}

/** Brings everything that follows from the references up to date. */
function renderAssetState(form: CreativeForm): void {
  renderReferences(form);
  renderMentions(form);
  previewReferences(form);
  renderDynamicVideoParameters(form);
  // A submission converts again, and it is the one to report a failure.
  syncEasyCreativeAssets(form.selected).catch(() => {});
}

function bindBackLink(root: Element, { returnHref, onReturn }: CreativePrepOptions): void {
  listen(part(root, '[data-creative-back]'), 'click', (event) => {
    const { button, metaKey, ctrlKey, shiftKey, altKey } = event as MouseEvent;
    if (button || metaKey || ctrlKey || shiftKey || altKey) return;
    event.preventDefault();
    history.pushState(null, '', returnHref);
    onReturn();
  });
}

function bindCreativePrepModule(root: Element, options: CreativePrepOptions): void {
  const form = new CreativeForm(root, createDemoReferences(translate), renderAssetState);
  bindBackLink(root, options);
  bindPreviewPlayer(root);
  bindParameters(form);
  bindReferenceActions(form);
  bindMentions(form);
  bindSubmitButton(form, options.jobs);
  bindRewriteButton(form, options.jobs);
  form.referencesChanged();
}

/** Every build starts from the demo references and an empty outline; the parameters stay as they were chosen. */
export function renderCreativePrepModule(mount: Element, options: CreativePrepOptions): void {
  creative.setEasyVideoPrompt('');
  setMarkup(mount, formMarkup(options.returnHref));
  bindCreativePrepModule(mount, options);
  syncVideoJobUi(options.jobs);
}
