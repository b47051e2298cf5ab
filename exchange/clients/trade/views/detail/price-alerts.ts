/*
 * Builds the sheet in which a member sets, updates or cancels price alerts for one stock. Opening
 * it renders the stock and its alerts from the lookups; confirming reads target and direction back
 * from the controls and posts them. Cancelling posts, reloads the preference data and opens the
 * sheet again, so what was typed is taken out beforehand and put back afterwards. The module flag
 * isDirectionChosen links these steps: opening clears it and marking a direction sets it.
 */
import { asCommand } from '#runtime/display/snapshot/adapter.ts';
import { html, type Markup } from '#runtime/markup.ts';
import { byId, fieldValue, queryAll, setControlValue } from '../../../shared/elements.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber } from '../../../shared/numbers.ts';
import type { PriceAlert, Stock } from '../../answers.ts';
import { own, post } from '../../api.ts';
import { refreshPreferenceData } from '../../data/core.ts';
import { underMask } from '../../frame/loading.ts';
import { runMutation, showEffects } from '../../frame/mutation.ts';
import { closeSheet, openSheet } from '../../frame/sheet.ts';
import { blockHeading, figures, warning } from '../../kit/blocks.ts';
import { dateTime } from '../../kit/dates.ts';
import { field, input, priceInput } from '../../kit/fields.ts';
import { stockPrice } from '../../kit/format.ts';
import { alertsForStock, stockByCode } from '../../lookups.ts';

const PAST_ALERTS_SHOWN = 3;
const PROPOSED_RISE = 1.01;
const LOWEST_PRICE = 0.01;
const NOTICE =
  '提醒以本地交易系统最新成交价为准；无成交时不会触发。同一拍品同一方向仅保留一条有效提醒，保存会自动加入自选。';

/**
 * The keys double as the radio values and as the direction posted with an alert, and they have to
 * match alert.direction in the answers.
 */
const DIRECTIONS = {
  ABOVE: { word: '涨至', meaning: '当前价达到或高于目标' },
  BELOW: { word: '跌至', meaning: '当前价达到或低于目标' },
};

const conditionOf = (alert: PriceAlert) => `${DIRECTIONS[alert.direction].word} ${yuan(alert.target_price)}`;

const directionRadios = () => queryAll<HTMLInputElement>('[name="alert-direction"]', byId('sheet-body'));

function directionChoices(chosen: string): Markup {
  const choices = Object.entries(DIRECTIONS).map(([value, { word, meaning }]) => {
    const checked = value === chosen;
    return html`
      <label class="option-row list-row ${checked && 'active'}">
        ${input({ type: 'radio', name: 'alert-direction', 'data-alert-direction': value, value, checked })}
        <div><strong>${word}</strong><small>${meaning}</small></div>
      </label>`;
  });
  return html`<div class="option-list">${choices}</div>`;
}

/** Whether the member has chosen the direction in the open sheet. */
let isDirectionChosen = false;

/**
 * Moves the highlight to the checked row, which the radio's own state does not do. The class goes
 * on the radio's parent, so the radio must stay a direct child of its row label.
 */
export function markChosenDirection(): void {
  isDirectionChosen = true;
  for (const radio of directionRadios()) radio.parentElement?.classList.toggle('active', radio.checked);
}

function activeAlerts(alerts: PriceAlert[], code: string): Markup {
  const lines = alerts.map(
    (alert) => html`
      <div class="list-row">
        <div><strong>${conditionOf(alert)}</strong><small>${dateTime(alert.created_at)} · ${alert.alert_no}</small></div>
        <button class="small-button" data-cancel-price-alert="${alert.alert_no}" data-code="${code}">取消</button>
      </div>`,
  );
  return html`<section class="row-list">${blockHeading('当前有效提醒', `${alerts.length} 条`)}${lines}</section>`;
}

function pastAlerts(alerts: PriceAlert[]): Markup {
  const lines = alerts.slice(0, PAST_ALERTS_SHOWN).map(
    (alert) => html`
      <div class="split">
        <span>${alert.status === 'TRIGGERED' ? '已触发' : '已取消'} · ${conditionOf(alert)}</span>
        <b>${alert.triggered_price ? yuan(alert.triggered_price) : '—'}</b>
      </div>`,
  );
  return html`<section class="row-list">${blockHeading('最近提醒记录', '')}${lines}</section>`;
}

/**
 * Proposes one percent above the current price with two decimals: 10.00 gives 10.10. The floor
 * turns a price of 0 into 0.01, because saveAlert refuses a target of 0.
 */
function proposedTarget(stock: Stock): string {
  return Math.max(LOWEST_PRICE, asNumber(stockPrice(stock)) * PROPOSED_RISE).toFixed(2);
}

const chosenDirection = () => directionRadios().find((radio) => radio.checked)?.value ?? 'ABOVE';

async function saveAlert(code: string): Promise<void> {
  const direction = chosenDirection();
  const target = fieldValue('alert-target');
  // The number serves this check alone; the request carries the target as the text in the field.
  if (asNumber(target) <= 0) throw new Error('请输入大于 0 的目标价格');
  const alert = own({ stock_code: code, direction, target_price: target });
  await runMutation(() => post('/api/mobile/price-alerts/set', alert, { idempotent: true }), '价格提醒已保存');
}

export function openPriceAlert(stockCode: string): void {
  const stock = stockByCode(stockCode);
  const code = stock.stock_code;
  const active = alertsForStock(code);
  const past = alertsForStock(code, 'ALL').filter((alert) => alert.status !== 'ACTIVE');
  // The first active alert, if there is one, fills in target and direction and changes the confirm
  // label to an update. Without one the sheet starts at ABOVE with the proposed price.
  const [initial] = active;

  const quote = { label: '当前成交价', value: `¥${stockPrice(stock)}`, note: `${code} · 提醒触发后进入消息中心` };
  const target = priceInput({
    id: 'alert-target',
    'data-alert-target': true,
    value: initial?.target_price ?? proposedTarget(stock),
  });
  // A choice made in an earlier sheet must not count as one made in this sheet.
  isDirectionChosen = false;
  openSheet({
    kicker: '账户行情助手',
    title: `${stock.stock_name} · 价格提醒`,
    body: html`
      ${figures([quote], 'hero alert-quote')}
      ${directionChoices(initial?.direction ?? 'ABOVE')}
      ${field({ label: '目标价格', hint: '元 / 份', control: target })}
      ${active.length > 0 && activeAlerts(active, code)}
      ${past.length > 0 && pastAlerts(past)}
      ${warning(NOTICE)}`,
    confirm: initial ? '更新提醒' : '保存提醒',
    onConfirm: () => saveAlert(code),
  });
}

interface TypedAlert {
  price?: string;
  direction?: string;
}

/** What the member has typed in the sheet. A price stays with the direction that it is meant for. */
function typedAlert(): TypedAlert {
  // The defaultValue is what the field was rendered with, so a difference means an edited price.
  // An untouched price is left out, and the reopened sheet keeps its own prefill.
  const { value, defaultValue } = byId<HTMLInputElement>('alert-target');
  if (value !== defaultValue) return { price: value, direction: chosenDirection() };
  return isDirectionChosen ? { direction: chosenDirection() } : {};
}

function retypeAlert({ price, direction }: TypedAlert): void {
  if (price !== undefined) setControlValue('alert-target', price);
  if (!direction) return;
  // Checking a radio from code fires no change event, so the next call updates the highlight and
  // the flag. The flag lets a second cancellation carry the choice on.
  for (const radio of directionRadios()) radio.checked = radio.value === direction;
  markChosenDirection();
}

async function reloadAlerts(): Promise<void> {
  try {
    await refreshPreferenceData();
  } catch (error) {
    // The sheet still offers to cancel what is cancelled.
    closeSheet();
    // Rethrown so that the caller still learns of the failed reload.
    throw error;
  }
}

export function cancelPriceAlertFromSheet(alertNo: string, stockCode: string): Promise<void> {
  // Read before the request, since reopening the sheet renders new controls.
  const typed = typedAlert();
  async function cancel(): Promise<void> {
    await post('/api/mobile/price-alerts/cancel', own({ alert_no: alertNo }), { idempotent: true });
    await showEffects('价格提醒已取消', {
      reload: reloadAlerts,
      // Opening comes first because it renders the controls and clears the flag that retypeAlert
      // may then set.
      showResult() {
        openPriceAlert(stockCode);
        retypeAlert(typed);
      },
    });
  }
  return underMask(() => asCommand(cancel));
}
