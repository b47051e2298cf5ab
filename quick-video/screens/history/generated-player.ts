/*
 * Renders a generated video together with a hidden notice about its loading, and wires the two
 * once they are in the page. A timer reveals the notice when the metadata is late, and the video's
 * own events hide it or turn it into a failure message. Binding has to follow drawing, since it
 * looks the elements up by their hooks.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { listen, part, parts } from '../elements.ts';

const SLOW_AFTER_MS = 15_000;
const SLOW = '视频加载较慢';

export function renderGeneratedVideoPlayer(source: string): Markup {
  return html`<div class="generated-player">
    <video src="${source}" controls muted loop playsinline preload="metadata" data-generated-video></video>
    <div class="load-notice" data-video-load-notice hidden>
      <strong>${SLOW}</strong>
      <span>国内移动网络可能需要重新建立连接。</span>
      <button class="player-button wide" type="button" data-video-reload>重新加载</button>
    </div>
  </div>`;
}

function armLoadNotice(player: Element): void {
  const video = part<HTMLVideoElement>(player, '[data-generated-video]');
  // The mark sits on the video element, so binding again after a redraw adds no second set of
  // listeners.
  if (video.dataset.recoveryBound) return;
  const notice = part(player, '[data-video-load-notice]');
  const title = part(notice, 'strong');
  let timer: ReturnType<typeof setTimeout> | undefined;

  function awaitMetadata(): void {
    clearTimeout(timer);
    timer = setTimeout(() => {
      // The metadata may have arrived before the listeners were attached, so the state is asked as
      // well.
      if (video.readyState < HTMLMediaElement.HAVE_METADATA) notice.hidden = false;
    }, SLOW_AFTER_MS);
  }

  listen(video, ['loadedmetadata', 'canplay'], () => {
    clearTimeout(timer);
    notice.hidden = true;
  });
  listen(video, 'error', () => {
    clearTimeout(timer);
    notice.hidden = false;
    title.textContent = '视频加载失败';
  });
  listen(part(notice, '[data-video-reload]'), 'click', () => {
    notice.hidden = true;
    // An earlier error has changed the title, and a slow retry must not be announced as a failure.
    title.textContent = SLOW;
    video.load();
    awaitMetadata();
  });
  video.dataset.recoveryBound = 'true';
  awaitMetadata();
}

/** Arms the players that have been drawn since the last call. */
export function bindGeneratedVideoPlayers(scope: Element): void {
  for (const player of parts(scope, '.generated-player')) armLoadNotice(player);
}
