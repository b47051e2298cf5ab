/** Asks the backend whether the trade in the form would go through, and what it would cost. */
import { type Markup, setMarkup } from '#runtime/markup.ts';
import { findById } from '../../../shared/elements.ts';
import { messageOf } from '../../../shared/toast.ts';
import { post } from '../../api.ts';
import { isSweepMode } from '../../lookups.ts';
import { type State, state, type Verdict } from '../../state.ts';
import { preflightPayload, sweepPreflightPayload } from './form.ts';
import { preflightMarkup, settlementText, sweepPreflightMarkup } from './preflight-view.ts';

const DEBOUNCE_MS = 180;

interface CheckKind<Result extends 'tradePreflight' | 'sweepPreflight'> {
  /** The state's fields for the latest result and for "a check is pending". */
  result: Result;
  loading: 'preflightLoading' | 'sweepPreflightLoading';
  /** Where the check shows in the form. */
  areaId: string;
  estimateId: string;
  submitAttribute: string;
  request(): Promise<{ preflight: State[Result] }>;
  draw(): Markup;
}

function createCheck<Result extends 'tradePreflight' | 'sweepPreflight'>(kind: CheckKind<Result>) {
  let preflightSequence = 0;

  const maySubmit = () => !state[kind.loading] && state[kind.result]?.allowed === true;

  /** Updates the area, the submit control and the estimate in place, so that the member can go on typing. */
  function syncPreflightUi(): void {
    const area = findById(kind.areaId);
    if (!area) return;
    setMarkup(area, kind.draw());
    document.querySelector(`[${kind.submitAttribute}]`)?.toggleAttribute('disabled', !maySubmit());

    // A single trade keeps showing price times quantity until there is a result.
    const result = state[kind.result];
    const estimate = findById(kind.estimateId);
    if (estimate && (result || kind.result === 'sweepPreflight'))
      estimate.textContent = settlementText(result?.estimate);
  }

  /** What is asked already is overtaken too: its answer would unlock the form for what was there before. */
  function markPending(inPlace: boolean): void {
    preflightSequence++;
    state[kind.loading] = true;
    if (inPlace) syncPreflightUi();
  }

  /** Only the latest request is heard: an overtaken one neither stores its answer nor ends the wait. */
  async function run(inPlace: boolean): Promise<void> {
    markPending(inPlace);
    const number = preflightSequence;
    const result = await kind.request().then(({ preflight }) => preflight, unavailable);
    if (number !== preflightSequence) return;
    state[kind.result] = result;
    state[kind.loading] = false;
    if (inPlace) syncPreflightUi();
  }

  return { ...kind, maySubmit, markPending, run };
}

function unavailable(error: unknown): Verdict {
  return { allowed: false, blocking: [{ code: 'PREFLIGHT_UNAVAILABLE', message: messageOf(error) }] };
}

const singleCheck = createCheck({
  result: 'tradePreflight',
  loading: 'preflightLoading',
  areaId: 'trade-preflight',
  estimateId: 'trade-estimate',
  submitAttribute: 'data-submit-trade',
  request: () => post('/api/mobile/trade/preflight', preflightPayload()),
  draw: preflightMarkup,
});

const sweepCheck = createCheck({
  result: 'sweepPreflight',
  loading: 'sweepPreflightLoading',
  areaId: 'sweep-preflight',
  estimateId: 'sweep-estimate',
  submitAttribute: 'data-submit-sweep',
  request: () => post('/api/mobile/trade/continuous/preflight', sweepPreflightPayload()),
  draw: sweepPreflightMarkup,
});

/** The check that belongs to the form's side and mode. */
export const activeCheck = () => (isSweepMode() ? sweepCheck : singleCheck);

let preflightTimer: ReturnType<typeof setTimeout> | undefined;

/** `inPlace` is false for callers that draw the whole view afterwards. */
export const updateActiveTradePreflight = (inPlace = true) => activeCheck().run(inPlace);

/** Blocks the submit control at once, and checks when the member pauses. */
export function queueTradePreflight(): void {
  clearTimeout(preflightTimer);
  activeCheck().markPending(true);
  preflightTimer = setTimeout(() => void updateActiveTradePreflight(), DEBOUNCE_MS);
}
