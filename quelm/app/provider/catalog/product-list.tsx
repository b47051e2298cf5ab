/*
 * Shows the organization's saved products as cards and lets a draft be submitted for review.
 * Entries picks between the loading line, the empty line and the cards; a card takes its wording
 * from the product's status and from whether it supersedes another product. Submitting goes
 * through the studio, which reloads the list, so a new status comes from the service and not from
 * a local change.
 */
import { Facts, SectionHeading } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { Button, ButtonLink } from '../../../kit/controls.tsx';
import { formatUsd, hostnameOf, initialOf } from '../../../lib/format.ts';
import { labelOf } from '../../../lib/labels.ts';
import { cardTypeLabels, type ProviderProduct, versionOf } from '../../../lib/products.ts';
import { withQuery } from '../../../lib/service.ts';
import type { ProductStudio } from './use-product-studio.ts';

const productStatusLabels = { draft: '草稿', submitted: '等待PAMU审核', published: '已进入精选池', paused: '已暂停' };

interface Props {
  studio: ProductStudio;
  product: ProviderProduct;
}

function NextStep({ studio: { busy, submitProductForReview }, product }: Props) {
  // A product that names one it supersedes is an upgrade, which changes the button and waiting
  // text but not the action. Published is handled first, then everything else but draft, so
  // submitted and paused products get no button.
  const revision = Boolean(product.supersedesProductId);
  if (product.status === 'published') return <small>✓ 已进入实时精选接口</small>;
  if (product.status !== 'draft') return <small>{revision ? '等待平台比较版本差异' : '状态由平台运营控制'}</small>;
  const label = revision ? '提交升级审核' : '提交PAMU审核';
  // Any running action, loading included, disables the button.
  return (
    <Button tone="primary" disabled={Boolean(busy)} onClick={() => submitProductForReview(product)}>
      {busy === 'submitting' ? '提交中…' : label}
    </Button>
  );
}

function ProductEntry({ studio, product }: Props) {
  const { id, status } = product;
  const revision = Boolean(product.supersedesProductId);
  // False when no brief is open or the brief has no draft yet, since there is then no id to match.
  const fromBrief = id === studio.opened?.brief.implementationProductId;
  const handoffHost = hostnameOf(product.handoffUrl, '未提供交接地址', '待核验');
  const { applicationId } = studio.current;
  // BriefPanel links to this element id once a brief is implemented, so both spellings must change
  // together.
  return (
    <article id={`product-${id}`} className={classes(fromBrief && 'opportunity-product', 'card')}>
      <header className="spread">
        <span className={`product-status ${status} chip`}>{labelOf(productStatusLabels, status, '')}</span>
        <small>{revision ? `${versionOf(product)} 升级草稿` : product.productCode}</small>
      </header>
      <div className="note">
        <i className="avatar">{initialOf(product.name)}</i>
        <div>
          <h3>{product.name}</h3>
          <span>{product.primaryAdvantage}</span>
          <small>
            {revision
              ? `替换版本：${product.revisionReason || '已确认产品升级'} · 审核前原产品保持不变`
              : product.limitation}
          </small>
        </div>
      </div>
      <Facts
        className="wide"
        items={[
          ['卡组织', product.network],
          ['结算', product.settlementCurrency],
          ['开卡费', formatUsd(product.issueFeeMinor)],
          ['月限额', formatUsd(product.monthlySpendLimitMinor)],
        ]}
      />
      <footer className="stack">
        <small>{`${labelOf(cardTypeLabels, product.cardType, '')} · ${handoffHost}`}</small>
        <div className="spread">
          <ButtonLink href={withQuery('/quelm/provider/evidence', { applicationId, productId: id })}>
            管理公开证据
          </ButtonLink>
          <NextStep studio={studio} product={product} />
        </div>
      </footer>
    </article>
  );
}

function Entries({ studio }: { studio: ProductStudio }) {
  // Loading is tested before the empty list, because products is also empty before the first read
  // and after a switch of organization.
  if (studio.busy === 'loading') return <p className="empty-line">正在读取卡产品…</p>;
  if (studio.products.length === 0) return <p className="empty-line">保存第一张卡产品后，会显示在这里。</p>;
  return (
    <div className="columns">
      {studio.products.map((product) => (
        <ProductEntry key={product.id} studio={studio} product={product} />
      ))}
    </div>
  );
}

export function ProductList({ studio }: { studio: ProductStudio }) {
  return (
    <section className="provider-product-list stack">
      <SectionHeading eyebrow="03 · YOUR PRODUCT CATALOG" title="从草稿到精选池。">
        <span className="chip plain">{`${studio.products.length} PRODUCTS`}</span>
      </SectionHeading>
      <Entries studio={studio} />
    </section>
  );
}
