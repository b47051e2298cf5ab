/** How the creation page shows the job that it started. */
import { html, type Markup } from '#runtime/markup.ts';
import { creative } from '../../domain/creative-state.ts';
import { hasResult, isActiveJob, jobState, progressPercent, type VideoJob } from '../../domain/video-job.ts';
import type { BackgroundJobs } from '../../services/background-jobs.ts';
import { startPlaying } from '../creation/preview-player.ts';
import { part, setText } from '../elements.ts';
import { redraw } from '../redraw.ts';

const failureText = (job: VideoJob) => job.failReason || '视频生成失败';

/** An outline that a rewrite is about to replace is not submitted. */
export function syncSubmitButton(form: Element, jobs: BackgroundJobs): void {
  const button = part<HTMLButtonElement>(form, '[data-creative-submit-video]');
  // Judged by the active job, whereas the status line follows `jobs.followed`.
  const generating = Boolean(jobs.getActiveVideoJob());
  button.disabled = generating || creative.rewriting;
  setText(button, generating ? '后台生成中...' : '生成视频');
}

/**
 * The order matters: whatever is neither missing, active nor failed counts as finished.
 */
function statusLine(job: VideoJob | undefined): string {
  if (!job) return '等待生成';
  if (isActiveJob(job)) return `后台生成中 · ${job.progress || '可以离开此页面'}`;
  return jobState(job) === 'failed' ? failureText(job) : '视频生成完成';
}

function renderCreativeVideoJobStatus(job: VideoJob): Markup {
  // Asked first, so a job with a result is shown as complete before its state is looked at.
  if (hasResult(job)) {
    return html`<div class="job-result complete">
      <strong>视频生成完成</strong>
      <span>已同步到右侧预览窗口，也可以进入历史生成查看全部结果。</span>
      <small class="hint">任务号：${job.taskId || '已完成'}</small>
    </div>`;
  }
  if (jobState(job) === 'failed') return html`<div class="job-result failed">${failureText(job)}</div>`;
  return html`<div class="job-result active">
    <strong>视频正在后台生成</strong>
    <span>${job.progress || '可以切换到其他页面，任务不会中断。'}</span>
    <small class="hint">任务号：${job.taskId || '正在获取'}</small>
  </div>`;
}

/**
 * Only `undefined` removes the attribute; an empty text is still written.
 */
function setOptionalAttribute(element: Element, name: string, value: string | undefined): void {
  if (value === undefined) element.removeAttribute(name);
  else element.setAttribute(name, value);
}

/** While a job runs, a progress bar takes the place of the player's slider. */
function syncCreativeVideoGenerationProgress(form: Element, running: VideoJob | undefined): void {
  const controls = part(form, '.creative-video-controls');
  const bar = part(controls, '[data-creative-generation-progress]');
  // `undefined` means either that no job runs or that its progress has no figure. Only the latter
  // makes the bar indeterminate. The tests below compare with `undefined` because 0 is a valid
  // figure. At 40, the text is '40%' and the fill is scaled by 0.4.
  const percent = running && progressPercent(running);
  const figure = percent === undefined ? undefined : `${percent}%`;

  controls.classList.toggle('is-generating', Boolean(running));
  part(controls, '[data-creative-video-progress]').hidden = Boolean(running);
  bar.hidden = !running;
  bar.classList.toggle('is-indeterminate', Boolean(running) && percent === undefined);
  setOptionalAttribute(bar, 'aria-valuenow', percent?.toString());
  // An indeterminate bar has no `aria-valuenow`, so the text alone tells assistive technology what
  // is happening.
  setOptionalAttribute(bar, 'aria-valuetext', running && (figure || running.progress || '生成中'));
  part(bar, '[data-creative-generation-progress-fill]').style.transform =
    percent === undefined ? '' : `scaleX(${percent / 100})`;

  // The slider and the running job share one time display. When no job runs, a `timeupdate` made
  // here prompts the preview's listeners as playback would.
  if (running) setText(part(controls, '[data-creative-video-time]'), figure ?? '生成中');
  else part(form, '[data-creative-video-preview]').dispatchEvent(new Event('timeupdate'));
}

/** The job whose result a preview has been given. Whatever plays there since is not interrupted. */
const previewedJobs = new WeakMap<Element, VideoJob>();

function previewResult(form: Element, job: VideoJob): void {
  const [output] = job.outputs;
  const video = part<HTMLVideoElement>(form, '[data-creative-video-preview]');
  // Syncs come repeatedly, and loading again would start the video over. The note is kept for each
  // video element, so the new preview of a rebuilt page is given the result again. Jobs are
  // compared as objects, not by id.
  if (!output || jobState(job) !== 'complete' || previewedJobs.get(video) === job) return;
  previewedJobs.set(video, job);
  video.src = output;
  // Browsers commonly refuse to start a video with sound unless the user has just acted, and this
  // one starts from a background update.
  video.muted = true;
  video.loop = true;
  video.load();
  startPlaying(video);
}

/**
 * Reads `followed` once, so that the status line, the result, the progress and the preview agree
 * on one job.
 */
export function syncCreationStatus(form: Element, jobs: BackgroundJobs): void {
  const { followed } = jobs;
  setText(part(form, '[data-video-history-count]'), String(jobs.list.length));
  syncSubmitButton(form, jobs);
  setText(part(form, '[data-creative-video-status]'), statusLine(followed));
  redraw(part(form, '[data-creative-video-result]'), followed && renderCreativeVideoJobStatus(followed));
  // A finished job is passed as `undefined`, which hides the bar and brings the slider back.
  syncCreativeVideoGenerationProgress(form, followed && isActiveJob(followed) ? followed : undefined);
  if (followed) previewResult(form, followed);
}
