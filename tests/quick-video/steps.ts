/** Steps and readings that the video client's journeys share. */
import { TASK_ENDS_AT } from '#launcher/platform/quick-video/video-tasks.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { type LaunchOptions, launch } from '#launcher/testing/launch.ts';

/**
 * The end anchor keeps this from matching a poll, whose address has one more segment with the task
 * in it.
 */
export const SUBMIT = /^POST \S+\/video$/;
export const POLL = /^GET \S+\/video\/[^/]+$/;
export const CHAT = 'POST /api/apps/quick-video/ai/chat';
export const UPLOAD = 'PUT /api/apps/quick-video/workspace-state/video-history';

export const SYNCED = '已保存至本地账户服务';
export const CONFLICT = '保存冲突 · 已保留本机副本，请勿清理缓存';
export const OFFLINE = '尚未同步 · 已保留本机副本';

export const POLL_INTERVAL_MS = 5000;
/** Long enough for a task of the stand-in to end, and for the client to learn that and stop polling. */
export const GENERATION_MS = TASK_ENDS_AT + 2 * POLL_INTERVAL_MS;

/**
 * The config is set after the spread, so a config inside the options is replaced whole, not
 * merged.
 */
export const launchAt = (path: string, options?: LaunchOptions) => launch('video', { ...options, config: { path } });

/**
 * Changes the page inside the running app, so its memory is kept, unlike after a restart.
 */
export const goTo = (app: AppDriver, path: string) => app.call('__page', path);

export const toast = (app: AppDriver) => app.text('#toast');
export const badge = (app: AppDriver) => app.text('[data-workspace-sync]');
export const outline = (app: AppDriver) => app.field('outline').value;
export const jobStatus = (app: AppDriver) => app.text('[data-creative-video-status]');
export const previewed = (app: AppDriver) => app.node('[data-creative-video-preview]');

/**
 * The bytes default to the name, which gives small files distinct contents that a test can work
 * out for itself.
 */
export const file = (name: string, mime = 'image/png', bytes = Buffer.from(name)) => ({ name, mime, bytes });

export async function upload(app: AppDriver, card: string, ...files: ReturnType<typeof file>[]): Promise<void> {
  // The click has to come first: it opens the picker that the files then answer.
  await app.click(card);
  await app.pickFiles(files);
}

/**
 * Returns without moving the clock on, so the job is still open afterwards.
 */
export async function submit(app: AppDriver, text: string): Promise<void> {
  await app.fill('outline', text);
  await app.click('生成视频');
}

/**
 * Moves the clock far enough for the job to end, so callers can read its final state at once.
 */
export async function generate(app: AppDriver, text: string): Promise<void> {
  await submit(app, text);
  await app.advance(GENERATION_MS);
}
