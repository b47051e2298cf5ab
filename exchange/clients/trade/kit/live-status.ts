import { html, type Markup, setMarkup } from '#runtime/markup.ts';
import { type LiveStatus, state } from '../state.ts';

/** `word` is the short form within the market status text. */
const DESCRIPTORS: Record<LiveStatus, { label: string; word: string; tone: string }> = {
  CONNECTING: { label: '连接中', word: '连接', tone: 'connecting' },
  POLLING: { label: '轮询', word: '连接', tone: 'polling' },
  LIVE: { label: '实时', word: '实时', tone: 'live' },
  RECONNECTING: { label: '重连中', word: '重连', tone: 'reconnecting' },
  PAUSED: { label: '已暂停', word: '连接', tone: 'paused' },
};

const liveStatusDescriptor = () => DESCRIPTORS[state.liveStream.status];

export function marketStatus(): string {
  const { word } = liveStatusDescriptor();
  const time = state.schedule.current_system_time;
  if (!time) return `交易服务${word}`;
  const phase = state.marketOverview.market?.open === false ? '当前休市' : '交易中';
  return `${phase} · ${time.slice(11, 16)} · ${word}`;
}

export function liveStatusMarkup(): Markup {
  const { label, tone } = liveStatusDescriptor();
  return html`<strong class="market-live-status ${tone}" data-live-status><i></i>${label}</strong>`;
}

/** Shows a new status in place, without drawing the view again. */
export function updateLiveStatus(status: LiveStatus): void {
  state.liveStream.status = status;
  // No other view shows it, and a search through a long list takes a while.
  if (state.view !== 'market' && state.view !== 'detail') return;
  const { label, tone } = liveStatusDescriptor();
  const { lastRefreshAt } = state.liveStream;

  const indicator = document.querySelector('[data-live-status]');
  if (indicator) {
    indicator.className = `market-live-status ${tone}`;
    indicator.setAttribute('title', lastRefreshAt ? `最近更新 ${lastRefreshAt}` : label);
    setMarkup(indicator, html`<i></i>${label}`);
  }
  for (const element of document.querySelectorAll('[data-market-status]')) element.textContent = marketStatus();
}
