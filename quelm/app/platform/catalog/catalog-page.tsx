/*
 * Draws the desk where platform staff judge card products. PlatformCatalogPage calls useGovernance
 * once and hands its result down: the hero, counters and history read the loaded queue, while
 * Queue also gets the actions and the reasons being written. Search and filter are kept lower, in
 * Queue, and narrow only the list of entries, so the counters and the history still cover
 * everything loaded. Until the queue arrives, each part falls back to zeros or placeholder text.
 */
import { memo, useState } from 'react';
import { Hero, Metrics, Note, SectionHeading } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchFooter, WorkbenchNav } from '../../../kit/chrome.tsx';
import {
  DecisionRow,
  IdentityBox,
  matchesSearch,
  QueueToolbar,
  type QueueView,
  wholeQueue,
} from '../../../kit/console.tsx';
import { Messages } from '../../../kit/messages.tsx';
import {
  type CatalogCounter,
  type CatalogQueueEntry,
  type CatalogReviewQueue,
  passesFilter,
} from '../../../lib/catalog-review.ts';
import { labelOf } from '../../../lib/labels.ts';
import { type OperatorIdentity, platformRoleLabels } from '../../../lib/operators.ts';
import { productStatusLabel } from './labels.ts';
import { CatalogReviewItem } from './review-item.tsx';
import { type Governance, useGovernance } from './use-governance.ts';

const LINKS: NavLink[] = [
  ['平台总览', '/quelm/platform'],
  ['平台团队', '/quelm/platform/team'],
  ['卡商Catalog', '/quelm/provider/catalog'],
  ['证据室', '/quelm/provider/evidence'],
  ['Developer', '/quelm/provider/developer'],
];

/**
 * The order here is the order on the page. Typing the first item as CatalogCounter ties each row
 * to a metric that the queue can carry.
 */
const counters: [CatalogCounter, label: string, caption: string][] = [
  ['total', '目录产品', '卡商全部草稿与发布记录'],
  ['submitted', '等待审核', '需要平台给出判断'],
  ['revisions', '升级待审', '带当前版本差异'],
  ['evidencePending', '证据待核', '公开来源需要独立核验'],
  ['published', '已发布', '进入实时精选接口'],
  ['blocked', '门槛阻塞', '卡商接入尚未就绪'],
];

/**
 * The keys are the filter names that the toolbar offers and passesFilter receives through
 * QueueView, so a key added here needs its case there.
 */
const filters = {
  all: '全部',
  submitted: '等待审核',
  evidence: '证据待核',
  revisions: '产品升级',
  published: '已发布',
  blocked: '被阻塞',
};

function GovernanceHero({ operator }: { operator?: OperatorIdentity }) {
  return (
    <Hero
      eyebrow="PAMU CONTROL · CATALOG GOVERNANCE"
      title={['不是相信声明。', '是核对公开来源。']}
      text="每一项费率、产品能力和用户交接，都需要可以独立访问的公开来源。平台逐项核验，证据完整后产品才能进入精选池。"
    >
      <IdentityBox
        label="当前发布身份"
        displayName={operator?.displayName}
        placeholder="正在验证"
        detail={operator ? `${labelOf(platformRoleLabels, operator.role)} · ${operator.email}` : '只读取公开产品能力'}
      />
    </Hero>
  );
}

function Counters({ metrics }: Pick<CatalogReviewQueue, 'metrics'>) {
  const items = counters.map(([counter, label, caption]) => {
    // A metric that hasn't loaded reads as 0, so the tiles keep their places while the queue is on
    // its way.
    const count = metrics?.[counter] ?? 0;
    // The last item marks a tile, and only for blocked products that exist: blocked at 2 gives
    // 'blocked', while blocked at 0 or submitted at 5 gives false.
    return [label, count, caption, counter === 'blocked' && count > 0 && 'blocked'] as const;
  });
  return <Metrics items={items} />;
}

/**
 * An entry has to pass both the search and the filter. The brand comes from the application, the
 * other searched texts from the product.
 */
function isShown(entry: CatalogQueueEntry, { search, filter }: QueueView): boolean {
  const { name, productCode, primaryAdvantage } = entry.product;
  const searched = [name, productCode, entry.application.brand, primaryAdvantage];
  return matchesSearch(search, searched) && passesFilter(entry, filter);
}

/**
 * memo compares governance and entry by reference. Typing in the search changes only Queue's
 * state, so both stay the same objects and the items still listed are skipped. Were the view held
 * in PlatformCatalogPage, each letter would run useGovernance again, make a new governance object
 * and redraw every item.
 */
const QueueItem = memo(CatalogReviewItem);

function Entries({ governance, view }: { governance: Governance; view: QueueView }) {
  const { queue, loading } = governance;
  // Shown only while there is no queue at all; during a later refresh the entries already held
  // stay on screen.
  if (loading && !queue) return <p className="empty-line">正在建立安全发布目录…</p>;
  // With no queue and loading over, this gives an empty list, so the line below covers that case
  // as well as a search without matches.
  const entries = queue?.products.filter((entry) => isShown(entry, view)) ?? [];
  if (entries.length === 0) {
    return <p className="empty-line">还没有符合条件的卡产品。卡商从 Catalog Studio 保存并提交后，会进入这里。</p>;
  }
  return entries.map((entry) => <QueueItem key={entry.product.id} governance={governance} entry={entry} />);
}

/** Holds what is searched for, so that a letter draws again only the products that it brings back. */
function Queue({ governance }: { governance: Governance }) {
  const [view, setView] = useState(wholeQueue);
  return (
    <>
      <QueueToolbar
        eyebrow="LIVE PRODUCT PIPELINE"
        title="发布决策队列"
        placeholder="产品、卡商、编号或优势"
        filters={filters}
        view={view}
        onView={setView}
        loading={governance.loading}
        onRefresh={governance.reload}
      />
      <Messages actions={governance.actions} page="catalog" />
      <Entries governance={governance} view={view} />
    </>
  );
}

function DecisionHistory({ queue }: { queue?: CatalogReviewQueue }) {
  const reviews = queue?.reviews ?? [];
  // A review carries only a product id, so the name is looked up among the queue's present
  // products. An id that isn't there gets the fixed text for an archived product.
  function nameOf(productId: string): string {
    const entry = queue?.products.find(({ product }) => product.id === productId);
    return entry ? `${entry.application.brand} · ${entry.product.name}` : '已归档卡产品';
  }
  return (
    <section className="decision-history card">
      <SectionHeading eyebrow="DECISION HISTORY" title="发布不是一次点击，是可追溯的判断。">
        <span className="chip plain">{`${reviews.length} 条`}</span>
      </SectionHeading>
      {reviews.map((review) => (
        <DecisionRow
          key={review.id}
          title={nameOf(review.productId)}
          detail={`${productStatusLabel(review.fromStatus)} → ${productStatusLabel(review.toStatus)} · ${review.note}`}
          record={review}
        />
      ))}
      {reviews.length === 0 && <p>首项发布决定完成后，操作者、原因和时间会显示在这里。</p>}
    </section>
  );
}

export function PlatformCatalogPage() {
  const governance = useGovernance();
  const { queue } = governance;
  return (
    <main className="catalog-control">
      <WorkbenchNav caption="Catalog Control" links={LINKS} />
      <GovernanceHero operator={queue?.operator} />
      <Counters metrics={queue?.metrics} />
      <Note className="card done" mark="✓" title="发布面只看可公开的产品事实。">
        {queue?.boundary || '不读取密钥、交易或客户资料。'}
      </Note>
      <Queue governance={governance} />
      <DecisionHistory queue={queue} />
      <WorkbenchFooter motto="能够解释，才值得被推荐。" summary="事实统一 · 费用公开 · 限制主动 · 发布留痕" />
    </main>
  );
}
