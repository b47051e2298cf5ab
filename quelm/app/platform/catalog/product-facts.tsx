/*
 * Draws the facts that a reviewer weighs: the differences from the live version, the product's own
 * claims, and its fees beside three readiness lights. The components only read the entry they are
 * given; whether publishing is possible is settled in the decision panel, not by the lights.
 * MainFacts and FeeSheet take the hand-off host from the same helper, so the two always show the
 * same text.
 */
import { Facts, Note } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import type { CatalogQueueEntry } from '../../../lib/catalog-review.ts';
import { formatRate, formatUsd, hostnameOf } from '../../../lib/format.ts';
import { labelOf } from '../../../lib/labels.ts';
import { cardTypeLabels, type ProviderProduct, productScenarios, versionOf } from '../../../lib/products.ts';

/**
 * Inclusive: a readiness of 79 leaves the light off, 80 turns it on.
 */
const READY_PASSPORT_PERCENT = 80;

const handoffHostOf = (product: ProviderProduct) => hostnameOf(product.handoffUrl, '未提供', '地址无效');

/**
 * live is the version being replaced, passed separately so that the caller has already ruled out
 * its absence. It stands on the left, the proposed product on the right.
 */
export function RevisionComparison({ entry, live }: { entry: CatalogQueueEntry; live: ProviderProduct }) {
  // The differences arrive ready-made with the entry; nothing is compared here. Rows are keyed by
  // position, so two changes with the same label can stand side by side. An empty list is met with
  // a line saying that the replacement can't be published.
  const changes = entry.revisionChanges;
  return (
    <section className="revision-comparison well">
      <header>
        <Facts items={[['VERSION REPLACEMENT', versionOf(live)]]} />
        <i>→</i>
        <Facts items={[['PROPOSED VERSION', versionOf(entry.product)]]} />
        <span className="chip">{`${changes.length} 项公开差异`}</span>
      </header>
      {changes.map(({ label, before, after }, place) => (
        <div key={place} className="revision-change">
          <strong>{label}</strong>
          <del>{before}</del>
          <i>→</i>
          <ins>{after}</ins>
        </div>
      ))}
      {changes.length === 0 && <p>当前升级草稿与线上版本没有可见差异，不能发布替换。</p>}
      <Note mark="i">审核通过前旧版本继续服务用户；确认发布后，旧版本暂停，新版本进入精选池，并分别留下审计记录。</Note>
    </section>
  );
}

export function MainFacts({ product }: { product: ProviderProduct }) {
  return (
    <section className="stack">
      <div>
        <small>唯一核心优势</small>
        <h3>{product.primaryAdvantage}</h3>
      </div>
      <Facts className="lines" items={[['必须主动说明', product.limitation]]} />
      <Facts
        className="lines"
        items={[
          ['卡组织', product.network],
          ['形态', labelOf(cardTypeLabels, product.cardType)],
          ['结算', product.settlementCurrency],
          ['地区', product.supportedRegions.join(' · ')],
          ['钱包', product.wallets.join(' · ') || '未声明'],
          ['场景', product.scenarios.map((scenario) => labelOf(productScenarios, scenario)).join(' · ')],
          ['交接域名', handoffHostOf(product)],
        ]}
      />
    </section>
  );
}

export function FeeSheet({ entry: { product, application } }: { entry: CatalogQueueEntry }) {
  // Each pair is a text and whether its light is on. The text doubles as the React key, which
  // works because the three openings differ. The stage passes at either 'sandbox_ready' or
  // 'approved', and a hand-off address that is absent or empty leaves its light off.
  const gates = [
    [`卡商阶段 ${application.status}`, application.status === 'sandbox_ready' || application.status === 'approved'],
    [`能力护照 ${application.readiness}%`, application.readiness >= READY_PASSPORT_PERCENT],
    [`安全交接 ${handoffHostOf(product)}`, Boolean(product.handoffUrl)],
  ] as const;
  return (
    <aside className="fee-sheet well">
      <span className="eyebrow">PUBLIC FEE SHEET</span>
      <Facts
        items={[
          ['开卡费', formatUsd(product.issueFeeMinor)],
          ['月费', formatUsd(product.monthlyFeeMinor)],
          ['汇率加价', formatRate(product.fxMarkupBps)],
          ['交易费', formatRate(product.transactionFeeBps)],
          ['ATM费', formatUsd(product.atmFeeMinor)],
          ['月限额', formatUsd(product.monthlySpendLimitMinor)],
        ]}
      />
      {gates.map(([text, ready]) => (
        <small key={text}>
          <i className={classes('dot', ready && 'ready')} />
          {text}
        </small>
      ))}
    </aside>
  );
}
