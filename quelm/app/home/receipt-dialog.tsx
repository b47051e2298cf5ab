/*
 * Shows a fresh selection receipt and offers the last step to the provider. The dialog sets out
 * the chosen product, the host it leads to, the expiry time, the proofs that came with the receipt
 * and what goes along with the consumer. Its buttons and its close control call the receipt flow,
 * which owns the receipt, the busy state and the error text, so nothing is stored here.
 */
import { MarkedList, Metrics, TitleLines } from '../../kit/blocks.tsx';
import { Button, SourceLink } from '../../kit/controls.tsx';
import { ErrorLine } from '../../kit/messages.tsx';
import type { ProofPassportEntry } from '../../lib/catalog.ts';
import { formatDate, formatTime } from '../../lib/format.ts';
import { Dialog } from './dialog.tsx';
import type { ReceiptFlow, ShownReceipt } from './use-receipt.ts';

/**
 * Given to Dialog as headingId and to the h2 as its id; the two must stay equal.
 */
const HEADING_ID = 'receipt-title';

/**
 * The chip counts the entries received against a fixed three, so two proofs read "2/3". Position
 * is enough as a key because the list arrives whole with the receipt and is not reordered here.
 */
function FrozenProofs({ proofs }: { proofs: ProofPassportEntry[] }) {
  return (
    <section className="frozen-proofs stack">
      <header className="spread">
        <div>
          <span className="eyebrow">FROZEN PUBLIC SOURCES</span>
          <strong>本次选择依赖的证据</strong>
        </div>
        <span className="chip good">{`${proofs.length}/3`}</span>
      </header>
      {proofs.map((proof, place) => (
        <article key={place} className="note done">
          <i className="mark">✓</i>
          <div>
            <small>{proof.label}</small>
            <strong>{proof.title}</strong>
            <small>{`${proof.sourceHost} · 核验于 ${formatDate(proof.reviewedAt)}`}</small>
          </div>
          <SourceLink href={proof.publicUrl}>来源 ↗</SourceLink>
        </article>
      ))}
    </section>
  );
}

/**
 * Fixed text that reads nothing from the receipt or the handoff, so a change in what the handoff
 * carries has to be matched here by hand.
 */
function Disclosure() {
  return (
    <div className="columns">
      <div className="well">
        <strong>离开时仅携带</strong>
        <MarkedList items={['PAMU来源标记', '公开产品编号']} />
      </div>
      <div className="well">
        <strong>不会携带</strong>
        <MarkedList mark="—" items={['身份与联系方式', '钱包余额、原始描述或精确预算']} />
      </div>
    </div>
  );
}

/**
 * Both ways out drop the receipt and end the busy state, but closing also clears the error text.
 * The button back to comparing stays enabled during a handoff, so the consumer can still leave the
 * dialog then.
 */
export function ReceiptDialog({ receipt, flow }: { receipt: ShownReceipt; flow: ReceiptFlow }) {
  const { product } = receipt;
  // Asks for hour and minute only, so the dialog names a time of day without a date.
  const expiry = formatTime(receipt.expiresAt, { hour: '2-digit', minute: '2-digit' });
  return (
    <Dialog
      headingId={HEADING_ID}
      eyebrow="PAMU TRUST RECEIPT"
      subject={receipt.referenceCode}
      closeLabel="关闭选择凭证"
      onClose={flow.closeReceipt}
    >
      <div className="hero-copy">
        <small className="proof-count">3/3公开证据 · 交接前再次核验</small>
        <h2 id={HEADING_ID}>
          <TitleLines title={['选择已确认。', '支付仍未开始。']} emphasised />
        </h2>
        <p>这份凭证冻结了本次选择依赖的公开来源。进入卡商网站前会再次核验三项证据，任何变化都会请你重新确认。</p>
      </div>
      <Metrics
        className="receipt-facts"
        items={[
          ['你选择的产品', `${product.providerName} · ${product.name}`, product.productCode],
          ['离开 PAMU 后到达', receipt.destinationHost, '将在下一次点击后打开'],
          ['凭证有效期', expiry, '到期或证据变化后必须重新确认'],
        ]}
      />
      <FrozenProofs proofs={receipt.proofPassport} />
      <Disclosure />
      <footer className="stack">
        <ErrorLine text={flow.error} />
        <Button onClick={flow.backToComparing}>返回继续比较</Button>
        <Button tone="primary" disabled={flow.busy} onClick={() => flow.handOffReceipt(receipt)}>
          {flow.busy ? '正在复核证据…' : '复核证据并进入卡商 →'}
        </Button>
      </footer>
    </Dialog>
  );
}
