/*
 * Lists the confirmed selections as receipts, with the action that still makes sense for each. The
 * state returned by receiptState steers the whole card: its class, chip, closing line and main
 * control. Buttons call the data actions, which ask for consent and then change the page's
 * holdings, and the list renders again from those.
 */
import { EmptyState, Facts, SectionHeading } from '../../kit/blocks.tsx';
import { Button, ButtonLink } from '../../kit/controls.tsx';
import { receiptState, type SelectionReceipt } from '../../lib/receipts.ts';
import { continueToProvider, deleteReceipt } from './data-actions.ts';
import type { MeState } from './use-me-page.ts';
import { formatCheckTime, NEW_SELECTION } from './watch.ts';

/**
 * Keyed by the state that receiptState returns, so a further state needs an entry here before the
 * card can look it up and call it.
 */
const standings = {
  // Each entry is a function, so that a date is formatted only for the state that shows it. A
  // handed-off receipt without a time reads as completed.
  prepared: ({ expiresAt }: SelectionReceipt) => `有效至 ${formatCheckTime(expiresAt)}`,
  'handed-off': ({ handedOffAt }: SelectionReceipt) =>
    `交接于 ${handedOffAt ? formatCheckTime(handedOffAt) : '已完成'}`,
  expired: () => '需要返回目录重新确认',
};

/**
 * A prepared receipt can go on to the provider, an expired one leads back to a new selection, and
 * a handed-off one shows only a note. Deletion is offered in each of these states.
 */
function ReceiptCard({ me, receipt }: { me: MeState; receipt: SelectionReceipt }) {
  const { product } = receipt;
  const { key, label } = receiptState(receipt);
  // Continuing and deleting both run under the receipt's id, so either one locks both buttons. The
  // main button then shows its busy wording during a deletion too.
  const busy = me.actions.busy === receipt.id;
  return (
    <article className={key}>
      <header className="record-header">
        <div>
          <small>{receipt.referenceCode}</small>
          <h3>{`${product.providerName} · ${product.productName}`}</h3>
        </div>
        <span className="chip">{label}</span>
      </header>
      <div className="receipt-product-brief well">
        <small>为什么选它</small>
        <strong>{receipt.selectionReason}</strong>
        <Facts
          className="wide"
          items={[
            ['结算币种', product.settlementCurrency],
            ['卡组织', product.network],
            ['公开证据', `${receipt.proofPassport.length}/3`],
            ['交接域名', receipt.destinationHost],
          ]}
        />
      </div>
      <footer className="spread">
        <small>{`建立于 ${formatCheckTime(receipt.createdAt)}`}</small>
        <small>{standings[key](receipt)}</small>
      </footer>
      <div className="receipt-actions spread">
        {key === 'prepared' && (
          <Button tone="primary" mark="↗" disabled={busy} onClick={() => continueToProvider(me, receipt)}>
            {busy ? '正在处理…' : '继续进入卡商'}
          </Button>
        )}
        {key === 'expired' && (
          <ButtonLink mark="→" href={NEW_SELECTION}>
            重新选择
          </ButtonLink>
        )}
        {key === 'handed-off' && <small>身份与资金未经PAMU传递</small>}
        <Button tone="quiet" disabled={busy} onClick={() => deleteReceipt(me, receipt)}>
          删除凭证
        </Button>
      </div>
    </article>
  );
}

/**
 * Receives the full list, expired and handed-off receipts included, and keeps the order it is
 * given.
 */
export function ReceiptHistory({ me, receipts }: { me: MeState; receipts: SelectionReceipt[] }) {
  return (
    <section className="my-pamu-content receipt-history">
      <SectionHeading eyebrow="TRUSTED RECEIPTS" title={['你亲自', '确认过的选择。']}>
        <span className="chip plain">凭证不是支付记录</span>
      </SectionHeading>
      {receipts.length > 0 ? (
        <div className="my-receipt-list columns">
          {receipts.map((receipt) => (
            <ReceiptCard key={receipt.id} me={me} receipt={receipt} />
          ))}
        </div>
      ) : (
        <EmptyState
          className="my-pamu-empty dark inverse"
          mark="◇"
          title="还没有选择凭证。"
          text="在已核验产品上点击“建立可信选择凭证”后，才会出现。"
        >
          <ButtonLink mark="→" href={NEW_SELECTION}>
            去看已核验产品
          </ButtonLink>
        </EmptyState>
      )}
    </section>
  );
}
