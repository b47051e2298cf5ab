/*
 * Holds the state of the evidence workbench and the calls that change it. The current application
 * decides what is loaded: opening or switching it reads products and evidence together, and the
 * selected product then narrows the evidence to the records returned. Submitting and withdrawing
 * both run through change, which reloads the room after a success, so the lists come from the
 * service and are not patched locally.
 */
import { useState } from 'react';
import { emptiedIfSent } from '../../../kit/emptied-if-sent.ts';
import { useActions } from '../../../kit/use-actions.ts';
import { useCurrentApplication } from '../../../kit/use-current-application.ts';
import type { EvidenceForm, ProductEvidence } from '../../../lib/evidence.ts';
import { labelOf } from '../../../lib/labels.ts';
import { queryParameter } from '../../../lib/navigation.ts';
import type { ProviderProduct } from '../../../lib/products.ts';
import { ask, dataOf, get, patch, post, requestData } from '../../../lib/service.ts';
import { evidenceTypeLabels } from './labels.ts';

interface Contents {
  products: ProviderProduct[];
  /** Of every product of the application. */
  evidence: ProductEvidence[];
}

const emptyRoom: Contents = { products: [], evidence: [] };
const emptyEvidenceForm: EvidenceForm = { evidenceType: 'fees', title: '', statement: '', publicUrl: '' };

async function readRoom(applicationId: string): Promise<Contents> {
  // Both requests start together, and dataOf is applied only after both have settled into answers.
  const [products, evidence] = await Promise.all([
    ask<ProviderProduct[]>(get('provider-products', { applicationId })),
    ask<ProductEvidence[]>(get('provider-product-evidence', { applicationId })),
  ]);
  return { products: dataOf(products, '卡产品目录读取失败'), evidence: dataOf(evidence, '产品证据读取失败') };
}

const isComplete = ({ title, statement, publicUrl }: EvidenceForm) =>
  title.trim().length >= 4 && statement.trim().length >= 10 && /^https:\/\//i.test(publicUrl.trim());

export type EvidenceRoom = ReturnType<typeof useEvidenceRoom>;

export function useEvidenceRoom() {
  const actions = useActions();
  const [{ products, evidence }, setContents] = useState(emptyRoom);
  // The initial choice comes from the page address, so a link can open a given product; the
  // function form reads it on the first render only.
  const [preferredId, setPreferredId] = useState(() => queryParameter('productId'));
  const [form, setForm] = useState(emptyEvidenceForm);

  const current = useCurrentApplication(actions, {
    listFailure: '卡商组织读取失败',
    onOpen: loadEvidenceRoom,
    // The old contents go first, so the previous application's records are not shown under the new
    // one while it loads. Clearing the preferred id makes the load fall back to the first product.
    onSwitch() {
      setContents(emptyRoom);
      setPreferredId('');
      loadEvidenceRoom();
    },
  });

  // Has to stay a hoisted function declaration, because it is handed to useCurrentApplication
  // above. It reads current only when called, after that constant has been set.
  function loadEvidenceRoom(): Promise<void> {
    return current.load({
      read: readRoom,
      show(contents) {
        setContents(contents);
        // Keeps the wanted product if it is still listed, else takes the first, else ''. With
        // products p1 and p2, a wanted p9 becomes p1.
        setPreferredId(
          (wanted) => (contents.products.find(({ id }) => id === wanted) ?? contents.products[0])?.id ?? '',
        );
      },
    });
  }

  /** `send` gives the notice. The load that follows a change takes the busy marker's place. */
  async function change(marker: string, send: () => Promise<string>): Promise<void> {
    // Set only after send has resolved, so a failed request does not trigger the reload.
    let sent = false;
    await actions.run(marker, async () => {
      actions.setNotice(await send());
      sent = true;
    });
    if (sent) await loadEvidenceRoom();
  }

  const { applicationId } = current;
  const product = products.find(({ id }) => id === preferredId);

  function submitEvidence(): Promise<void> {
    return change('saving', async () => {
      const request = post('provider-product-evidence', { applicationId, productId: product?.id, ...form });
      const saved = await requestData<ProductEvidence>(request, '产品证据提交失败');
      // form is the draft as it was when sending began, held the one at completion. Both other
      // arguments take the held type, so a type picked during the request is no difference between
      // them and stays chosen in the emptied form.
      setForm((held) => {
        const { evidenceType } = held;
        return emptiedIfSent(held, { ...form, evidenceType }, { ...emptyEvidenceForm, evidenceType });
      });
      // Names the type from the saved record, since the draft may have changed meanwhile.
      return `${labelOf(evidenceTypeLabels, saved.evidenceType)}证据已送平台核验。`;
    });
  }

  function withdrawEvidence({ id }: ProductEvidence): Promise<void> {
    return change(id, async () => {
      const path = `provider-product-evidence/${encodeURIComponent(id)}`;
      await requestData(patch(path, { applicationId, action: 'withdraw' }), '证据撤回失败');
      return '证据已撤回，审核记录仍然保留。';
    });
  }

  return {
    actions,
    current,
    working: current.loading || Boolean(actions.busy),
    products,
    product,
    records: evidence.filter(({ productId }) => productId === product?.id),
    form,
    formReady: Boolean(product) && isComplete(form),
    // Merges into the latest state, so edits made in quick succession do not overwrite each other.
    edit: (change: Partial<EvidenceForm>) => setForm((typed) => ({ ...typed, ...change })),
    selectProduct(id: string) {
      setPreferredId(id);
      actions.setNotice('');
    },
    loadEvidenceRoom,
    submitEvidence,
    withdrawEvidence,
  };
}
