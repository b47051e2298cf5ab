/*
 * Provides the form for a test transaction and one button for each provider event type. Edits go
 * into the hook's form at once, and a button passes only its event type, so sendSandboxEvent reads
 * amount, currency and merchant from that shared form. The hook also keeps the transaction number,
 * which is why several buttons pressed in turn describe one transaction until a new one is
 * started.
 */
import { SectionHeading } from '../../../kit/blocks.tsx';
import { Button } from '../../../kit/controls.tsx';
import { optionsOf, SelectField, TextField } from '../../../kit/fields.tsx';
import { ErrorLine, NoticeLine } from '../../../kit/messages.tsx';
import { providerEventTypes } from '../../../lib/webhooks.ts';
import { type Sandbox, sandboxEventTypes } from './use-sandbox.ts';

const CURRENCIES = optionsOf(['USD', 'EUR', 'SGD', 'JPY']);

/**
 * The token is tested first. A connection without a token is normal after a reload, because the
 * token is not stored, and then a new one must be issued.
 */
function hintOf({ hasToken, isConnected }: Sandbox): string {
  if (hasToken) return '令牌仅在当前页面内存中使用';
  return isConnected ? '请重新签发令牌后发送事件' : '启动沙盒后才能发送事件';
}

function EventButtons({ sandbox }: { sandbox: Sandbox }) {
  // Mirrors the guard in sendSandboxEvent, which returns without a message when connection or
  // token is missing; a disabled button spares the user a click with no effect.
  const maySend = sandbox.isConnected && sandbox.hasToken && !sandbox.isBusy;
  return (
    <div className="event-actions">
      {providerEventTypes.map((type) => {
        const { code, label, detail } = sandboxEventTypes[type];
        return (
          <button
            key={type}
            type="button"
            className="choice record-header"
            disabled={!maySend}
            onClick={() => sandbox.sendSandboxEvent(type)}
          >
            <span className="record-lines">
              <span className="eyebrow">{code}</span>
              <strong>{label}</strong>
              <small>{detail}</small>
            </span>
            <i className="mark">→</i>
          </button>
        );
      })}
    </div>
  );
}

/**
 * Each field hands edit just its own key and the hook merges it into the rest. The amount stays
 * text while typing and is converted and checked only on sending.
 */
export function EventComposer({ sandbox }: { sandbox: Sandbox }) {
  const { actions, form, edit } = sandbox;
  return (
    <section className="event-composer card">
      <SectionHeading
        eyebrow="01 · EVENT GENERATOR"
        title="发送一笔标准沙盒事件"
        text="同一个交易编号可以依次模拟授权、入账与退款。"
      />
      <div className="sandbox-form-row pair">
        <TextField label="测试金额" inputMode="decimal" value={form.amount} onValue={(amount) => edit({ amount })} />
        <SelectField
          label="币种"
          options={CURRENCIES}
          value={form.currency}
          onValue={(currency) => edit({ currency })}
        />
      </div>
      <TextField
        label="测试商户"
        maxLength={100}
        value={form.merchantName}
        onValue={(merchantName) => edit({ merchantName })}
      />
      <EventButtons sandbox={sandbox} />
      <div className="spread">
        <Button onClick={sandbox.startNewSandboxTransaction}>开始一笔新交易</Button>
        <small>{hintOf(sandbox)}</small>
      </div>
      <NoticeLine className="sandbox-notice" text={actions.notice} />
      <ErrorLine className="form-error" text={actions.error} />
    </section>
  );
}
