/*
 * Shows what the sandbox has received: a health card with totals, an inbox of webhook events and
 * the shadow ledger. All of it is derived on each render from the hook's events and ledger, and
 * nothing is changed here. Amounts are whole numbers in hundredths until formatMinorCurrency turns
 * them into text, and the form's currency steps in where the ledger names none.
 */
import { Facts, SectionHeading } from '../../../kit/blocks.tsx';
import { PRODUCT_MARK } from '../../../kit/chrome.tsx';
import { classes } from '../../../kit/classes.ts';
import { RecordList, RecordRow } from '../../../kit/records.tsx';
import { labelOf } from '../../../lib/labels.ts';
import { isProcessed, type ReceivedEvent, type ShadowLedgerEntry } from '../../../lib/webhooks.ts';
import type { Sandbox } from './use-sandbox.ts';

const shadowLedgerStatusLabels = { authorized: '已授权', settled: '已入账', refunded: '已退款' };
/**
 * Settled transactions have no entry, so they get the '−' that LedgerRow passes as the fallback.
 */
const LEDGER_MARKS = { 'refund.completed': '+', 'authorization.approved': '○' };

/**
 * Divides by 100 only for display, so sums stay in whole numbers: 12850 in USD is shown as 128.50.
 * Intl.NumberFormat throws a RangeError on an empty currency code, which is why callers fall back
 * to the chosen currency.
 */
const formatMinorCurrency = (minor: number, currency: string) =>
  new Intl.NumberFormat('zh-CN', { style: 'currency', currency }).format(minor / 100);

/** Currencies cannot be added up, so only the entries in that of the first one count. */
function shadowNetImpact(ledger: ShadowLedgerEntry[], chosenCurrency: string): string {
  // An empty ledger gives zero in the currency chosen in the form. With impacts of -12800 USD,
  // 2800 USD and -500 EUR, the first entry selects USD, the EUR entry is left out and the sum of
  // -10000 is shown as minus 100.00 USD.
  const currency = ledger[0]?.currency || chosenCurrency;
  const entries = ledger.filter((entry) => entry.currency === currency);
  const impact = entries.reduce((sum, entry) => sum + entry.balanceImpactMinor, 0);
  return formatMinorCurrency(impact, currency);
}

/**
 * The connection outranks the events: without one the state is OFFLINE even if events are listed.
 * READY means connected with nothing received yet.
 */
function healthOf({ isConnected, events }: Sandbox): string {
  if (!isConnected) return 'OFFLINE';
  return events.length > 0 ? 'LIVE' : 'READY';
}

/**
 * The chip's colour and the orbit depend on the connection alone, so READY and LIVE look alike
 * apart from the word.
 */
export function SandboxHealth({ sandbox }: { sandbox: Sandbox }) {
  const { isConnected, events, ledger, form } = sandbox;
  return (
    <aside className="sandbox-health card inverse">
      <div className="spread">
        <strong>沙盒健康度</strong>
        <span className={classes('chip', isConnected ? 'good' : 'plain')}>{healthOf(sandbox)}</span>
      </div>
      <div className={classes('sandbox-orbit', isConnected && 'active')}>
        <span>{PRODUCT_MARK}</span>
      </div>
      <Facts
        className="wide"
        items={[
          ['签名验证', events.length > 0 ? '通过' : '等待事件'],
          ['Webhook事件', events.length],
          ['账本记录', ledger.length],
          ['影子净影响', shadowNetImpact(ledger, form.currency)],
        ]}
      />
      <small>影子净影响只用于检查事件顺序与金额方向，不代表用户余额或清算结果。</small>
    </aside>
  );
}

/**
 * Tick, exclamation mark and row class follow isProcessed only. The verification result is shown
 * separately, and a status other than 'sandbox_verified' is printed as it came.
 */
function InboxRow({ event }: { event: ReceivedEvent }) {
  const processed = isProcessed(event);
  const status = (
    <>
      <b>{event.verificationStatus === 'sandbox_verified' ? '签名通过' : event.verificationStatus}</b>
      <small>{event.processingStatus}</small>
    </>
  );
  return (
    <RecordRow className={processed ? 'done' : 'bad'} mark={processed ? '✓' : '!'} title={event.eventType} end={status}>
      <code>{event.externalEventId}</code>
    </RecordRow>
  );
}

function LedgerRow({ entry, chosenCurrency }: { entry: ShadowLedgerEntry; chosenCurrency: string }) {
  // An authorisation reserves an amount without moving the shadow balance, so its row shows the
  // amount itself. Other entries show their signed effect on the balance, the same figure that
  // shadowNetImpact adds up.
  const minor = entry.eventType === 'authorization.approved' ? entry.amountMinor : entry.balanceImpactMinor;
  const amount = (
    <>
      <b>{formatMinorCurrency(minor, entry.currency || chosenCurrency)}</b>
      <small>{labelOf(shadowLedgerStatusLabels, entry.status)}</small>
    </>
  );
  return (
    <RecordRow mark={labelOf(LEDGER_MARKS, entry.eventType, '−')} title={entry.merchantName} end={amount}>
      <code>{entry.providerTransactionId}</code>
    </RecordRow>
  );
}

/**
 * Both lists keep the order of the hook's arrays, which are empty before a record is loaded; the
 * lists then get their empty texts.
 */
export function SandboxObservability({ sandbox: { events, ledger, form } }: { sandbox: Sandbox }) {
  return (
    <div className="sandbox-observability columns">
      <section className="webhook-inbox card">
        <SectionHeading eyebrow="WEBHOOK INBOX" title="事件收件箱" />
        <RecordList empty="还没有收到 Webhook 事件">
          {events.map((event) => (
            <InboxRow key={event.id} event={event} />
          ))}
        </RecordList>
      </section>
      <section className="shadow-ledger card">
        <SectionHeading eyebrow="SHADOW LEDGER" title="影子账本" />
        <RecordList empty="标准化事件会自动写入这里">
          {ledger.map((entry) => (
            <LedgerRow key={entry.id} entry={entry} chosenCurrency={form.currency} />
          ))}
        </RecordList>
      </section>
    </div>
  );
}
