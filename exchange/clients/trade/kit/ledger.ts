/** How the asset ledger is shown in receipts. The verdicts on hashes and links are the server's. */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../shared/format.ts';
import { LEDGER_ASSET_NAMES, labelOf } from '../../shared/labels.ts';
import { asNumber, type Figure } from '../../shared/numbers.ts';
import type { EntrustReceipt, TradeReceipt } from '../answers.ts';
import { blockHeading, type Row, rows, statusChip } from './blocks.ts';
import { dateTime } from './dates.ts';
import { signOf, signTone } from './format.ts';
import { LEDGER_EVENT_NAMES } from './vocabulary.ts';

/**
 * The fields that a chained entry needs to be drawn, including one flag for its own hash and
 * another for its link to the entry before it.
 */
type ChainedEntry = Pick<
  TradeReceipt['ledger']['entries'][number],
  | 'ledger_id'
  | 'asset_type'
  | 'stock_code'
  | 'delta'
  | 'balance_after'
  | 'previous_hash'
  | 'entry_hash'
  | 'hash_valid'
  | 'previous_link_valid'
>;
type Change = Pick<ChainedEntry, 'asset_type' | 'delta' | 'balance_after' | 'entry_hash'>;
/**
 * One event can move several balances, so it carries a list of changes. The validity flag belongs
 * to the event; a change has none.
 */
type LedgerEvent = Pick<
  EntrustReceipt['ledger']['events'][number],
  'event_type' | 'reference_no' | 'created_at' | 'hash_valid'
> & { entries: Change[] };

/** Yuan for the cash kinds, units for the others. */
export function ledgerAssetValue(value: Figure, assetType: string, signed = false): string {
  // The sign is taken off before formatting so that it can stand ahead of the currency sign: a
  // signed -1.50 of CASH_AVAILABLE reads '-¥1.50', not '¥-1.50'.
  const size = Math.abs(asNumber(value));
  const text = assetType.startsWith('CASH_') ? yuan(size) : `${size.toLocaleString('zh-CN')} 份`;
  return signed ? signOf(value) + text : text;
}

/** The line that heads a receipt. */
export function verdict(valid: boolean, title: string, note: string, sign = valid ? '✓' : '!'): Markup {
  // A caller's own `sign` replaces only the mark; the class still follows `valid`.
  return html`
    <div class="receipt-status ${valid ? 'verified' : 'invalid'}">
      <i>${sign}</i>
      <div><strong>${title}</strong><small>${note}</small></div>
    </div>`;
}

export const hashLine = (label: string, hash: string) =>
  html`<div class="hash-line"><span>${label}</span><code>${hash}</code></div>`;

/**
 * Shared by the entry and event cards. A change of 0 gets a plus and the rise tone, since `signOf`
 * and `signTone` both count 0 as positive.
 */
function changeLine({ asset_type, delta }: Change): Markup {
  return html`
    <div class="split">
      <span>${labelOf(LEDGER_ASSET_NAMES, asset_type)}</span>
      <strong class="${signTone(delta)}">${ledgerAssetValue(delta, asset_type, true)}</strong>
    </div>`;
}

function entryCard(entry: ChainedEntry): Markup {
  // Both flags must hold: an entry whose own hash is valid still reads as abnormal when its link
  // to the previous one is not.
  const link = entry.hash_valid && entry.previous_link_valid ? '链路有效' : '链路异常';
  return html`
    <article class="receipt-entry">
      <small>分录 #${entry.ledger_id}${entry.stock_code && ` · ${entry.stock_code}`}</small>
      ${changeLine(entry)}
      <p>变动后余额 ${ledgerAssetValue(entry.balance_after, entry.asset_type)} · ${link}</p>
      ${hashLine('前序哈希', entry.previous_hash)}
      ${hashLine('当前哈希', entry.entry_hash)}
    </article>`;
}

/** One card for each entry, with both of its hashes. */
export function ledgerEntryCards(entries: readonly ChainedEntry[]): Markup {
  return html`<div class="receipt-entries">${entries.map(entryCard)}</div>`;
}

function eventCard(event: LedgerEvent, number: number): Markup {
  // Shaped as a status label so that `statusChip` can draw it.
  const validity = event.hash_valid ? { label: '有效', tone: 'done' } : { label: '异常', tone: 'denied' };
  const changes = event.entries.map(
    (entry) => html`
      <div class="ledger-change">
        ${changeLine(entry)}
        <small>变动后 ${ledgerAssetValue(entry.balance_after, entry.asset_type)}</small>
        <code>${entry.entry_hash}</code>
      </div>`,
  );
  return html`
    <article class="receipt-entry ledger-event">
      <header class="list-row">
        <i class="ordinal">${number}</i>
        <div>
          <strong>${labelOf(LEDGER_EVENT_NAMES, event.event_type)}</strong>
          <small>${dateTime(event.created_at)} · ${event.reference_no}</small>
        </div>
        ${statusChip(validity)}
      </header>
      ${changes}
    </article>`;
}

/** A run of ledger events in their order, numbered from `firstNumber`. */
export function ledgerEvents(title: string, valid: boolean, events: readonly LedgerEvent[], firstNumber = 1): Markup {
  // `valid` decides only the heading, while each card shows its own event's flag. Numbering
  // continues from `firstNumber`: three events starting at 5 are numbered 5, 6 and 7.
  return html`
    <section class="receipt-entries">
      ${blockHeading(title, valid ? '链路完整' : '存在异常')}
      ${events.map((event, index) => eventCard(event, firstNumber + index))}
    </section>`;
}

/** The fund flows behind a receipt, each named by `nameOf`. */
export function fundFlowRows<Flow extends { flow_no: string; direction: string; occur_balance: string }>(
  flows: readonly Flow[],
  nameOf: (flow: Flow) => string,
): Markup | false {
  const lines = flows.map((flow): Row => {
    // The direction alone gives sign and colour, and whatever is not 'IN' is shown as money going
    // out. The amount is printed after the sign without its own being removed, unlike in
    // `ledgerAssetValue`.
    const [sign, tone] = flow.direction === 'IN' ? ['+', 'rise'] : ['-', 'fall'];
    return [`${nameOf(flow)} · ${flow.flow_no}`, sign + yuan(flow.occur_balance), tone];
  });
  // Without flows the result is false, so the receipt gets no empty box.
  return lines.length > 0 && html`<div class="receipt-flows">${rows(lines)}</div>`;
}
