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

const STARTED: Report = { status: '正在分析重构提示词', toast: '正在分析重构提示词。' };
const REWRITTEN: Report = { status: '已重构为视频专用提示词', toast: '提示词已重构完成。' };
const FELL_BACK: Report = { status: '智能服务繁忙，已使用备用重构', toast: '已使用备用方案完成提示词重构。' };

/** The outline that a rewrite ends with: the new prompt, or `previous` after a failure. */
async function rewrite(
  form: CreativeForm,
  brief: RewriteBrief,
  previous: string,
): Promise<Report & { outline: string }> {
  try {
    const { prompt, usedFallback } = await rewriteVideoPromptWithAi(brief);
    const outline = form.sanitizePromptForSpecialization(prompt, brief.specialization);
    return { outline, ...(usedFallback ? FELL_BACK : REWRITTEN) };
  } catch (failure) {
    return { outline: previous, status: '重构失败，请稍后再试', toast: failureMessage(failure, '提示词重构失败') };
  }
}

export function bindRewriteButton(form: CreativeForm, jobs: BackgroundJobs): void {
  const { root, outline } = form;
  const button = part<HTMLButtonElement>(root, '[data-creative-help-write]');
  const statusLine = part(root, '[data-creative-help-status]');

  function report({ status, toast }: Report): void {
    statusLine.textContent = status;
    showToast(toast);
  }

  function setRewriting(rewriting: boolean): void {
    outline.disabled = rewriting;
    button.disabled = rewriting;
    syncSubmitButton(root, jobs);
  }

  listen(button, 'click', async () => {
    const { easyVideoSpecialization: specialization, selectedIxuTemplate } = creative;
    const selected = copyReferenceSet(form.selected);
    const written = form.sanitizePromptForSpecialization(outline.text);
    if (written !== outline.text.trim()) outline.write(written);

    const originalPrompt = written || startingIdea(selected, specialization, selectedIxuTemplate);
    if (!originalPrompt) {
      statusLine.textContent = '';
      return outline.showHint();
    }

    const previous = outline.text;
    outline.show(translate('视频专用提示词生成中......'));
    setRewriting(true);
    report(STARTED);

    const outcome = await rewrite(form, { originalPrompt, selected, specialization }, previous);
    creative.setEasyVideoPrompt(outcome.outline, specialization);
    if (creative.easyVideoSpecialization === specialization) outline.show(outcome.outline);
    report(outcome);
    setRewriting(false);
  });
}
