/*
 * Lays out one queue entry as a card, from its identity through the evidence and facts to the
 * decision. A superseded product turns it into a revision card, with its own class, a version line
 * in place of the product code, and the comparison with the live version. The reason panel is
 * drawn only for the product whose id is open in governance.decisions, so at most one product's
 * panel shows at a time.
 */
import { classes } from '../../../kit/classes.ts';
import { initialOf } from '../../../lib/format.ts';
import { versionOf } from '../../../lib/products.ts';
import { DecisionFooter, DecisionPanel } from './decision.tsx';
import { EvidenceReview } from './evidence-review.tsx';
import { productStatusLabel } from './labels.ts';
import { FeeSheet, MainFacts, RevisionComparison } from './product-facts.tsx';
import type { EntryProps } from './use-governance.ts';

export function CatalogReviewItem(props: EntryProps) {
  const { governance, entry } = props;
  const { product, application, supersededProduct: live } = entry;
  return (
    <article className={classes('catalog-review-item', live && 'catalog-revision-item', 'card')}>
      <header className="record-header">
        <i className="avatar">{initialOf(product.name)}</i>
        <div>
          <small>{`${application.brand} · ${application.applicationCode}`}</small>
          <h3>{product.name}</h3>
          <small>{live ? `${versionOf(product)} 升级版本` : product.productCode}</small>
        </div>
        <span className={`chip ${product.status}`}>{productStatusLabel(product.status)}</span>
      </header>
      {live && <RevisionComparison entry={entry} live={live} />}
      <EvidenceReview {...props} />
      <div className="columns">
        <MainFacts product={product} />
        <FeeSheet entry={entry} />
      </div>
      <DecisionFooter {...props} />
      {governance.decisions.openId === product.id && <DecisionPanel {...props} />}
    </article>
  );
}
