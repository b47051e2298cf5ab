/*
 * Draws the platform's overview from a single request. PlatformPage loads it through useRemote and
 * hands each section its slice; ProviderNetwork alone gets the whole remote object, together with
 * the actions that the load uses. The page doesn't wait for the data: every section is drawn at
 * once from empty values and fills in when the answer comes. Counts and readiness arrive already
 * worked out, so the code here mostly chooses words and fallbacks.
 */
import { EmptyState, Hero, type Metric, Metrics, SectionHeading } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchFooter, WorkbenchNav } from '../../../kit/chrome.tsx';
import { classes } from '../../../kit/classes.ts';
import { DecisionRow, IdentityBox } from '../../../kit/console.tsx';
import { useActions } from '../../../kit/use-actions.ts';
import { useRemote } from '../../../kit/use-remote.ts';
import { labelOf } from '../../../lib/labels.ts';
import { type OperatorIdentity, platformRoleLabels } from '../../../lib/operators.ts';
import type { NetworkMetrics, PlatformOverview } from '../../../lib/platform-overview.ts';
import { get, requestData } from '../../../lib/service.ts';
import { PilotReadinessPanel } from './pilot-readiness.tsx';
import { ProviderNetwork } from './provider-network.tsx';
import { stageLabelOf } from './stages.ts';

const LINKS: NavLink[] = [
  ['目录审核', '/quelm/platform/catalog'],
  ['平台团队', '/quelm/platform/team'],
  ['卡商工作台', '/quelm/provider'],
  ['组织', '/quelm/provider/organization'],
  ['开发者', '/quelm/provider/developer'],
  ['用户端', '/quelm/me'],
];

/**
 * Listed after the spread, so this wording wins over any that platformRoleLabels has for
 * catalog_editor. The copy leaves the shared labels as they are for other screens.
 */
const roleLabels = { ...platformRoleLabels, catalog_editor: '卡商目录运营' };

const loadPlatformOverview = () => requestData<PlatformOverview>(get('platform/overview'), '平台总览读取失败');

/**
 * Partial lets the page pass {} before the data arrives, which gives five tiles reading 0. The
 * last tile is marked only when something needs attention: 3 gives 'attention', while 0 or an
 * absent count gives false, since Boolean keeps a bare 0 out of the mark.
 */
const metricsOf = (metrics: Partial<NetworkMetrics>): Metric[] => [
  ['全部卡商', metrics.total ?? 0, '当前目录'],
  ['审核推进中', metrics.reviewing ?? 0, '需要运营判断'],
  ['已建立连接', metrics.connected ?? 0, '沙盒链路在线'],
  ['生产就绪', metrics.productionReady ?? 0, '通过全部门槛'],
  ['需要处理', metrics.needsAttention ?? 0, '检测到失败事件', Boolean(metrics.needsAttention) && 'attention'],
];

/**
 * Without an operator, loading picks between two placeholder names: identity still being checked,
 * or not recognised once the load is over.
 */
function Identity({ operator, loading }: { operator: OperatorIdentity | undefined; loading: boolean }) {
  return (
    <IdentityBox
      label="当前平台身份"
      displayName={operator?.displayName}
      placeholder={loading ? '正在验证身份' : '未识别'}
      detail={operator ? `${labelOf(roleLabels, operator.role)} · ${operator.email}` : '身份只用于平台运营审计'}
    >
      <span className={classes('chip', operator ? 'good' : 'plain')}>{operator ? '已验证' : '验证中'}</span>
    </IdentityBox>
  );
}

/**
 * An empty list joins to an empty string, so || brings in the fixed wording; the box therefore
 * names the excluded data even before the overview loads.
 */
function DataBoundary({ excludes }: { excludes: string[] }) {
  return (
    <section className="platform-boundary card">
      <div>
        <h3>最小可见，不碰用户资产。</h3>
        <p>平台只聚合卡商资料、接入状态、健康指标和审批历史。</p>
      </div>
      <div className="well">
        <small>永不进入这个页面</small>
        <strong>{excludes.join(' · ') || 'API密钥 · 原始Webhook · 交易明细 · 客户资料'}</strong>
      </div>
    </section>
  );
}

function DecisionHistory({ overview }: { overview: PlatformOverview | undefined }) {
  const reviews = overview?.reviews ?? [];
  // Reviews name a provider by application id only. One that is no longer among the loaded
  // providers gets the archived text, so its decision stays in the history.
  const brandOf = (id: string) =>
    overview?.providers.find(({ application }) => application.id === id)?.application.brand ?? '已归档卡商';
  return (
    <section className="platform-history card">
      <SectionHeading eyebrow="DECISION HISTORY" title="每次判断，都留下原因。">
        <span className="chip plain">{`${reviews.length} 条记录`}</span>
      </SectionHeading>
      {reviews.map((review) => {
        // Both stages are worded by stageLabelOf, so the row reads as brand, then old stage → new
        // stage, with the reviewer's note beneath as detail.
        const move = `${stageLabelOf(review.fromStatus)} → ${stageLabelOf(review.toStatus)}`;
        const title = `${brandOf(review.applicationId)} · ${move}`;
        return <DecisionRow key={review.id} title={title} detail={review.note} record={review} />;
      })}
      {reviews.length === 0 && (
        <EmptyState
          mark="01"
          title="还没有平台审核记录"
          text="第一项判断完成后，原因、操作者和当时健康摘要会出现在这里。"
        />
      )}
    </section>
  );
}

export function PlatformPage() {
  // One actions object serves both the load and ProviderNetwork, so what either reports ends up in
  // the same place.
  const actions = useActions();
  const overview = useRemote(actions, loadPlatformOverview);
  // data is undefined until the first answer, hence the ?. and ?? at each use below. Once it is
  // there, dataBoundary is read without a check, so the answer must always carry it.
  const { data, loading } = overview;
  return (
    <main className="platform-page">
      <WorkbenchNav caption="Platform Control" links={LINKS} />
      <Hero
        eyebrow="PAMU CONTROL · PILOT OPERATIONS"
        title={['不是看更多数据。', '是知道下一步。']}
        text="从卡商接入、产品证据到用户交接，平台只呈现可以行动的门槛与聚合信号。"
      >
        <Identity operator={data?.operator} loading={loading} />
      </Hero>
      <Metrics label="平台指标" items={metricsOf(data?.metrics ?? {})} />
      <DataBoundary excludes={data?.dataBoundary.excludes ?? []} />
      <PilotReadinessPanel pilot={data?.pilot} />
      <ProviderNetwork actions={actions} overview={overview} />
      <DecisionHistory overview={data} />
      <WorkbenchFooter motto="增长可以更快。边界必须更清楚。" summary="平台身份 · 最小可见 · 阶段门槛 · 决策留痕" />
    </main>
  );
}
