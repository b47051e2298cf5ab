/*
 * Prepares a video to play muted and inline, driven by its toggle button or, without one, by the
 * browser's controls. The button is redrawn from the video's events rather than from clicks, so it
 * also follows playback that stops by itself.
 */
import { create, text } from './support.ts';

const ACTION_PREFIX = /^[^：:]*[：:]\s*/;

function noteFailure(wrapper: Element | null): void {
  if (!wrapper || wrapper.querySelector('.vp1-media-error')) return;
  const textContent = text('This browser cannot play this video.', '此浏览器无法播放该视频。');
  const note = create('p', { className: 'vp1-media-error', textContent });
  note.setAttribute('role', 'alert');
  wrapper.append(note);
}

function setupToggle(video: HTMLVideoElement, toggle: Element): void {
  // Strips the action from a label, so "Play: Harbour" gives "Harbour" and update can put the
  // current action before it.
  const name = toggle.getAttribute('aria-label')?.replace(ACTION_PREFIX, '') || text('Video', '视频');

  function update(): void {
    toggle.textContent = video.paused ? '▶' : 'Ⅱ';
    toggle.setAttribute('aria-label', `${video.paused ? text('Play', '播放') : text('Pause', '暂停')}: ${name}`);
    toggle.setAttribute('aria-pressed', String(!video.paused));
  }

  function play(): void {
    if (video.ended) video.currentTime = 0;
    // The promise rejects when playback cannot start; the browser's controls then offer another
    // way.
    video.play().catch(() => {
      video.controls = true;
      update();
    });
  }

  toggle.addEventListener('click', () => (video.paused ? play() : video.pause()));
  for (const type of ['play', 'pause', 'ended']) video.addEventListener(type, update);
  update();
}

export function setupVideo(video: HTMLVideoElement): void {
  Object.assign(video, { muted: true, playsInline: true, autoplay: false });
  const wrapper = video.closest('.vp1-media');
  const toggle = wrapper?.querySelector('.vp1-media-toggle');
  if (toggle) setupToggle(video, toggle);
  else video.controls = true;
  video.addEventListener('error', () => noteFailure(wrapper));
  // Loads anew now that the listener is in place, so an earlier failure can still be reported.
  video.load();
}
