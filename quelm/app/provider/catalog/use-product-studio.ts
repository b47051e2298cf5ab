/*
 * Holds the working state of the catalog studio and the requests that change it. Opening an
 * organization loads its products and, when the address names an opportunity, the brief that fills
 * the form. Edits then move readiness, canSave permits saving, and a save posts the contract,
 * clears what was sent and reads products and brief again. Submitting a draft for review is a
 * separate step. Requests run through current.load or actions.run, and busy combines the two for
 * the panels.
 */
import { useState } from 'react';
import { emptiedIfSent } from '../../../kit/emptied-if-sent.ts';
import { useActions } from '../../../kit/use-actions.ts';
import { useCurrentApplication } from '../../../kit/use-current-application.ts';
import { queryParameter } from '../../../lib/navigation.ts';
import type { OpportunityBrief, OpportunityWorkspace } from '../../../lib/opportunities.ts';
import type { ProviderProduct } from '../../../lib/products.ts';
import { get, patch, post, requestData, requestList } from '../../../lib/service.ts';
import { emptyProductForm, formToContract, type ProductForm, prefill, readinessOf } from './product-form.ts';

export interface OpenBrief {
  brief: OpportunityBrief;
  boundary: string;
}

async function readBrief(applicationId: string, briefId: string): Promise<OpenBrief> {
  const request = get('provider-opportunities', { applicationId });
  const { briefs, boundary } = await requestData<OpportunityWorkspace>(request, '产品机会读取失败');
  // An id missing from the list read for this organization raises an error, as does a brief whose
  // status is neither implementing nor implemented.
  const brief = briefs.find(({ id }) => id === briefId);
  if (!brief) throw new Error('这个产品机会不属于当前卡商组织');
  if (brief.status !== 'implementing' && brief.status !== 'implemented') {
    throw new Error('请先在需求雷达确认机会并进入实施');
  }
  return { brief, boundary };
}

export type ProductStudio = ReturnType<typeof useProductStudio>;

export function useProductStudio() {
  const actions = useActions();
  const [products, setProducts] = useState<ProviderProduct[]>([]);
  const [form, setForm] = useState(emptyProductForm);
  const [factsConfirmed, setFactsConfirmed] = useState(false);
  const [opened, setOpened] = useState<OpenBrief>();

  // Both callbacks lead to current.load, so they can run only after this call has returned and
  // current is assigned.
  const current = useCurrentApplication(actions, {
    onOpen() {
      const briefId = queryParameter('opportunityId');
      loadProviderProducts();
      if (briefId) loadOpportunityPrefill(briefId);
    },
    // Products, brief and confirmation belong to the organization being left, so they are cleared
    // before the new list is read. The typed form stays.
    onSwitch() {
      setProducts([]);
      setOpened(undefined);
      setFactsConfirmed(false);
      loadProviderProducts();
    },
  });

  function loadProviderProducts(): Promise<void> {
    return current.load({
      read: (applicationId) =>
        requestList<ProviderProduct>(get('provider-products', { applicationId }), '卡产品目录读取失败'),
      show: setProducts,
    });
  }

  function loadOpportunityPrefill(briefId: string): Promise<void> {
    return current.load({
      inBackground: true,
      read: (applicationId) => readBrief(applicationId, briefId),
      show(loaded) {
        setOpened(loaded);
        // An implemented brief still opens its panel but must not refill the form.
        if (loaded.brief.status !== 'implementing') return;
        // Read again after a save, the brief fills only the form that the save has emptied.
        setForm((held) => (opened && held !== emptyProductForm ? held : prefill(held, loaded.brief)));
      },
    });
  }

  const { applicationId } = current;
  const brief = opened?.brief;
  const busy = current.loading ? 'loading' : actions.busy;
  const readiness = readinessOf(form, factsConfirmed);
  const canSave = readiness === 100 && !busy && brief?.status !== 'implemented';

  async function saveProductDraft(): Promise<void> {
    if (!applicationId) return;
    await actions.run('saving', async () => {
      const body = { applicationId, ...formToContract(form), factsConfirmed, opportunityId: brief?.id };
      const { productCode } = await requestData<ProviderProduct>(post('provider-products', body), '卡产品保存失败');
      actions.setNotice(
        brief
          ? `${productCode} 已与机会方案关联为产品草稿；原产品与公开目录均未被自动修改。`
          : `${productCode} 已保存为草稿。确认后再提交PAMU审核。`,
      );
      // held is the form in state now and form the one that was sent; both are passed so that text
      // typed during the request can be told apart.
      setForm((held) => emptiedIfSent(held, form, emptyProductForm));
      setFactsConfirmed(false);
      await loadProviderProducts();
      // The organization may have been switched during the awaits above, and the brief must not
      // then be opened under another one.
      if (brief && current.isSelected(applicationId)) await loadOpportunityPrefill(brief.id);
    });
  }

  function submitProductForReview(product: ProviderProduct): Promise<void> {
    return actions.run('submitting', async () => {
      await requestData(patch(`provider-products/${product.id}`, { action: 'submit' }), '提交审核失败');
      actions.setNotice(`${product.name} 已提交。平台只能审核公开产品信息，不会读取密钥或客户数据。`);
      await loadProviderProducts();
    });
  }

  return {
    actions,
    current,
    busy,
    products,
    form,
    factsConfirmed,
    opened,
    readiness,
    canSave,
    // Makes a new object each time, so after an edit the form is no longer the emptyProductForm
    // object, even if its text is blank again. The check on a reread brief compares by that
    // identity.
    edit: (change: Partial<ProductForm>) => setForm((typed) => ({ ...typed, ...change })),
    setFactsConfirmed,
    saveProductDraft,
    submitProductForReview,
  };
}
