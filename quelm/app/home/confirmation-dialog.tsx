/*
 * Asks the user to confirm one product before a selection receipt is made for it. The card passed
 * in supplies everything that is displayed about the product: reason, boundary, fees and proofs.
 * The flow supplies the rest: whether it is busy, its error text, and the calls that close the
 * window or create the receipt. Completeness of the proofs is worked out once, in the dialog, and
 * decides both what the passport section lists and whether the main button can be pressed.
 */
import { Facts, MarkedList, Note, TitleLines } from '../../kit/blocks.tsx';
import { CardFace } from '../../kit/card-face.tsx';
import { classes } from '../../kit/classes.ts';
import { Button, SourceLink } from '../../kit/controls.tsx';
import { ErrorLine } from '../../kit/messages.tsx';
import { type ProductCard, type ProofPassportEntry, REQUIRED_PROOFS } from '../../lib/catalog.ts';
import { labelOf } from '../../lib/labels.ts';
import { cardTypeLabels } from '../../lib/products.ts';
import { Dialog } from './dialog.tsx';
import type { ReceiptFlow } from './use-receipt.ts';

/**
 * Shared by the heading in `Choice` and the dialog's `aria-labelledby`. If the two ever differ,
 * assistive technology finds no name for the dialog.
 */
const HEADING_ID = 'confirmation-title';
const assurances = ['本页不会发起交易', '不会自动开卡或转账', '证据变化时凭证立即失效'];

/**
 * An empty `handoffHost` is replaced by a sentence saying that the address is unverified, so the
 * note about leaving never stands blank.
 */
function Choice({ card }: { card: ProductCard }) {
  return (
    <div className="stack">
      <div>
        <small>你的选择</small>
        <h2 id={HEADING_ID}>
          <TitleLines title={['确认选择，', '不是确认支付。']} />
        </h2>
      </div>
      <p>{card.headline}</p>
      <Note mark="✓" className="done" title="为什么适合本次需求">
        {card.reason}
      </Note>
      <Note mark="i" className="warn" title="确认前必须知道">
        {card.boundary}
      </Note>
      <Note mark="↗" title="下一步将离开 PAMU">
        {card.handoffHost || '卡商交接地址未核验'}
      </Note>
    </div>
  );
}

/**
 * The amounts are handed on just as the card holds them, with nothing calculated here; only the
 * card type goes through a label table.
 */
function Fees({ card }: { card: ProductCard }) {
  const { fees } = card;
  return (
    <div className="stack">
      <CardFace
        name={card.name}
        corner={card.providerName}
        monogram={card.monogram}
        caption={card.productCode}
        accent={card.accent}
      />
      <Facts
        items={[
          ['开卡费', fees.issue],
          ['月费', fees.monthly],
          ['汇率加价', fees.fx],
          ['交易手续费', fees.transaction],
          ['ATM固定费', fees.atm],
          ['卡形态', labelOf(cardTypeLabels, card.cardType)],
        ]}
      />
    </div>
  );
}

/**
 * `complete` comes from the parent so that this list and the main button cannot disagree. Partial
 * proofs are counted but not listed: with two entries the chip reads 2/3 and the warning takes the
 * place of the articles. The 3 in the chip is plain text, separate from `REQUIRED_PROOFS`, so the
 * two have to change together.
 */
function ProofPassport({ proofs, complete }: { proofs: ProofPassportEntry[]; complete: boolean }) {
  return (
    <section className="proof-passport stack">
      <header className="spread">
        <div>
          <span className="eyebrow">PAMU TRUST PASSPORT</span>
          <strong>用户可信凭证</strong>
        </div>
        <span className={classes('chip', complete && 'ready')}>{`${proofs.length}/3 PUBLIC PROOF`}</span>
      </header>
      {complete ? (
        proofs.map((proof, place) => (
          <article key={place} className="well note done">
            <i className="mark">✓</i>
            <div>
              <small>{`${proof.label} · ${proof.sourceHost}`}</small>
              <strong>{proof.title}</strong>
              <p>{proof.statement}</p>
              <SourceLink href={proof.publicUrl}>查看来源 ↗</SourceLink>
            </div>
          </article>
        ))
      ) : (
        <Note mark="!" className="bad">
          公开证据不完整，当前产品不能建立选择凭证。
        </Note>
      )}
    </section>
  );
}

/**
 * The backdrop, the × and the return button all end in `flow.closeConfirmation`, which stays
 * available while the flow is busy. The main button is disabled during that time, so a second
 * press cannot ask for another receipt.
 */
export function ConfirmationDialog({ card, flow }: { card: ProductCard; flow: ReceiptFlow }) {
  // An exact comparison: a passport with too many entries is as incomplete as one with too few.
  const proven = card.proofPassport.length === REQUIRED_PROOFS;
  return (
    <Dialog
      headingId={HEADING_ID}
      eyebrow="LIVE PRODUCT CONFIRMATION"
      subject={`${card.providerName} · ${card.name}`}
      closeLabel="关闭确认窗口"
      onClose={flow.closeConfirmation}
      closesOnBackdrop
    >
      <div className="columns">
        <Choice card={card} />
        <Fees card={card} />
      </div>
      <ProofPassport proofs={card.proofPassport} complete={proven} />
      <footer className="stack">
        <MarkedList items={assurances} />
        <Button onClick={flow.closeConfirmation}>返回比较</Button>
        <Button tone="primary" disabled={flow.busy || !proven} onClick={() => flow.createSelectionReceipt(card)}>
          {flow.busy ? '正在准备…' : '建立可信选择凭证'}
        </Button>
        <ErrorLine text={flow.error} />
      </footer>
    </Dialog>
  );
}
