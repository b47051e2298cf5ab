/** Keeps the screen current: by the market stream where the platform has a client for it, else by polling. */

import { encodePart } from '#runtime/text.ts';
import { appApiPath } from '../../shared/account.ts';
import { messageOf } from '../../shared/toast.ts';
import { loadCore } from '../data/core.ts';
import { loadStockDetail } from '../data/instrument.ts';
import { loadSafetyData } from '../data/services.ts';
import { updateLiveStatus } from '../kit/live-status.ts';
import { showsInstrument } from '../lookups.ts';
import { state } from '../state.ts';
import { renderInPlace } from './render.ts';

const POLL_MS = 10_000;
/**
 * Milliseconds to wait before a refresh. Queuing again restarts the wait, so stream events at 0,
 * 100 and 200 give one refresh at 420.
 */
const DELAY_MS = { streamEvent: 220, poll: 0, whileLoading: 500, followUp: 100, resume: 50 };

interface LiveEvent {
  type?: string;
  /** Absent when the event concerns any instrument. */
  stock_code?: string;
  account_affected?: boolean;
}

/**
 * Undefined while the page is hidden or polling, since only `connectMarketStream` sets it and
 * `closeMarketStream` clears it.
 */
let marketStreamSource: EventSource | undefined;
let marketFallbackTimer: ReturnType<typeof setInterval> | undefined;
let liveRefreshTimer: ReturnType<typeof setTimeout> | undefined;
let liveRefreshRunning = false;
let pendingLiveEvent: LiveEvent | undefined;

/**
 * The result covers both events. Two different codes, or a code and none, give no code, which
 * `reloadFor` takes as concerning the selected instrument too. The type is dropped, as nothing
 * reads it after queuing.
 */
function merged(one: LiveEvent, other: LiveEvent): LiveEvent {
  return {
    account_affected: one.account_affected || other.account_affected,
    stock_code: one.stock_code === other.stock_code ? one.stock_code : undefined,
  };
}

/** Replaces a refresh that is still waiting. */
function queueLiveRefresh(event: LiveEvent, delay: number): void {
  clearTimeout(liveRefreshTimer);
  liveRefreshTimer = setTimeout(() => void refreshFromLiveEvent(event), delay);
}

async function reloadFor({ stock_code, account_affected }: LiveEvent): Promise<void> {
  await loadCore();
  // An event about another instrument still reloads the core data, but not the detail of the
  // selected one.
  const concernsSelected = !stock_code || stock_code === state.selectedCode;
  if (showsInstrument() && concernsSelected) {
    await loadStockDetail(state.selectedCode, { force: true, isTyping: true });
  }
  if (state.view === 'safety' && account_affected) await loadSafetyData();
}

/** One refresh runs at a time; the events that arrive meanwhile become a single follow-up. */
async function refreshFromLiveEvent(event: LiveEvent): Promise<void> {
  if (liveRefreshRunning) {
    pendingLiveEvent = pendingLiveEvent ? merged(pendingLiveEvent, event) : event;
    return;
  }
  // A load under the mask is in progress, so the event is put back and tried again every 500 ms
  // until `state.loading` is false.
  if (state.loading) return queueLiveRefresh(event, DELAY_MS.whileLoading);

  liveRefreshRunning = true;
  try {
    await reloadFor(event);
    state.liveStream.lastRefreshAt = new Date().toISOString();
    renderInPlace();
    updateLiveStatus('LIVE');
  } catch (error) {
    // The failure isn't thrown on or shown as a toast: the screen keeps its old data, and the next
    // event tries again.
    state.liveStream.lastError = messageOf(error);
    updateLiveStatus('RECONNECTING');
  } finally {
    // The flag falls on failure too; otherwise every later event would only be stored as pending
    // and none would refresh.
    liveRefreshRunning = false;
    // The event is handed to the timer before the variable is cleared, so the follow-up keeps it.
    if (pendingLiveEvent) queueLiveRefresh(pendingLiveEvent, DELAY_MS.followUp);
    pendingLiveEvent = undefined;
  }
}

/**
 * Null stands for text that isn't JSON, and the caller ignores such a message.
 */
function parseEvent(text: string): LiveEvent | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function openStream(): EventSource {
  const source = new EventSource(appApiPath(`/api/mobile/market-stream?fund_account=${encodePart(state.account)}`));
  source.onopen = () => updateLiveStatus('LIVE');
  source.onmessage = (message) => {
    const event = parseEvent(message.data);
    if (!event) return;
    updateLiveStatus('LIVE');
    // The ready message only confirms the connection; it brings no change to load.
    if (event.type !== 'stream.ready') queueLiveRefresh(event, DELAY_MS.streamEvent);
  };
  source.onerror = () => {
    // A source that has been replaced or closed may still report an error, and it must not
    // overwrite the status of the current one.
    if (source === marketStreamSource && !document.hidden) updateLiveStatus('RECONNECTING');
  };
  return source;
}

export function closeMarketStream(): void {
  marketStreamSource?.close();
  marketStreamSource = undefined;
  clearInterval(marketFallbackTimer);
}

/**
 * Starts by closing what is open, so repeated calls never leave two streams or two polling timers
 * running.
 */
export function connectMarketStream(): void {
  closeMarketStream();
  if (document.hidden) {
    updateLiveStatus('PAUSED');
  } else if (typeof EventSource === 'undefined') {
    updateLiveStatus('POLLING');
    marketFallbackTimer = setInterval(() => queueLiveRefresh({ type: 'fallback.poll' }, DELAY_MS.poll), POLL_MS);
  } else {
    updateLiveStatus('CONNECTING');
    marketStreamSource = openStream();
  }
}

/** Pauses while the page is hidden, and catches up when it is shown again. */
export function followVisibility(): void {
  connectMarketStream();
  if (!document.hidden) queueLiveRefresh({ type: 'visibility.resume', account_affected: true }, DELAY_MS.resume);
}
