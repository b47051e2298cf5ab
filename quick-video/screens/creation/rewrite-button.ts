/*
 * Rewrites the outline into a video prompt in the background and puts the result back into the
 * form. A click gathers a brief, locks the button through shared state and shows a notice in the
 * outline until the service answers. The form may be rebuilt or the purpose switched meanwhile, so
 * the outcome goes to the latest form and is stored under the purpose it was asked for.
 */
import { creative } from '../../domain/creative-state.ts';
import { failureMessage } from '../../domain/loose-json.ts';
import { copyReferenceSet } from '../../domain/references.ts';
import { type RewriteBrief, startingIdea } from '../../domain/rewrite/rewrite-brief.ts';
import { translate } from '../../locale/locale.ts';
import type { BackgroundJobs } from '../../services/background-jobs.ts';
import { rewriteVideoPromptWithAi } from '../../services/prompt-rewrite.ts';
import { listen, part } from '../elements.ts';
import { syncSubmitButton } from '../jobs/creation-status.ts';
import { showToast } from '../toast.ts';
import type { CreativeForm } from './creative-form.ts';

interface Report {
  status: string;
  toast: string;
}

const BUTTON = '[data-creative-help-write]';

const STARTED: Report = { status: '正在分析重构提示词', toast: '正在分析重构提示词。' };
const REWRITTEN: Report = { status: '已重构为视频专用提示词', toast: '提示词已重构完成。' };
const FELL_BACK: Report = { status: '智能服务繁忙，已使用备用重构', toast: '已使用备用方案完成提示词重构。' };

/** A rewrite ends in this form, which may have been built after the one that began it. */
let latestForm: CreativeForm;

/** The outline that a rewrite ends with: the new prompt, or `previous` after a failure. */
async function rewrite(
  form: CreativeForm,
  brief: RewriteBrief,
  previous: string,
): Promise<Report & { outline: string }> {
  // Failures become a normal outcome with the old text, so the caller has one path that always
  // unlocks the button.
  try {
    const { prompt, usedFallback } = await rewriteVideoPromptWithAi(brief);
    const outline = form.sanitizePromptForSpecialization(prompt, brief.specialization);
    return { outline, ...(usedFallback ? FELL_BACK : REWRITTEN) };
  } catch (failure) {
    return { outline: previous, status: '重构失败，请稍后再试', toast: failureMessage(failure, '提示词重构失败') };
  }
}

function showRewriteState({ root }: CreativeForm, jobs: BackgroundJobs, status: string): void {
  part<HTMLButtonElement>(root, BUTTON).disabled = creative.rewriting;
  part(root, '[data-creative-help-status]').textContent = status;
  syncSubmitButton(root, jobs);
}

async function runRewrite(form: CreativeForm, jobs: BackgroundJobs, brief: RewriteBrief): Promise<void> {
  // Must be read before the notice takes over the outline, as it is what a failed rewrite
  // restores.
  const previous = form.outline.text;
  creative.rewriting = true;
  form.outline.showNotice(translate('视频专用提示词生成中......'));
  showRewriteState(form, jobs, STARTED.status);
  showToast(STARTED.toast);

  const outcome = await rewrite(form, brief, previous);
  creative.rewriting = false;
  // From here on the latest form's outline counts; the one that began the rewrite may no longer be
  // on the page.
  const { outline } = latestForm;
  const isShown = creative.easyVideoSpecialization === brief.specialization;
  // True when the form was rebuilt and its outline now holds other text than before the rewrite.
  // That newer text is kept and the outcome is dropped.
  const startedAnew = latestForm !== form && isShown && outline.text !== '' && outline.text !== previous;
  if (startedAnew) return showRewriteState(latestForm, jobs, '');

  creative.setEasyVideoPrompt(outcome.outline, brief.specialization);
  // After a switch of purpose the visible outline belongs to the other one, so the result is
  // stored but not shown.
  if (isShown) outline.show(outcome.outline);
  outline.disabled = false;
  showRewriteState(latestForm, jobs, outcome.status);
  showToast(outcome.toast);
}

export function bindRewriteButton(form: CreativeForm, jobs: BackgroundJobs): void {
  const { root, outline } = form;
  latestForm = form;
  // A form built during a rewrite has to show it as running, with its button disabled too.
  if (creative.rewriting) showRewriteState(form, jobs, STARTED.status);

  listen(part(root, BUTTON), 'click', async () => {
    const { easyVideoSpecialization: specialization, selectedIxuTemplate } = creative;
    // A copy, so that references changed during the rewrite do not alter the brief.
    const selected = copyReferenceSet(form.selected);
    const written = form.sanitizePromptForSpecialization(outline.text);
    if (written !== outline.text.trim()) outline.write(written);

    // An empty outline falls back to an idea made from references, purpose and template. If that
    // is empty too, the user gets a hint and no rewrite starts.
    const originalPrompt = written || startingIdea(selected, specialization, selectedIxuTemplate);
    if (originalPrompt) return runRewrite(form, jobs, { originalPrompt, selected, specialization });
    showRewriteState(form, jobs, '');
    outline.showHint();
  });
}
