/*
 * Puts the home page together and owns the state its sections share. Three hooks hold most of it:
 * the selection, the shelf of saved tasks, which reads and changes the selection, and the receipt
 * flow, which is given only the interpreted intent. They are called once in HomePage and handed
 * down as props, so a typed sentence, a saved task and a scenario tab all act on the same
 * selection. The dialogs and the toast are drawn only while their state is set.
 */
import { useRef } from 'react';
import { Hero } from '../../kit/blocks.tsx';
import { CatalogSourceLine, EmptyCatalogPanel } from './catalog-states.tsx';
import { ConfirmationDialog } from './confirmation-dialog.tsx';
import { MethodSection, ProofPassportSection, ProviderSection, TrustRuleSection } from './explanations.tsx';
import { HomeFooter, HomeNav } from './frame.tsx';
import { IntentBox, InterpretedConditions } from './intent-box.tsx';
import { ReceiptDialog } from './receipt-dialog.tsx';
import { SELECTION_ID } from './selection-anchor.ts';
import { IntentPanel, OptionRow, ScenarioTabs, SelectedProduct } from './selection-stage.tsx';
import { TaskShelf } from './task-shelf.tsx';
import { Toast, useToast } from './toast.tsx';
import { useReceipt } from './use-receipt.ts';
import { useSelection } from './use-selection.ts';
import { useTaskShelf } from './use-task-shelf.ts';

// Made once, so that typing a sentence does not draw the fixed half of the page again.
const explanations = (
  <>
    <MethodSection />
    <ProofPassportSection />
    <TrustRuleSection />
    <ProviderSection />
  </>
);

export function HomePage() {
  const { toast, showToast } = useToast();
  const selection = useSelection();
  const shelf = useTaskShelf(selection, showToast);
  // After a plain scenario choice the intent is undefined, and a receipt is then requested with a
  // null contract.
  const flow = useReceipt(selection.intent);
  // Made here because its two users are siblings: IntentBox attaches it to the textarea, and the
  // empty catalogue panel focuses that textarea through it.
  const textBox = useRef<HTMLTextAreaElement>(null);
  // With no card selected, as while the catalogue loads or after it fails, the empty panel takes
  // the product's place.
  const { intent, catalogStatus, cards, selectedCard } = selection;

  return (
    <main className="select-home">
      <HomeNav />
      <Hero
        eyebrow="PAMU SELECT"
        title={['不是更多的卡。', '是更正确的选择。']}
        text="PAMU独立了解每家卡商真正擅长什么，只为你的消费场景留下值得考虑的答案。"
        points={['只展示真实已核验产品', '没有证据就不推荐', '确认前不会产生支付']}
      />
      <section id={SELECTION_ID} className="stack">
        <IntentBox selection={selection} textBox={textBox} />
        {intent && <InterpretedConditions intent={intent} selection={selection} shelf={shelf} />}
        <TaskShelf shelf={shelf} />
        <p className="scenario-divider">或者直接选择常用场景</p>
        <ScenarioTabs selection={selection} />
        <CatalogSourceLine status={catalogStatus} count={cards.length} />
        <div className="selection-stage columns">
          <IntentPanel selection={selection} />
          {selectedCard ? (
            <SelectedProduct card={selectedCard} onConfirm={() => flow.openConfirmation(selectedCard)} />
          ) : (
            <EmptyCatalogPanel selection={selection} shelf={shelf} focusTextBox={() => textBox.current?.focus()} />
          )}
        </div>
        <OptionRow selection={selection} />
      </section>
      {explanations}
      <HomeFooter live={catalogStatus === 'ready'} />
      {flow.confirming && <ConfirmationDialog card={flow.confirming} flow={flow} />}
      {flow.receipt && <ReceiptDialog receipt={flow.receipt} flow={flow} />}
      {toast && <Toast {...toast} />}
    </main>
  );
}
