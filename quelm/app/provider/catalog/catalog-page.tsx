/*
 * Lays out the provider's catalog workbench: organization choice, readiness, the contract form
 * beside its preview, and the product list. One useProductStudio call owns the state, and the
 * studio object goes down to the toolbar, form and list, while the preview gets just the form and
 * its percentage. An edit therefore shows in the preview and the readiness box in the same render,
 * with no syncing between panels.
 */
import { Facts, Hero, ReadinessBox } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchFooter, WorkbenchNav } from '../../../kit/chrome.tsx';
import { ApplicationSelect } from '../../../kit/fields.tsx';
import { Messages } from '../../../kit/messages.tsx';
import type { ProductStatus } from '../../../lib/products.ts';
import { BriefPanel } from './brief-panel.tsx';
import { ContractForm } from './contract-form.tsx';
import { ProductList } from './product-list.tsx';
import { ProductPreview } from './product-preview.tsx';
import { type ProductStudio, useProductStudio } from './use-product-studio.ts';

const LINKS: NavLink[] = [
  ['需求雷达', '/quelm/provider/demand'],
  ['证据室', '/quelm/provider/evidence'],
  ['组织空间', '/quelm/provider/organization'],
  ['Adapter', '/quelm/provider/adapter-studio'],
  ['Developer', '/quelm/provider/developer'],
  ['发布审核', '/quelm/platform/catalog'],
];

function Toolbar({ studio: { current, products } }: { studio: ProductStudio }) {
  // Counts from the loaded list on each render, so the figures follow a reload. Drafts and paused
  // products are in the total but in neither count: two drafts and one published product read 3,
  // 0, 1.
  const countOf = (wanted: ProductStatus) => products.filter(({ status }) => status === wanted).length;
  return (
    <section className="catalog-toolbar card">
      <ApplicationSelect current={current} label="当前卡商组织" emptyLabel="暂无卡商申请" disabledWhenEmpty={false} />
      <Facts
        items={[
          ['目录产品', products.length],
          ['等待审核', countOf('submitted')],
          ['已发布', countOf('published')],
        ]}
      />
    </section>
  );
}

export function ProviderCatalogPage() {
  // Call this once per page: a second call would create a separate form and product list that the
  // other panels do not see.
  const studio = useProductStudio();
  const { readiness, opened } = studio;
  return (
    <main className="catalog-studio">
      <WorkbenchNav caption="Catalog Studio" links={LINKS} />
      <Hero
        className="catalog-hero"
        eyebrow="PAMU LINK · PRODUCT CATALOG"
        title={['升级产品。', '不冒险改动线上版本。']}
        text="已发布产品是可信的起点，匿名机会会成为独立的升级草稿。卡商看得见当前线上版本，平台看得见每一处差异；只有审核通过，才会替换版本。"
      >
        <ReadinessBox
          label="CATALOG READINESS"
          percent={readiness}
          caption={readiness === 100 ? '产品事实已确认，可以保存' : '补齐并确认真实产品资料'}
        />
      </Hero>
      <Toolbar studio={studio} />
      <Messages actions={studio.actions} page="catalog" />
      {opened && <BriefPanel {...opened} applicationId={studio.current.applicationId} />}
      <div className="columns">
        <ContractForm studio={studio} />
        <ProductPreview form={studio.form} readiness={readiness} />
      </div>
      <ProductList studio={studio} />
      <WorkbenchFooter motto="真实优势，进入真实分配。" summary="统一产品合约 · 公开费率 · 主动限制 · 独立发布" />
    </main>
  );
}
