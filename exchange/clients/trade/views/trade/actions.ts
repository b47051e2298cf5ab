/** What the trade form's controls do. Every change is followed by a new check. */
import { findById } from '../../../shared/elements.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber } from '../../../shared/numbers.ts';
import { render } from '../../frame/render.ts';
import { availablePosition, isSweepMode, selectedDetail } from '../../lookups.ts';
import { state } from '../../state.ts';
import { clearPreflights, formQuantity, grossValue, isSelling, wholeQuantity } from './form.ts';
import { queueTradePreflight } from './preflight.ts';

/** After a tap on a tab, a listing or a chip. */
export function redrawAndCheck(): void {
  clearPreflights();
  render();
  queueTradePreflight();
}

function updateEstimate(): void {
  const estimate = findById('trade-estimate');
  if (estimate) estimate.textContent = yuan(grossValue());
}

/** After typing or stepping. A sweep's plan is void at once; a single trade's result stays until the next arrives. */
function checkInPlace(): void {
  if (isSweepMode()) state.sweepPreflight = null;
  else updateEstimate();
  queueTradePreflight();
}

function setQuantity(quantity: number | string): void {
  state[isSelling() ? 'sellAmount' : 'tradeAmount'] = wholeQuantity(quantity);
}

export function typeQuantity(text: string): void {
  setQuantity(text);
  checkInPlace();
}

export function typePrice(field: 'sellPrice' | 'sweepMaxPrice' | 'sweepMinPrice') {
  return (text: string) => {
    state[field] = text;
    checkInPlace();
  };
}

export function stepQuantity(step: string, button: HTMLElement): void {
  setQuantity(formQuantity() + asNumber(step));
  const field = button.parentElement?.querySelector('input');
  if (field) field.value = String(formQuantity());
  checkInPlace();
}

export function sellShareOfPosition(ratio: string): void {
  setQuantity(availablePosition().enable_amount * asNumber(ratio));
  redrawAndCheck();
}

/** A sweep can sell no more than the others bid for. */
export function sweepShareOfPosition(ratio: string): void {
  const held = availablePosition().enable_amount;
  const wanted = selectedDetail().depth?.executable.sell_amount || held;
  setQuantity(Math.min(held, wanted) * asNumber(ratio));
  redrawAndCheck();
}
