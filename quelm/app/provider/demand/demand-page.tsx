/*
 * Renders the provider's demand page from a single useDemand call, whose result is handed down so
 * the toolbar and the opportunity studio act on the same state. The selected application drives
 * loading; once records exist, the report, the studio and the closing privacy section are all
 * drawn from that one set. The studio's shortlist is derived from the same report on each render,
 * so it needs no state of its own.
 */
import { Facts, Hero, NoApplication } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchNav } from '../../../kit/chrome.tsx';
import { Button } from '../../../kit/controls.tsx';
import { ApplicationSelect } from '../../../kit/fields.tsx';
import { Messages } from '../../../kit/messages.tsx';
import { signalShortlist } from '../../../lib/demand.ts';
import { OpportunityStudio } from './opportunity-studio.tsx';
import { NeverSees, Report } from './report.tsx';
import { type Demand, useDemand } from './use-demand.ts';

const LINKS: NavLink[] = [
  ['Catalog', '/quelm/provider/catalog'],
  ['证据室', '/quelm/provider/evidence'],
  ['Adapter', '/quelm/provider/adapter-studio'],
  ['组织空间', '/quelm/provider/organization'],
];

function DemandHero() {
  return (
    <Hero
      className="demand-hero"
      eyebrow="PAMU DEMAND · PRIVACY SAFE"
      title={['不是看用户。', '是看需求往哪里走。']}
      text="用户保存的消费条件会汇成场景、地区、钱包与偏好趋势。少于5个独立用户的维度永远不向卡商显示：卡商看到的是群体，而不是个人。"
    >
      <aside className="hero-box record-header">
        <i className="avatar">5</i>
        <div>
          <small>匿名显示门槛</small>
          <strong>独立用户</strong>
          <small>达不到阈值不显示；达到后可生成机会方案</small>
        </div>
      </aside>
    </Hero>
  );
}

/**
 * Reload stays disabled while a load is running and while no application is selected, since
 * loadDemandWorkspace reads for the current application id.
 */
function Toolbar({ demand: { current, loadDemandWorkspace } }: { demand: Demand }) {
  return (
    <section className="demand-toolbar card">
      <ApplicationSelect current={current} label="当前卡商组织" emptyLabel="暂无卡商申请" />
      <div className="spread">
        <Facts items={[['数据窗口', '最近30天 · 只读']]} />
        <Button disabled={current.loading || !current.applicationId} onClick={loadDemandWorkspace}>
          {current.loading ? '聚合中…' : '刷新趋势'}
        </Button>
      </div>
    </section>
  );
}

export function ProviderDemandPage() {
  const demand = useDemand();
  const { records, current, actions } = demand;
  // The no-application notice waits until loading has ended without an error, because an empty
  // list during a load or after a failure does not prove that there are no applications. The
  // loading line can appear above existing records: pressing reload leaves them in place, whereas
  // switching application clears them first.
  return (
    <main className="demand-radar">
      <WorkbenchNav caption="Demand Radar" links={LINKS} />
      <DemandHero />
      <Toolbar demand={demand} />
      <Messages actions={actions} page="demand" />
      {current.applications.length === 0 && !current.loading && !actions.error && (
        <NoApplication title="先建立卡商组织。" text="需求雷达只向经过身份授权的卡商组织开放。" />
      )}
      {current.loading && <p className="empty-line">正在计算符合隐私门槛的真实趋势</p>}
      {records && (
        <>
          <Report report={records.report} />
          <OpportunityStudio
            demand={demand}
            workspace={records.workspace}
            shortlist={signalShortlist(records.report)}
          />
          <NeverSees generatedAt={records.report.generatedAt} />
        </>
      )}
    </main>
  );
}
