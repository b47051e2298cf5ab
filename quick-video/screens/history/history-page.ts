/*
 * Shows the listed jobs as a page with counts, items and a detail dialog, and keeps it current.
 * The first rendering draws through the same function as later updates, and then binds its
 * listeners to elements that redrawing keeps. Clicks on items are caught at the page shell, so
 * items drawn later need no binding of their own.
 */
import { html, type Markup, setMarkup } from '#runtime/markup.ts';
import { hasResult, isActiveJob, type JobState, jobState, type VideoJob } from '../../domain/video-job.ts';
import type { BackgroundJobs } from '../../services/background-jobs.ts';
import { delegate, listen, part } from '../elements.ts';
import { redraw } from '../redraw.ts';
import { showToast } from '../toast.ts';
import { bindGeneratedVideoPlayers } from './generated-player.ts';
import { renderVideoHistoryDetail, renderVideoHistoryItems } from './job-markup.ts';

/**
 * `state` serves as a class name, while `counts` decides which jobs a tile includes. The tiles
 * filter independently of each other.
 */
const TILES: { state: JobState; label: string; counts(job: VideoJob): boolean }[] = [
  { state: 'active', label: '生成中', counts: isActiveJob },
  { state: 'complete', label: '已完成', counts: hasResult },
  { state: 'failed', label: '失败', counts: (job) => jobState(job) === 'failed' },
];

function pageMarkup(jobs: readonly VideoJob[]): Markup {
  const tiles = TILES.map(
    ({ state, label, counts }) =>
      html`<div class="history-tile ${state}"><span>${label}</span><strong>${jobs.filter(counts).length}</strong></div>`,
  );
  return html`<section class="video-history-shell" aria-label="历史生成">
    <header class="history-head">
      <div class="page-intro">
        <span class="eyebrow">Generation History</span>
        <h1>历史生成</h1>
        <p>视频任务会在后台继续执行，离开页面或刷新后仍可在这里恢复查看。</p>
      </div>
      <button class="button small" type="button" data-video-history-refresh>刷新状态</button>
    </header>
    <div class="history-summary">${tiles}</div>
    ${renderVideoHistoryItems(jobs)}
    <div class="history-backdrop" data-video-history-detail hidden></div>
  </section>`;
}

function bindDetail(page: Element, jobs: BackgroundJobs): void {
  const detail = part(page, '[data-video-history-detail]');

  delegate(page, 'click', 'data-video-history-open', (localId) => {
    // Looked up at the time of the click, so the dialog shows the job as it is now. A job that has
    // left the list opens nothing.
    const job = jobs.list.find((listed) => listed.localId === localId);
    if (!job) return;
    setMarkup(detail, renderVideoHistoryDetail(job));
    detail.hidden = false;
    bindGeneratedVideoPlayers(detail);
    part(detail, '[data-video-history-close]').focus();
  });
  listen(detail, 'click', (event) => {
    const tapped = event.target as Element;
    // The backdrop itself is the target only when the tap lands beside the dialog. Taps inside the
    // dialog close it just on the close button.
    if (tapped !== detail && !tapped.closest('[data-video-history-close]')) return;
    detail.hidden = true;
    // Taking the video out of the page also stops its playback.
    detail.replaceChildren();
  });
}

/** Brings the page up to date around the videos that are being watched. */
export function syncVideoHistory(mount: Element, jobs: BackgroundJobs): void {
  // The detail element is drawn empty each time. Its markup therefore equals what it was last
  // drawn from, and a dialog opened since then stays open.
  redraw(mount, pageMarkup(jobs.list));
  bindGeneratedVideoPlayers(mount);
}

export function renderVideoHistoryModule(mount: Element, jobs: BackgroundJobs): void {
  syncVideoHistory(mount, jobs);
  const page = part(mount, '.video-history-shell');
  bindDetail(page, jobs);
  listen(part(page, '[data-video-history-refresh]'), 'click', async () => {
    await jobs.pollPendingVideoJobs();
    showToast('历史生成状态已刷新。');
  });
}
