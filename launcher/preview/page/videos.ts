import type { MediaState } from '#runtime/trees.ts';
import type { ViewElement } from '../../screen/view.ts';
import type { AppMessage } from '../messages.ts';

const REPORTED = [
  'loadedmetadata',
  'durationchange',
  'canplay',
  'timeupdate',
  'play',
  'pause',
  'ended',
  'volumechange',
  'error',
];
/** A looping video reports these without end. */
const REPEATED = ['timeupdate', 'canplay'];
const COMPONENT_EVENTS = { ended: 'onEnded', error: 'onError' };

/** A browser plays sound only after a tap; without one the picture still runs. */
export function play(video: HTMLVideoElement): void {
  video.play().catch((refusal: Error) => {
    if (refusal.name !== 'NotAllowedError') return;
    video.muted = true;
    video.play().catch(() => {});
  });
}

/** Keeps the drawn videos and the app's idea of them in step. */
export class Videos {
  private readonly commands = new WeakMap<HTMLVideoElement, MediaState | undefined>();

  constructor(
    private readonly send: (message: AppMessage) => void,
    private readonly isBackedUp: () => boolean,
  ) {}

  sync(video: HTMLVideoElement, record: ViewElement): void {
    if (!this.commands.has(video)) this.watch(video, record);
    const last = this.commands.get(video);
    const { media } = record;
    this.commands.set(video, media);

    // Only the script's own commands raise the revision; the rest is the echo of a report.
    if (!media || media.revision === last?.revision) return;
    if (last && media.loadVersion !== last.loadVersion) video.load();
    if (media.seekVersion !== (last?.seekVersion ?? 0)) video.currentTime = media.currentTime;
    Object.assign(video, { muted: media.muted, volume: media.volume, loop: media.loop });
    if (media.paused) video.pause();
    else play(video);
  }

  private watch(video: HTMLVideoElement, { id, media, attrs }: ViewElement): void {
    if (!media) {
      for (const [event, handler] of Object.entries(COMPONENT_EVENTS)) {
        video.addEventListener(event, () => this.send({ type: 'call', name: '__event', args: [id, handler, {}] }));
      }
      if ('autoplay' in attrs) play(video);
      return;
    }
    for (const event of REPORTED) {
      video.addEventListener(event, () => {
        // On a slow line these would pile up in front of the user's taps, and the next one says as much.
        if (REPEATED.includes(event) && this.isBackedUp()) return;
        const { paused, muted, volume, currentTime } = video;
        const duration = Number.isFinite(video.duration) ? video.duration : 0;
        this.send({
          type: 'call',
          name: '__media',
          args: [id, { event, paused, muted, volume, currentTime, duration }],
        });
      });
    }
  }
}
