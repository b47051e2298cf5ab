/*
 * Ties the page's look to its scroll position and sends navigation buttons to their sections. A
 * single update, run once at the start and again on scroll and resize, reads the window and
 * redraws everything from it.
 */
import { all, clamp, jump } from './support.ts';

const LOCAL_NAV_MIN_OFFSET = 560;
const LOCAL_NAV_LEAD = 40;
const SUMMARY_FADE_START = 0.68;
const SUMMARY_FADE_RATE = 7;

/** How far an element of this height scrolls before its end is in view. */
const travelOf = (height: number) => Math.max(1, height - window.innerHeight);

function fadeSummary(scene: HTMLElement): void {
  const summary = scene.querySelector<HTMLElement>('.vp1-scene-summary');
  if (!summary) return;
  // The scene's top turns negative as it scrolls past the window's top, so progress runs from 0 to
  // 1.
  const progress = clamp(-scene.getBoundingClientRect().top / travelOf(scene.offsetHeight));
  // The summary starts to appear at 0.68 and is opaque from about 0.82; at 0.75 its opacity is
  // about 0.49.
  summary.style.opacity = String(clamp((progress - SUMMARY_FADE_START) * SUMMARY_FADE_RATE));
}

export function setupJumps(root: Element): void {
  for (const button of all(root, '.vp1-local-nav button, .vp1-hero-copy button')) {
    button.addEventListener('click', () =>
      jump(root.querySelector(button.matches('.vp1-buy') ? '#experiences-list' : '#experiences')),
    );
  }
}

/** Keeps the progress bar, the local navigation and the scenes' summaries in step with the window. */
export function followScrolling(root: Element): void {
  const bar = root.querySelector<HTMLElement>('.vp1-progress');
  const localNav = root.querySelector('.vp1-local-nav');
  const scenes = all(root, '.vp1-scroll-scene');

  function update(): void {
    const { scrollY, innerHeight } = window;
    if (bar) bar.style.transform = `scaleX(${scrollY / travelOf(document.documentElement.scrollHeight)})`;
    // In a window 800 pixels high the navigation shows beyond 760; at 600 or less, beyond 560.
    localNav?.classList.toggle('nav-visible', scrollY > Math.max(LOCAL_NAV_MIN_OFFSET, innerHeight - LOCAL_NAV_LEAD));
    for (const scene of scenes) fadeSummary(scene);
  }

  window.addEventListener('scroll', update, { passive: true });
  window.addEventListener('resize', update);
  update();
}
