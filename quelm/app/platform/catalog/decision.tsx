/*
 * Shows what stands between a product and publication, and offers the status changes open to it.
 * DecisionFooter lists the blockers and toggles the panel; DecisionPanel collects the written
 * reason and sends the chosen status through decideCatalogProduct. Which panel is open and which
 * write is running are read from governance.decisions, keyed by product id. Wording depends on
 * whether the entry replaces a live product.
 */
import { Facts } from '../../../kit/blocks.tsx';
import { Button } from '../../../kit/controls.tsx';
import { ReasonPanel } from '../../../kit/reasons.tsx';
import { type CatalogQueueEntry, mayPublish } from '../../../lib/catalog-review.ts';
import type { ProductStatus } from '../../../lib/products.ts';
import type { EntryProps } from './use-governance.ts';

const newProductWords = {
  gatesMet: '✓ 卡商与产品信息已满足当前门槛',
  open: '作出发布决定',
  publish: '发布到精选池',
  placeholder: '例如：公开费率与技术状态已核对，优势表达可验证，限制说明清楚。',
};

const revisionWords = {
  gatesMet: '✓ 版本差异与替换边界已满足当前门槛',
  open: '审核升级替换',
  publish: '确认升级并替换',
  placeholder: '例如：已逐项复核新版费率、限制与场景差异，同意替换当前线上版本。',
};

/**
 * supersededProduct alone tells a revision from a new product, so the footer, toggle and panel
 * agree on the wording.
 */
const wordsOf = (entry: CatalogQueueEntry) => (entry.supersededProduct ? revisionWords : newProductWords);

function toggleLabel({ governance: { deciding, decisions }, entry }: EntryProps): string {
  // Comes first, so a read-only role sees this text whatever panel is open; the button is disabled
  // by the same flag.
  if (!deciding) return '当前角色只读';
  return decisions.openId === entry.product.id ? '收起决策' : wordsOf(entry).open;
}

export function DecisionFooter(props: EntryProps) {
  const { governance, entry } = props;
  const { product, publicationBlockers: blockers } = entry;
  return (
    <footer className="stack">
      <Facts
        items={[blockers.length > 0 ? ['发布前还需完成', blockers.join(' · ')] : ['发布门槛', wordsOf(entry).gatesMet]]}
      />
      {product.status === 'draft' ? (
        <small>等待卡商提交</small>
      ) : (
        <Button disabled={!governance.deciding} onClick={() => governance.decisions.togglePanel(product.id)}>
          {toggleLabel(props)}
        </Button>
      )}
    </footer>
  );
}

/** The decisions open to a product: each a button's label and the status that it sends. */
function choicesOf(entry: CatalogQueueEntry, writing: boolean): [string, ProductStatus][] {
  // Used only for a submitted product. A paused one keeps its own label, though DecisionPanel
  // disables either button when mayPublish fails.
  const publish = mayPublish(entry) ? wordsOf(entry).publish : '发布门槛未满足';
  switch (entry.product.status) {
    case 'submitted':
      return [
        [writing ? '写入中…' : publish, 'published'],
        ['退回卡商修改', 'draft'],
      ];
    case 'published':
      return [['暂停用户端展示', 'paused']];
    case 'paused':
      return [['恢复到精选池', 'published']];
    // Drafts end here with no choices; the footer shows them a waiting line in place of the
    // toggle.
    default:
      return [];
  }
}

export function DecisionPanel({ governance: { decisions, decideCatalogProduct }, entry }: EntryProps) {
  const { product, supersededProduct: live } = entry;
  // Locks all of this product's buttons during its write. Pausing or returning to draft is
  // otherwise open, since only 'published' also has to pass mayPublish.
  const writing = decisions.writingId === product.id;
  return (
    <ReasonPanel reasons={decisions} id={product.id} label="发布判断依据" placeholder={wordsOf(entry).placeholder}>
      <small>
        {live
          ? `确认后 ${live.productCode} 将暂停，${product.productCode} 将进入精选池；两次状态变化都会留痕。`
          : '决定会写入平台和卡商组织两份审计记录。'}
      </small>
      {choicesOf(entry, writing).map(([label, status]) => (
        <Button
          key={status}
          tone={status === 'published' ? 'primary' : 'secondary'}
          disabled={writing || (status === 'published' && !mayPublish(entry))}
          onClick={() => decideCatalogProduct(entry, status)}
        >
          {label}
        </Button>
      ))}
    </ReasonPanel>
  );
}
