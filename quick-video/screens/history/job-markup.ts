/** A job as an item of the history, and as its detail dialog. */

import { html, type Markup } from '#runtime/markup.ts';
import { cutText } from '#runtime/text.ts';
import { type JobState, jobState, type VideoJob } from '../../domain/video-job.ts';
import { ROUTES } from '../routes.ts';
import { renderGeneratedVideoPlayer } from './generated-player.ts';

const TITLE_LENGTH = 64;

const STATE_LABELS: Record<JobState, string> = { active: '生成中', failed: '生成失败', complete: '已完成' };

/**
 * The heading takes a shortened prompt, since `description` prints it in full below. An empty
 * prompt gets a fixed heading.
 */
function titleOf({ prompt }: VideoJob): Markup {
  return prompt ? html`<h2 translate="no">${cutText(prompt, TITLE_LENGTH)}</h2>` : html`<h2>IXU 视频任务</h2>`;
}

/**
 * A text that is no date is shown as it was stored: 'abc' gives an invalid time and comes back as
 * 'abc' instead of "Invalid Date".
 */
function creationTime({ createdAt }: VideoJob): string {
  const time = new Date(createdAt);
  return Number.isNaN(time.getTime()) ? createdAt : time.toLocaleString('zh-CN', { hour12: false });
}

function stateLabel(job: VideoJob): Markup {
  return html`<span class="state-label">${STATE_LABELS[jobState(job)]}</span>`;
}

/**
 * Shows the first output and ignores further ones. Without an output, the label of the job's state
 * takes the player's place.
 */
function media(job: VideoJob): Markup {
  const [output] = job.outputs;
  if (output) return renderGeneratedVideoPlayer(output);
  return html`<div class="history-placeholder">
    <span class="state-dot" aria-hidden="true"></span><span>${STATE_LABELS[jobState(job)]}</span>
  </div>`;
}

/**
 * Empty facts are dropped so that they leave no empty `span`. With a duration of 10, a ratio of
 * '16:9' and an empty size, the facts are '10 秒' and '16:9'.
 */
function description(job: VideoJob, ...moreFacts: string[]): Markup {
  const facts = [`${job.duration} 秒`, job.aspectRatio, job.size, ...moreFacts].filter(Boolean);
  return html`<p class="history-prompt" translate="no">${job.prompt}</p>
    <div class="history-facts">${facts.map((fact) => html`<span>${fact}</span>`)}</div>
    ${job.failReason && html`<small class="history-failure">${job.failReason}</small>`}`;
}

/**
 * `first` is what differs between the two callers: an item opens the detail dialog, and the dialog
 * opens the video file.
 */
function actions(output: string, first: Markup): Markup {
  return html`<div class="history-actions">${first}<a class="button tinted" href="${output}" download>下载</a></div>`;
}

/**
 * The local id appears twice for two reasons. On the article it lets `redraw` match an item with
 * its job when the list shifts, so a playing video stays with its job. On the button it is the
 * value that the page's click handler receives.
 */
function historyItem(job: VideoJob): Markup {
  const [output] = job.outputs;
  const open = html`<button class="button" type="button" data-video-history-open="${job.localId}">查看详情</button>`;
  return html`<article class="video-history-item ${jobState(job)}" data-video-history-job="${job.localId}">
    ${media(job)}
    <div class="history-body">
      <div class="history-title">${titleOf(job)}${stateLabel(job)}</div>
      ${description(job, creationTime(job))}
      ${output && actions(output, open)}
    </div>
  </article>`;
}

export function renderVideoHistoryItems(jobs: readonly VideoJob[]): Markup {
  if (jobs.length > 0) return html`<div class="history-list">${jobs.map(historyItem)}</div>`;
  return html`<div class="history-empty">
    <strong>还没有生成记录</strong>
    <p>返回第二步完善素材与创作大纲，然后点击生成视频。</p>
    <a class="button primary" href="${ROUTES.assets}">返回到生成界面</a>
  </div>`;
}

/**
 * The close button must keep its hook, because the page focuses it right after drawing and
 * recognises a closing tap by it. The creation time is left to the list item.
 */
export function renderVideoHistoryDetail(job: VideoJob): Markup {
  const [output] = job.outputs;
  const open = html`<a class="button" href="${output}" target="_blank" rel="noopener">打开视频</a>`;
  return html`<div class="history-dialog ${jobState(job)}" role="dialog" aria-modal="true" aria-label="视频详情">
    <button class="dialog-close" type="button" aria-label="关闭视频详情" data-video-history-close>×</button>
    ${media(job)}
    <div class="history-body">
      ${stateLabel(job)}${titleOf(job)}
      ${description(job)}
      ${output && actions(output, open)}
    </div>
  </div>`;
}
