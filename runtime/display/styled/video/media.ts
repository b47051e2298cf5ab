/*
 * Makes video elements of the document behave like players although the host does the playing.
 * Each element has one state record, created on first use. Page code changes it through the
 * element's properties and methods, which end in `command`; the host's reports are merged into the
 * same record by `__media`. Both paths request a render.
 */
import { defineCallbacks, defineGlobals } from '../../../bridge.ts';
import type { MediaState } from '../../../trees.ts';
import { dom, extend } from '../../document/model.ts';
import type { NodeTable } from '../../document/node-table.ts';

const HAVE_METADATA = 1;
const WRITABLE_FIELDS = ['paused', 'muted', 'volume', 'loop', 'duration', 'currentTime'] as const;

const states = new WeakMap<Element, MediaState>();

/** The host plays a video as this record says, and reports back into it. */
export function mediaState(video: Element): MediaState {
  // Attributes only seed the record. Once it exists, a later change of `autoplay`, `muted` or
  // `loop` attributes does not reach it.
  let state = states.get(video);
  if (!state) {
    state = {
      paused: !video.hasAttribute('autoplay'),
      muted: video.hasAttribute('muted'),
      volume: 1,
      loop: video.hasAttribute('loop'),
      duration: 0,
      currentTime: 0,
      revision: 0,
      loadVersion: 0,
      seekVersion: 0,
    };
    states.set(video, state);
  }
  return state;
}

function installVideoMembers(requestRender: () => void): void {
  function command(video: Element, change: Partial<MediaState>, event?: string): void {
    const state = mediaState(video);
    // The record changes before the event fires, so a listener already reads the new values.
    // Reports from the host do not raise `revision`.
    Object.assign(state, change, { revision: state.revision + 1 });
    if (event) video.dispatchEvent(new Event(event));
    requestRender();
  }

  for (const field of WRITABLE_FIELDS) {
    Object.defineProperty(dom.HTMLVideoElement.prototype, field, {
      get(this: Element) {
        return mediaState(this)[field];
      },
      set(this: Element, value: boolean | number) {
        // Counted apart from the position, so seeking twice to the same second still shows as two
        // seeks, while a reported position shows as none.
        if (field === 'currentTime') mediaState(this).seekVersion += 1;
        command(this, { [field]: value }, field === 'muted' || field === 'volume' ? 'volumechange' : undefined);
      },
    });
  }

  extend(dom.HTMLVideoElement, {
    get currentSrc(): string {
      return this.src;
    },
    get readyState(): number {
      return this.duration > 0 ? HAVE_METADATA : 0;
    },
    async play(): Promise<void> {
      command(this, { paused: false }, 'play');
    },
    pause(): void {
      command(this, { paused: true }, 'pause');
    },
    load(): void {
      // The zero duration takes `readyState` back to 0 until a report brings a positive one.
      command(this, { duration: 0, loadVersion: mediaState(this).loadVersion + 1 });
    },
  });
}

export function installMedia(nodes: NodeTable, requestRender: () => void): void {
  installVideoMembers(requestRender);
  defineGlobals({ HTMLMediaElement: { HAVE_METADATA } });
  defineCallbacks({
    __media(id, report) {
      const video = nodes.connectedElement(id);
      if (!video) return;
      Object.assign(mediaState(video), report);
      video.dispatchEvent(new Event(report.event || 'timeupdate'));
      requestRender();
    },
    __videoControl(id, action, value) {
      const video = nodes.element(id);
      if (!(video instanceof dom.HTMLVideoElement)) return;
      // `play` works as a toggle. The body of the async `play` runs synchronously up to its end,
      // so the state is already changed when the render is requested.
      if (action === 'play' && video.paused) void video.play();
      else if (action === 'play') video.pause();
      else if (action === 'mute') video.muted = !video.muted;
      else if (action === 'seek') video.currentTime = value ?? 0;
      requestRender();
    },
  });
}
