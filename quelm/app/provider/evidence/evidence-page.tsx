/*
 * Lays out the evidence workbench of a provider: readiness figure, toolbar, messages, submission
 * form, coverage and ledger. The page calls useEvidenceRoom once and hands the same room to its
 * sections, so a product picked in the toolbar changes what the form submits for and what the
 * ledger lists. Nothing below the page keeps state of its own in this code.
 */
import { Facts, Hero, ReadinessBox } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchFooter, WorkbenchNav } from '../../../kit/chrome.tsx';
import { Button } from '../../../kit/controls.tsx';
import { ApplicationSelect, SelectField } from '../../../kit/fields.tsx';
import { Messages } from '../../../kit/messages.tsx';
import { evidenceTypeOrder, type ProductEvidence, proofOf } from '../../../lib/evidence.ts';
import { versionOf } from '../../../lib/products.ts';
import { Coverage } from './coverage.tsx';
import { EvidenceContract } from './evidence-form.tsx';
import { Ledger } from './ledger.tsx';
import { type EvidenceRoom, useEvidenceRoom } from './use-evidence-room.ts';

const LINKS: NavLink[] = [
  ['Catalog', '/quelm/provider/catalog'],
  ['需求雷达', '/quelm/provider/demand'],
  ['平台审核', '/quelm/platform/catalog'],
];

function ProofReadiness({ records }: { records: ProductEvidence[] }) {
  // A type counts once, when the record that proofOf picks for it is verified; further records of
  // the same type add nothing.
  const verified = evidenceTypeOrder.filter((type) => proofOf(records, type)?.status === 'verified').length;
  // With three types in evidenceTypeOrder, two verified ones give 2 / 3 * 100, rounded to 67.
  const proofReadiness = Math.round((verified / evidenceTypeOrder.length) * 100);
  // The 3 in the caption is written out while the percentage follows evidenceTypeOrder.length, so
  // a change in the number of types has to be made in both.
  const caption = proofReadiness === 100 ? '三类证据均已核验' : `${verified}/3 类证据已核验`;
  return <ReadinessBox label="PUBLIC PROOF READINESS" percent={proofReadiness} caption={caption} />;
}

function Toolbar({ room }: { room: EvidenceRoom }) {
  const { current } = room;
  // A product that supersedes another is told apart by its version, a first edition by its product
  // code.
  const options = room.products.map((product) => ({
    value: product.id,
    label: `${product.name} · ${product.supersedesProductId ? versionOf(product) : product.productCode}`,
  }));
  // Without products, a placeholder option with the value '' is shown, which matches the '' that
  // stands for no selected product. The count leaves out withdrawn records although the ledger
  // lists them: four records with one withdrawn show 3 here and 4 there.
  return (
    <div className="evidence-toolbar card">
      <div className="columns">
        <ApplicationSelect current={current} label="当前卡商组织" emptyLabel="暂无卡商组织" disabledWhenEmpty={false} />
        <SelectField
          label="当前卡产品"
          options={options.length > 0 ? options : [{ value: '', label: '暂无卡产品' }]}
          value={room.product?.id ?? ''}
          onValue={room.selectProduct}
        />
      </div>
      <div className="spread">
        <Facts items={[['公开证据', room.records.filter(({ status }) => status !== 'withdrawn').length]]} />
        <Button disabled={!current.applicationId || room.working} onClick={room.loadEvidenceRoom}>
          {current.loading ? '读取中…' : '刷新'}
        </Button>
      </div>
    </div>
  );
}

export function ProviderEvidencePage() {
  const room = useEvidenceRoom();
  return (
    <main className="evidence-room">
      <WorkbenchNav caption="Evidence Room" links={LINKS} />
      <Hero
        className="evidence-hero"
        eyebrow="PAMU PROOF · PUBLIC EVIDENCE"
        title={['不是上传更多文件。', '是让每个声明都有出处。']}
        text="只提交用户也能访问的公开资料。费率、能力与交接路径分别核验；不接收客户数据、密钥、截图或私有文件。"
      >
        <ProofReadiness records={room.records} />
      </Hero>
      <section className="evidence-shell stack">
        <Toolbar room={room} />
        <Messages actions={room.actions} page="evidence" />
        <div className="evidence-contract-grid columns">
          <EvidenceContract room={room} />
          <Coverage room={room} />
        </div>
        <Ledger room={room} />
      </section>
      <WorkbenchFooter motto="不是相信声明，是核对来源。" summary="公开地址 · 单一事实 · 独立核验 · 永久留痕" />
    </main>
  );
}
