/*
 * Runs the entry video and tells the parent when to reveal the interface and when to remove this
 * screen. The hook reduces every ending, whether played out, failed, timed out, skipped or
 * unwanted motion, to one finished flag. The component combines that flag with the parent's ready
 * flag, so neither a slow start-up nor a long video is cut short by the other.
 */
import { useEffect, useRef, useState } from 'react';

const VIDEO_SOURCE = '/apps/business-model/assets/loading/model-lab-loading.mp4';
const SKIP_EVENT = 'ixu:skip-entry-video';
/** After this long the video counts as finished, even if it never says so. */
const FALLBACK_MS = 20_000;
/**
 * Time between the reveal and the completion call, during which the leaving class is on the
 * screen.
 */
const EXIT_MS = 900;

function release(video: HTMLVideoElement | null): void {
  video?.pause();
  video?.removeAttribute('src');
}

function useEntryVideo() {
  const video = useRef<HTMLVideoElement>(null);
  // A ref rather than state, so that the pending play promise and the second effect see a skip at
  // once, without waiting for a render.
  const abandoned = useRef(false);
  const [skipped, setSkipped] = useState(false);
  const [finished, setFinished] = useState(false);
  const [needsSoundStart, setNeedsSoundStart] = useState(false);
  const finish = () => setFinished(true);

  function skip(): void {
    if (abandoned.current) return;
    abandoned.current = true;
    release(video.current);
    // With the source already removed, load() resets the element and drops what it was fetching.
    video.current?.load();
    setSkipped(true);
    finish();
  }

  async function playWithSound(): Promise<void> {
    const element = video.current;
    if (!element) return;
    element.muted = false;
    element.volume = 1;
    try {
      await element.play();
      // A skip or unmount can happen while play() is pending, so playback that starts late is
      // stopped here.
      if (abandoned.current) element.pause();
      else setNeedsSoundStart(false);
    } catch {
      // Browsers may refuse sound without a user gesture; the rejection brings up the button,
      // whose click calls this function again.
      setNeedsSoundStart(true);
    }
  }

  useEffect(() => {
    document.addEventListener(SKIP_EVENT, skip);
    // The event may have fired before the listener existed, so the flag on the root element is
    // checked too. This effect must stay above the next one, which starts nothing once a skip is
    // recorded.
    if (document.documentElement.dataset.ixuEntrySkipped === 'true') skip();
    return () => document.removeEventListener(SKIP_EVENT, skip);
  }, []);

  useEffect(() => {
    if (abandoned.current) return;
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return finish();
    // Captured now because React has cleared the ref by the time the unmount cleanup runs.
    const element = video.current;
    void playWithSound();
    const fallback = setTimeout(finish, FALLBACK_MS);
    return () => {
      abandoned.current = true;
      clearTimeout(fallback);
      release(element);
    };
  }, []);

  return { video, skipped, finished, needsSoundStart, finish, playWithSound };
}

interface Props {
  /** The start-up has ended. */
  ready: boolean;
  onReveal: () => void;
  onComplete: () => void;
}

/** Plays the entry video, and leaves once both it and the start-up have ended. */
export function LoadingScreen({ ready, onReveal, onComplete }: Props) {
  const { video, skipped, finished, needsSoundStart, finish, playWithSound } = useEntryVideo();
  const leaving = ready && finished;

  // The callbacks are left out of the dependencies: the parent passes new ones on each render, and
  // the render caused by onReveal would restart the exit timer.
  useEffect(() => {
    if (!leaving) return;
    onReveal();
    if (skipped) return onComplete();
    const exit = setTimeout(onComplete, EXIT_MS);
    return () => clearTimeout(exit);
  }, [leaving, skipped]);

  if (skipped) return ready ? null : <p role="status">正在加载…</p>;

  const classes = ['loading-screen', finished && 'is-waiting', leaving && 'is-leaving'].filter(Boolean).join(' ');
  return (
    <section className={classes} aria-label="正在加载 IXU 层级技术模型">
      {/* biome-ignore lint/a11y/useMediaCaption: the video has no speech */}
      <video
        ref={video}
        className="loading-video"
        src={VIDEO_SOURCE}
        autoPlay
        playsInline
        preload="auto"
        disablePictureInPicture
        controlsList="nodownload nofullscreen noplaybackrate noremoteplayback"
        onEnded={finish}
        onError={finish}
        onContextMenu={(event) => event.preventDefault()}
      />
      <div className="loading-shade" />
      {needsSoundStart && !finished && (
        <button type="button" className="loading-sound-start" onClick={playWithSound}>
          <span aria-hidden="true">▶</span>
          <strong>点击播放视频</strong>
          <small>浏览器需要一次点击才能开启声音</small>
        </button>
      )}
    </section>
  );
}
