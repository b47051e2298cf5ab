/*
 * Draws the submit area of the creation form and turns a click on its button into a background
 * video job. The click handler writes the cleaned outline back to the form, waits for the assets
 * to sync and then hands over to the submit step, which checks for a running job and a refusal
 * first. Failures of the sync or of the submission end in the handler's one `catch` and become a
 * toast.
 */
import { html } from '#runtime/markup.ts';
import { creative } from '../../domain/creative-state.ts';
import { buildGenerationRequest, generationRefusal } from '../../domain/generation-request.ts';
import { failureMessage } from '../../domain/loose-json.ts';
import type { BackgroundJobs } from '../../services/background-jobs.ts';
import { syncEasyCreativeAssets } from '../../services/reference-data.ts';
import { listen, part } from '../elements.ts';
import { syncVideoJobUi } from '../jobs/job-views.ts';
import { ROUTES } from '../routes.ts';
import { showToast } from '../toast.ts';
import type { CreativeForm } from './creative-form.ts';

const TRY_AGAIN = '素材处理失败，请重试。';

/** The job views fill in the button's label, the count, the status and the result. */
export const actionsMarkup = html`<section class="creative-actions">
  <button class="button primary" type="button" data-creative-submit-video></button>
  <a class="button history-link" href="${ROUTES.history}">
    <span class="history-link-text">查看历史生成</span>
    <b class="history-count" data-video-history-count></b>
    <span aria-hidden="true">→</span>
  </a>
  <p class="job-status" role="status" data-creative-video-status></p>
  <div data-creative-video-result></div>
</section>`;

async function submitEasyVideoGeneration(form: CreativeForm, jobs: BackgroundJobs): Promise<void> {
  // The button's disabled state dates from the last sync of the views, so a job may have begun
  // since.
  if (jobs.getActiveVideoJob()) {
    showToast('已有视频正在后台生成，请等待当前任务完成。');
    return syncVideoJobUi(jobs);
  }
  // Read anew, because the field may have been edited while the assets were syncing.
  const outline = form.outline.textOrStored.trim();
  const refusal = generationRefusal(outline, creative);
  if (refusal) return showToast(refusal);

  creative.setEasyVideoPrompt(outline);
  form.outline.disabled = true;
  try {
    await jobs.submit(outline, buildGenerationRequest(outline, creative));
  } finally {
    // Runs after a failure too, while the error goes on to the click handler. A field that shows a
    // notice stays locked.
    form.outline.disabled = form.outline.showsNotice;
  }
}

export function bindSubmitButton(form: CreativeForm, jobs: BackgroundJobs): void {
  listen(part(form.root, '[data-creative-submit-video]'), 'click', async () => {
    const outline = form.sanitizePromptForSpecialization(form.outline.textOrStored);
    // Remembered before the wait, to be compared with the form's selection afterwards.
    const { selected } = form;
    form.outline.write(outline);
    try {
      await syncEasyCreativeAssets(selected);
      // After a rewrite or a change of purpose during the wait, the field no longer holds what the user submitted.
      if (creative.rewriting || form.selected !== selected) showToast(TRY_AGAIN);
      else await submitEasyVideoGeneration(form, jobs);
    } catch (failure) {
      showToast(failureMessage(failure, TRY_AGAIN));
    }
  });
}
