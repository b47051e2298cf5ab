/*
 * Draws the card from the form as it stands, finished or not. Fields still empty fall back to
 * sample wording, and amounts appear as typed, before formToContract turns them into hundredths.
 * It holds no state and changes nothing.
 */
import { Facts } from '../../../kit/blocks.tsx';
import { CardFace } from '../../../kit/card-face.tsx';
import { hostnameOf, initialOf } from '../../../lib/format.ts';
import { labelOf } from '../../../lib/labels.ts';
import type { ProductForm } from './product-form.ts';

const cardTypeWords = { physical: 'PHYSICAL', hybrid: 'VIRTUAL + PHYSICAL', virtual: 'VIRTUAL' };

/**
 * The fallbacks use || because an empty field is '' and not undefined. The amounts are text, so a
 * typed '0' is still truthy and shows as 0% FX instead of the prompt.
 */
export function ProductPreview({ form, readiness }: { form: ProductForm; readiness: number }) {
  return (
    <aside className="product-preview card">
      <header className="spread">
        <span className="eyebrow">02 · USER-FACING PREVIEW</span>
        <span className="chip">{`${readiness}% 完整`}</span>
      </header>
      <CardFace
        name={form.name || 'Card Product'}
        corner={form.network || 'NETWORK'}
        monogram={initialOf(form.name)}
        caption={`${labelOf(cardTypeWords, form.cardType, 'CARD TYPE')} · ${form.settlementCurrency || 'CURRENCY'}`}
      />
      <div>
        <small>最值得被记住</small>
        <h3>{form.primaryAdvantage || '用户一眼理解这张卡为什么适合自己。'}</h3>
        <p>{form.limitation || '主要限制会和优势同时出现，不藏在条款深处。'}</p>
      </div>
      <Facts
        className="lines"
        items={[
          ['入金', form.fundingAssets.join(' · ') || '待填写'],
          ['钱包', form.wallets.join(' · ') || '待确认'],
          ['支持地区', form.regions || '待填写'],
          ['费率', `${form.fxMarkup || '待填'}% FX · ${form.transactionFee || '待填'}% 交易`],
          ['安全交接', hostnameOf(form.handoffUrl, '待核验', '待核验')],
        ]}
      />
    </aside>
  );
}
