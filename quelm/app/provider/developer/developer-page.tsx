/*
 * Builds the developer portal page around one useDeveloperPortal result. The toolbar selects the
 * application and sums up its connection, while the workspace below shows either a notice that no
 * application exists or the panels for keys, launch checks, documentation and webhook events. The
 * panels read from the same portal record, with fallbacks for the time before it has loaded, so
 * the layout appears at once and fills in later.
 */
import { Facts, Hero, NoApplication, ReadinessBox, SectionHeading } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchFooter, WorkbenchNav } from '../../../kit/chrome.tsx';
import { ApplicationSelect } from '../../../kit/fields.tsx';
import { ErrorLine } from '../../../kit/messages.tsx';
import { Checklist, passedCountOf } from '../../../kit/records.tsx';
import { isActiveKey, type LaunchCheck } from '../../../lib/developer.ts';
import { forApplication } from '../../../lib/navigation.ts';
import { CredentialPanel } from './credential-panel.tsx';
import { Documentation } from './documentation.tsx';
import { type Developer, useDeveloperPortal } from './use-developer-portal.ts';
import { ErrorDiagnosis, WebhookLogs } from './webhook-logs.tsx';

const USUAL_CHECK_COUNT = 6;

/**
 * A function and not a constant, because the demand and organization links carry the selected
 * application's id and must follow it when the selection changes.
 */
const linksFor = (applicationId: string): NavLink[] => [
  ['需求雷达', forApplication('/quelm/provider/demand', applicationId)],
  ['PAMU Control', '/quelm/platform'],
  ['Catalog', '/quelm/provider/catalog'],
  ['组织空间', forApplication('/quelm/provider/organization', applicationId)],
  ['Adapter', '/quelm/provider/adapter-studio'],
];

function Toolbar({ developer: { current, record: portal } }: { developer: Developer }) {
  // Only the first mapping is shown. It is undefined both before the portal has loaded and when
  // the list is empty, and either case reads 未发布; a mapping with version 3 reads v3.
  const mapping = portal?.mappings[0];
  // Keys are counted with the same isActiveKey test that marks the credential rows, so the number
  // agrees with the rows shown as active.
  return (
    <div className="developer-toolbar card">
      <ApplicationSelect current={current} label="当前卡商申请" emptyLabel="暂无申请" />
      <Facts
        items={[
          ['连接环境', portal?.connection?.environment || '未连接'],
          ['Adapter版本', mapping ? `v${mapping.version}` : '未发布'],
          ['有效密钥', portal?.credentials.filter(isActiveKey).length ?? 0],
        ]}
      />
    </div>
  );
}

/**
 * The checks are an empty list until the portal has loaded, so the usual count is passed along
 * with them to passedCountOf.
 */
function GoLiveChecklist({ checks }: { checks: LaunchCheck[] }) {
  return (
    <section className="launch-checklist card">
      <SectionHeading eyebrow="02 · GO-LIVE CHECKLIST" title="上线检查清单">
        <span className="chip">{passedCountOf(checks, USUAL_CHECK_COUNT)}</span>
      </SectionHeading>
      <Checklist checks={checks} />
      <small>这里的“上线”只代表技术接入条件完成，不等于真实资金、发卡或支付网络已启用。</small>
    </section>
  );
}

/**
 * Branches on hasNoApplication and not on a missing record, so the notice does not take the place
 * of the panels during an ordinary load. This branch needs its own error line, because
 * CredentialPanel, which shows actions.error in the other one, is not rendered here.
 */
function Workspace({ developer }: { developer: Developer }) {
  if (developer.hasNoApplication) {
    return (
      <>
        <NoApplication title="先建立一份能力护照。" text="开发者门户只为真实存在的卡商申请生成接入资源。" />
        <ErrorLine className="form-error" text={developer.actions.error} />
      </>
    );
  }
  const portal = developer.record;
  // One list feeds both the log and the diagnosis, so an event marked unfinished in the first also
  // appears in the second.
  const events = portal?.events ?? [];
  return (
    <>
      <div className="columns">
        <CredentialPanel developer={developer} />
        <GoLiveChecklist checks={portal?.checklist ?? []} />
      </div>
      <Documentation connectionId={portal?.connection?.id} />
      <div className="columns">
        <WebhookLogs events={events} />
        <ErrorDiagnosis events={events} />
      </div>
    </>
  );
}

export function ProviderDeveloperPage() {
  const developer = useDeveloperPortal();
  // Reads 0 until the record arrives. The caption changes at exactly 100, so a score of 99 still
  // asks for the remaining items.
  const launchScore = developer.record?.launchScore ?? 0;
  return (
    <main className="developer-page">
      <WorkbenchNav caption="Developer Portal" links={linksFor(developer.current.applicationId)} />
      <Hero
        eyebrow="PAMU LINK · DEVELOPER LAUNCH"
        title={['一份文档。', '一把密钥。', '清楚上线。']}
        text="接口、密钥、日志、错误和上线条件都在同一个私有工作区，卡商技术团队不必再追问下一步。"
      >
        <ReadinessBox
          label="LAUNCH READINESS"
          percent={launchScore}
          caption={launchScore === 100 ? '所有上线条件已经满足' : '按清单完成剩余项目'}
        />
      </Hero>
      <section className="developer-shell stack">
        <Toolbar developer={developer} />
        <Workspace developer={developer} />
      </section>
      <WorkbenchFooter
        motto="上线条件，始终清楚可验证。"
        summary="API密钥 · 自动文档 · Webhook日志 · 错误诊断 · 上线清单"
      />
    </main>
  );
}
