import { useState } from 'react';
import { useActions } from '../../kit/use-actions.ts';
import type { ProductCard } from '../../lib/catalog.ts';
import { requestAsRegistered } from '../../lib/consumer-profile.ts';
import { contractOf, type InterpretedIntent } from '../../lib/intent.ts';
import { handOff, type SelectionReceipt } from '../../lib/receipts.ts';
import { post } from '../../lib/service.ts';

/** A fresh receipt, with the card that was chosen in place of the service's snapshot. */
export type ShownReceipt = Omit<SelectionReceipt, 'product'> & { product: ProductCard };

export type ReceiptFlow = ReturnType<typeof useReceipt>;

/** The way from a product's confirmation, through its receipt, to the provider. */
export function useReceipt(intent: InterpretedIntent | undefined) {
  const [confirming, setConfirming] = useState<ProductCard>();
  const [receipt, setReceipt] = useState<ShownReceipt>();
  const actions = useActions();

  function createSelectionReceipt(product: ProductCard): Promise<void> {
    return actions.run('creating', async () => {
      const request = post('selection-receipts', {
        productId: product.id,
        contract: intent ? contractOf(intent) : null,
      });
      const created = await requestAsRegistered<SelectionReceipt>(request, 'selection', '选择凭证暂时无法建立');
      if (!created) return;
      setReceipt({ ...created, product });
      setConfirming(undefined);
    });
  }

  /** Ends the busy state too: a handoff keeps it, though the provider may open outside the app. */
  function putReceiptAway(): void {
    setReceipt(undefined);
    actions.setBusy('');
  }

  return {
    confirming,
    receipt,
    busy: actions.busy !== '',
    error: actions.error,
    openConfirmation: (card: ProductCard) => setConfirming(card),
    closeConfirmation: () => setConfirming(undefined),
    backToComparing: putReceiptAway,
    closeReceipt() {
      putReceiptAway();
      actions.setError('');
    },
    createSelectionReceipt,
    handOffReceipt: ({ id }: ShownReceipt) => actions.runAndLeave('handing-off', () => handOff(id)),
  };
}
