/*
 * Lays out the page on which a provider maps its own webhook format to the common event format,
 * tries the mapping on a sample and publishes it as a version. `useAdapterStudio` is called once
 * at the top, and its result is passed down, so the template buttons, editors, preview and action
 * buttons all work on the same draft. The templates sit in the hero and replace both mapping and
 * sample. Below, the workspace appears only when there is an application to attach an adapter to.
 */
import { Facts, Hero, NoApplication, SectionHeading } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchFooter, WorkbenchNav } from '../../../kit/chrome.tsx';
import { Button } from '../../../kit/controls.tsx';
import { ApplicationSelect } from '../../../kit/fields.tsx';
import { ErrorLine, NoticeLine } from '../../../kit/messages.tsx';
import { mappingCompleteness } from '../../../lib/mappings.ts';
import { CONNECTION_HEADER, RAW_WEBHOOK_ENTRY } from '../../../lib/webhooks.ts';
import { EventValues, FieldMapping } from './mapping-editor.tsx';
import { MappingLab } from './mapping-lab.tsx';
import { flatPayloadTemplate, nestedWebhookTemplate } from './templates.ts';
import { type AdapterStudio, useAdapterStudio } from './use-adapter-studio.ts';

const LINKS: NavLink[] = [
  ['需求雷达', '/quelm/provider/demand'],
  ['开发者门户', '/quelm/provider/developer'],
  ['沙盒中心', '/quelm/provider/sandbox'],
  ['审核队列', '/quelm/provider/review'],
];

/**
 * The codes double as React keys, so they must stay distinct. The token is a masked pattern for
 * display, not a value to copy.
 */
const INTEGRATION_PACK = [
  { code: RAW_WEBHOOK_ENTRY, caption: '原始Webhook入口' },
  { code: 'Authorization: Bearer ••••', caption: '沙盒令牌' },
  { code: CONNECTION_HEADER, caption: '卡商连接编号' },
];

function Toolbar({ studio }: { studio: AdapterStudio }) {
  // Computed from the draft, so the figure follows each edit, whereas the version beside it comes
  // from the published record. The text "10/10" is fixed and stands for the seven field paths and
  // three event values of the contract; it has to be changed by hand if the contract grows.
  const completeness = mappingCompleteness(studio.mapping);
  // Takes the first record as the current version, which relies on the list arriving with the
  // newest version first. Both a record that hasn't loaded and an empty one read as not yet
  // published.
  const latest = studio.record?.[0];
  return (
    <div className="studio-toolbar card">
      <ApplicationSelect current={studio.current} label="当前卡商申请" emptyLabel="暂无申请" />
      <Facts
        className="lines"
        items={[
          ['映射完整度', `${completeness}% · ${completeness === 100 ? '10/10 READY' : '需要补充'}`],
          ['已发布版本', latest ? `v${latest.version}` : '尚未发布'],
        ]}
      />
    </div>
  );
}

/**
 * Testing needs no application and may be run on an incomplete mapping, so its button depends on
 * `isBusy` alone. Publishing has the further conditions of `mayPublish`.
 */
function StudioActions({ studio }: { studio: AdapterStudio }) {
  const { actions, phase, isBusy } = studio;
  // An empty `applicationId` means that none is selected, and there would be nothing to publish
  // to. Completeness must be exactly 100, so a single missing value at, say, 90 keeps the button
  // disabled.
  const mayPublish = studio.current.applicationId !== '' && mappingCompleteness(studio.mapping) === 100;
  // `phase` tells which of the two actions is running and so which label changes, while `isBusy`
  // disables both buttons, so that a test and a publication can't be started side by side.
  const publishing = phase === 'publishing';
  return (
    <div className="studio-actions stack">
      <NoticeLine className="sandbox-notice" text={actions.notice} />
      <ErrorLine className="form-error" text={actions.error} />
      <div className="pair">
        <Button disabled={isBusy} onClick={studio.testMapping}>
          {phase === 'testing' ? '正在验证…' : '测试字段映射'}
        </Button>
        <Button
          className="publish"
          tone="primary"
          mark={publishing ? undefined : '→'}
          disabled={isBusy || !mayPublish}
          onClick={studio.publishMapping}
        >
          {publishing ? '正在发布…' : '发布新版本'}
        </Button>
      </div>
    </div>
  );
}

function IntegrationPack() {
  return (
    <section className="integration-pack card inverse">
      <SectionHeading
        eyebrow="LIVE INTEGRATION PACK"
        title="发布后，卡商只需要发送原始Webhook。"
        text="PAMU会读取最新发布的映射，把原始Webhook归一化，再送入现有的签名、幂等与影子账本链路。"
      />
      <div className="columns">
        {INTEGRATION_PACK.map(({ code, caption }) => (
          <div key={code} className="well">
            <code>{code}</code>
            <small>{caption}</small>
          </div>
        ))}
      </div>
    </section>
  );
}

function Workspace({ studio }: { studio: AdapterStudio }) {
  // Errors normally appear in `StudioActions`, which isn't rendered in this branch, so the error
  // line is repeated here; without it a failure would go unseen.
  if (studio.hasNoApplication) {
    return (
      <>
        <NoApplication title="先建立一份能力护照。" text="Adapter必须属于真实存在的卡商申请，不会生成虚假合作方。" />
        <ErrorLine className="form-error" text={studio.actions.error} />
      </>
    );
  }
  // Both editors get the whole mapping and the same setter, and each replaces the part it edits
  // while keeping the rest.
  return (
    <>
      <div className="studio-grid columns">
        <FieldMapping mapping={studio.mapping} onMapping={studio.setMapping} />
        <EventValues mapping={studio.mapping} onMapping={studio.setMapping} />
      </div>
      <MappingLab studio={studio} />
      <StudioActions studio={studio} />
      <IntegrationPack />
    </>
  );
}

export function AdapterStudioPage() {
  // Must stay the single call on this page: a second one further down would create its own draft,
  // and edits would no longer reach the test and publish buttons.
  const studio = useAdapterStudio();
  return (
    <main className="studio-page">
      <WorkbenchNav caption="Adapter Studio" links={LINKS} />
      <Hero
        className="studio-hero"
        eyebrow="PAMU LINK · ADAPTER CONTRACT"
        title={['不要求卡商改变。', '我们来理解它。']}
        text="把每家卡商自己的字段、事件和取值映射到同一份契约。七个字段、三个事件，就能进入同一套验证、账本与前端。"
      >
        <aside className="hero-box">
          <Button onClick={() => studio.applyMappingTemplate(nestedWebhookTemplate)}>嵌套Webhook样板</Button>
          <Button onClick={() => studio.applyMappingTemplate(flatPayloadTemplate)}>扁平Payload样板</Button>
          <small>只使用脱敏或合成样例</small>
        </aside>
      </Hero>
      <section className="studio-shell stack">
        <Toolbar studio={studio} />
        <Workspace studio={studio} />
      </section>
      <WorkbenchFooter
        motto="厂商保持原样，PAMU完成理解。"
        summary="字段映射 · 事件归一化 · Adapter版本 · 原始Webhook入口"
      />
    </main>
  );
}
