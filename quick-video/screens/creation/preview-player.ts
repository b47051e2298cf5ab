/*
 * Runs the video preview of the creation form: playback, sound, seeking, the time display and the
 * download. The button handlers for play and sound change only the video element; its events then
 * lead to one sync function that redraws the controls from the element's real state. That way
 * playback that starts, stops or is refused without a click is shown correctly too. While the
 * controls are marked as generating, the slider and time text are left to the job's progress, but
 * the buttons stay in step.
 */
import { html } from '#runtime/markup.ts';
import { fetchMedium } from '../../services/timed-fetch.ts';
import { listen, part, setText, twoDigits } from '../elements.ts';
import { showToast } from '../toast.ts';
import type { CreativeForm } from './creative-form.ts';

const EXAMPLE_CLIP = '/media/quick-video-example.mp4';
/**
 * The slider counts in fractions of the clip rather than seconds, so its markup need not change
 * with the duration: 500 is the middle of any clip.
 */
const SLIDER_STEPS = 1000;
/**
 * The level given back when sound is turned on from a volume of zero, where unmuting alone would
 * stay inaudible.
 */
const RESTORED_VOLUME = 0.8;
/**
 * How long a downloaded clip's object URL stays valid after the click on its link.
 */
const OBJECT_URL_LIFE_MS = 1000;
const PLAYER_EVENTS = ['loadedmetadata', 'durationchange', 'timeupdate', 'play', 'pause', 'ended', 'volumechange'];

export const playerMarkup = html`<div class="creative-video-screen">
  <video src="${EXAMPLE_CLIP}" autoplay muted loop playsinline preload="metadata" data-creative-video-preview></video>
  <div class="creative-video-controls" role="group" aria-label="视频播放控制">
    <button class="player-button" type="button" data-creative-video-toggle></button>
    <button class="player-button" type="button" data-creative-video-volume></button>
    <input class="slider" type="range" min="0" max="${SLIDER_STEPS}" step="1" value="0" aria-label="视频播放进度"
      data-creative-video-progress>
    <div class="generation-bar" role="progressbar" aria-valuemin="0" aria-valuemax="100" aria-label="视频生成进度"
      data-creative-generation-progress hidden>
      <span class="generation-fill" data-creative-generation-progress-fill></span>
    </div>
    <span class="player-time" data-creative-video-time></span>
    <button class="player-button wide" type="button" aria-label="下载当前视频" data-creative-video-download>下载</button>
  </div>
</div>`;

/**
 * A video's duration is NaN before its metadata has loaded and Infinity for an unbounded stream;
 * both count as zero here.
 */
const finiteOrZero = (seconds: number) => (Number.isFinite(seconds) ? seconds : 0);

const isSilent = (video: HTMLVideoElement) => video.muted || video.volume === 0;

/**
 * Rounds down, so 75.9 seconds gives 75 and reads 01:15. There is no hour part: 3600 seconds reads
 * 60:00.
 */
function formatVideoTime(seconds: number): string {
  const whole = Math.floor(Math.max(0, finiteOrZero(seconds)));
  return `${twoDigits(Math.floor(whole / 60))}:${twoDigits(whole % 60)}`;
}

/** A player may refuse to start by itself; the user can still press play. */
export function startPlaying(video: HTMLVideoElement): void {
  // A refused start rejects this promise, and the empty handler keeps that from surfacing as an
  // unhandled rejection. The button stays right because it follows the element's paused state.
  video.play().catch(() => {});
}

/** Shows the first reference video, or the example clip. */
export function previewReferences({ root, selected }: CreativeForm): void {
  const video = part<HTMLVideoElement>(root, '[data-creative-video-preview]');
  video.src = selected.video[0]?.url ?? EXAMPLE_CLIP;
  startPlaying(video);
}

function setFace(button: HTMLElement, glyph: string, label: string): void {
  setText(button, glyph);
  button.setAttribute('aria-label', label);
}

function toggleVideoPlayback(video: HTMLVideoElement): void {
  if (video.paused) startPlaying(video);
  else video.pause();
}

/**
 * Covers two kinds of silence. A muted video at volume 0.5 is just unmuted; one at volume 0 is
 * first raised to 0.8 and then unmuted; an audible one is muted and keeps its volume.
 */
function toggleSound(video: HTMLVideoElement): void {
  // Has to be read before the volume is raised. Afterwards an unmuted video at zero would already
  // count as audible and would be muted instead.
  const silent = isSilent(video);
  if (video.volume === 0) video.volume = RESTORED_VOLUME;
  video.muted = !silent;
}

/**
 * Starts a download through a temporary link, which is in the document only for the click. The
 * extra attributes are spread last, so they would win over the two defaults.
 */
function clickDownloadLink(href: string, attributes: { target?: string; rel?: string } = {}): void {
  const link = document.createElement('a');
  const download = `IXU-Quick-Video-${Date.now()}.mp4`;
  for (const [name, value] of Object.entries({ href, download, ...attributes })) link.setAttribute(name, value);
  document.body.append(link);
  link.click();
  link.remove();
}

/**
 * Fetches the clip first, so that the link points to a local object URL and the browser honours
 * the download name. If that fails or yields nothing, the link goes to the source itself in a new
 * tab, since browsers ignore the download attribute for other origins. The answer is the toast
 * text for whichever way was taken.
 */
async function downloadClip(source: string): Promise<string> {
  try {
    const clip = await fetchMedium(source);
    if (!clip) throw new Error('No clip at the address');
    const address = URL.createObjectURL(clip);
    clickDownloadLink(address);
    // Revoking right after the click could cut off the browser before it has read the clip, and
    // never revoking would keep the clip in memory.
    setTimeout(() => URL.revokeObjectURL(address), OBJECT_URL_LIFE_MS);
    return '视频下载已开始。';
  } catch {
    clickDownloadLink(source, { target: '_blank', rel: 'noopener' });
    return '已打开视频下载地址。';
  }
}

async function downloadCurrentVideo(video: HTMLVideoElement, button: HTMLButtonElement): Promise<void> {
  // The current source stays empty until the browser has chosen a resource, so the assigned
  // address serves until then.
  const source = video.currentSrc || video.src;
  if (!source) return showToast('当前没有可下载的视频。');
  button.disabled = true;
  button.textContent = '准备中';
  try {
    showToast(await downloadClip(source));
  } finally {
    // Restores the button after failure as well as success; otherwise one error would leave it
    // disabled.
    button.disabled = false;
    button.textContent = '下载';
  }
}

export function bindPreviewPlayer(root: Element): void {
  const video = part<HTMLVideoElement>(root, '[data-creative-video-preview]');
  const controls = part(root, '.creative-video-controls');
  const toggle = part(controls, '[data-creative-video-toggle]');
  const sound = part(controls, '[data-creative-video-volume]');
  const slider = part<HTMLInputElement>(controls, '[data-creative-video-progress]');
  const time = part(controls, '[data-creative-video-time]');
  const download = part<HTMLButtonElement>(controls, '[data-creative-video-download]');

  function syncVideoProgress(): void {
    const duration = finiteOrZero(video.duration);
    const current = finiteOrZero(video.currentTime);
    // While a job runs, slider and time belong to its progress.
    if (!controls.classList.contains('is-generating')) {
      // Three seconds into a twelve second clip gives 250. An unknown duration gives 0 instead of
      // a division by zero.
      slider.value = String(duration > 0 ? Math.round((current / duration) * SLIDER_STEPS) : 0);
      setText(time, `${formatVideoTime(current)} / ${formatVideoTime(duration)}`);
    }
    toggle.dataset.state = video.paused ? 'play' : 'pause';
    if (video.paused) setFace(toggle, '▶', '播放视频');
    else setFace(toggle, '||', '暂停视频');
    if (isSilent(video)) setFace(sound, '🔇', '打开声音');
    else setFace(sound, '🔊', '静音');
  }

  function seek(): void {
    // Without a known, finite duration the slider position cannot be turned into a time, so the
    // input is ignored.
    if (finiteOrZero(video.duration) <= 0) return;
    video.currentTime = (Number(slider.value) / SLIDER_STEPS) * video.duration;
    // Updates the time text at once instead of waiting for the next event of the video.
    syncVideoProgress();
  }

  listen(video, PLAYER_EVENTS, syncVideoProgress);
  listen(toggle, 'click', () => toggleVideoPlayback(video));
  listen(sound, 'click', () => toggleSound(video));
  listen(slider, 'input', seek);
  listen(download, 'click', () => void downloadCurrentVideo(video, download));
  // The two buttons and the time text are empty in the markup, so the first sync gives them their
  // faces and labels.
  syncVideoProgress();
}
