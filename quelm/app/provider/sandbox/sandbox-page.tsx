/*
 * Lays out the sandbox page around a single useSandbox call, so toolbar, pipeline, composer and
 * lists all read the same state. Control runs from the toolbar, which issues a token, to the
 * composer, which sends events with it; the pipeline and the lists then reflect the events and
 * ledger of the hook's record. Without any application the working area gives way to a prompt,
 * while the toolbar stays.
 */
import { Hero, NoApplication } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchFooter, WorkbenchNav } from '../../../kit/chrome.tsx';
import { classes } from '../../../kit/classes.ts';
import { Button } from '../../../kit/controls.tsx';
import { ApplicationSelect } from '../../../kit/fields.tsx';
import { ErrorLine } from '../../../kit/messages.tsx';
import { type Step, Steps } from '../../../kit/steps.tsx';
import { EventComposer } from './event-composer.tsx';
import { SandboxHealth, SandboxObservability } from './observability.tsx';
import { type Sandbox, useSandbox } from './use-sandbox.ts';

const LINKS: NavLink[] = [
  ['需求雷达', '/quelm/provider/demand'],
  ['开发者门户', '/quelm/provider/developer'],
  ['Adapter Studio', '/quelm/provider/adapter-studio'],
  ['审核队列', '/quelm/provider/review'],
];

/**
 * Progress is read from the data rather than tracked: a connection lights the second step, a first
 * event the third and a first ledger entry the fourth. A connected sandbox with two events and an
 * empty ledger thus has steps two and three active. The first step takes no active class and only
 * swaps its note for the brand once the record is there.
 */
function pipelineOf({ record, isConnected, events, ledger }: Sandbox): Step[] {
  const activeWhen = (reached: boolean) => classes(reached && 'active');
  return [
    { number: '01', title: 'PROVIDER', note: record?.application.brand || '选择卡商' },
    { number: '02', title: 'VERIFY', note: '令牌哈希验证', className: activeWhen(isConnected) },
    { number: '03', title: 'NORMALIZE', note: 'Provider Event v1', className: activeWhen(events.length > 0) },
    { number: '04', title: 'LEDGER', note: '影子账本', className: activeWhen(ledger.length > 0) },
  ];
}

/**
 * One button serves both to start the sandbox and to renew its token, since connectSandbox handles
 * both; only the idle label differs. It needs a selected application, because the request is made
 * for that application's id.
 */
function Toolbar({ sandbox }: { sandbox: Sandbox }) {
  const { current, isConnected, isBusy, phase } = sandbox;
  const idleLabel = isConnected ? '重新签发沙盒令牌' : '启动标准沙盒';
  return (
    <div className="sandbox-toolbar card">
      <ApplicationSelect current={current} label="当前卡商申请" emptyLabel="暂无申请" />
      <div className="spread">
        <small>连接状态</small>
        <span className={classes(isConnected ? 'online good' : 'offline plain', 'chip')}>
          <i className="dot" />
          {isConnected ? '标准 Adapter 已启用' : '等待启动沙盒'}
        </span>
      </div>
      <Button tone="primary" disabled={isBusy || !current.applicationId} onClick={sandbox.connectSandbox}>
        {phase === 'connecting' ? '正在签发…' : idleLabel}
      </Button>
    </div>
  );
}

/**
 * Unlike the organisation page, this draws the full workspace even before a record has arrived;
 * the hook supplies empty lists and a false isConnected until then.
 */
function Workspace({ sandbox }: { sandbox: Sandbox }) {
  if (sandbox.hasNoApplication) {
    // The error line is repeated in this branch because its usual place is inside EventComposer,
    // which is not rendered here.
    return (
      <>
        <NoApplication title="先建立一份能力护照。" text="沙盒必须连接真实存在的卡商申请，不会自动创建虚假的合作方。" />
        <ErrorLine className="form-error" text={sandbox.actions.error} />
      </>
    );
  }
  return (
    <>
      <div className="adapter-pipeline">
        <Steps steps={pipelineOf(sandbox)} arrows />
      </div>
      <div className="sandbox-grid columns">
        <EventComposer sandbox={sandbox} />
        <SandboxHealth sandbox={sandbox} />
      </div>
      <SandboxObservability sandbox={sandbox} />
    </>
  );
}

/**
 * The toolbar sits outside Workspace so that the application select remains available in both of
 * its branches.
 */
export function ProviderSandboxPage() {
  const sandbox = useSandbox();
  return (
    <main className="sandbox-page">
      <WorkbenchNav caption="Adapter Sandbox" links={LINKS} />
      <Hero
        className="sandbox-hero"
        eyebrow="PAMU LINK · SANDBOX VALIDATION"
        title={['让每一个接口，', '先在这里说真话。']}
        text="用统一事件验证卡商接口，再写入完全隔离的影子账本。所有金额都是测试数据：不发卡、不扣款、不触碰真实资金。"
      >
        <aside className="hero-box record-header">
          <i className="avatar">SBX</i>
          <div>
            <span className="eyebrow">ENVIRONMENT</span>
            <strong>Sandbox only</strong>
          </div>
          <span className="chip warn">非真实交易</span>
        </aside>
      </Hero>
      <section className="sandbox-shell stack">
        <Toolbar sandbox={sandbox} />
        <Workspace sandbox={sandbox} />
      </section>
      <WorkbenchFooter motto="用合成数据，证明真实链路。" summary="标准 Adapter · Webhook 验证 · 幂等事件 · 影子账本" />
    </main>
  );
}
