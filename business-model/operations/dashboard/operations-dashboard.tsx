/*
 * Shows a project's operating overview: key figures, recent settlement runs, checks, funds and
 * volumes. One request, made through the shared desk hook, supplies all the ledger data, and the
 * sections are plain functions of that result. The manifest adds its own checks, to which the
 * state of the active plan is appended. Loading and failure are settled first, so the sections can
 * rely on an overview being present.
 */
import { api } from '../../api/api.ts';
import type { PanelProps } from '../../back-office/panel-props.ts';
import type { CurrencySummary, OperationsOverview } from '../../domain/ledgers.ts';
import type { ManifestCheck } from '../../domain/project.ts';
import { Button } from '../../kit/controls.tsx';
import { formatBps, formatDate, formatMinor, formatNumber } from '../../kit/format.ts';
import { Card, Metric } from '../../kit/layout.tsx';
import { EmptyState, ErrorLine } from '../../kit/messages.tsx';
import { CheckLine } from '../shared/check-line.tsx';
import { DeskHeader } from '../shared/desk-header.tsx';
import { useDesk } from '../shared/use-desk.ts';
import { RunChart, RunTable } from './recent-runs.tsx';

export function OperationsDashboard({
  project,
  manifest,
  activeMember,
}: Pick<PanelProps, 'project' | 'manifest' | 'activeMember'>) {
  const {
    data: overview,
    loading,
    header,
  } = useDesk<OperationsOverview | undefined>({
    panel: 'overview',
    project,
    activeMember,
    initial: undefined,
    // Both ids are needed: the overview is read for one project within its tenant.
    read: () => api.operationsOverview(project.tenantId, project.id),
    loadFailure: '经营数据加载失败',
  });

  // Must come before the next test: the overview starts as undefined, so a first load would
  // otherwise show the failure card.
  if (loading) return <EmptyState>正在读取业务账本…</EmptyState>;
  // An error replaces the whole page even if an overview is at hand. A missing overview without an
  // error gets the fallback text, and both cases offer the header's refresh as a retry.
  if (header.error || !overview) {
    return (
      <div className="card">
        <ErrorLine text={header.error || '暂无经营数据'} />
        <Button onClick={header.onRefresh}>重试</Button>
      </div>
    );
  }

  const { recentSettlementRuns: runs, currencySummaries } = overview;
  // With no runs the chart still appears, with its own empty text, while the table is left out.
  // The checks are spread into a new array so that the manifest's list is not changed.
  return (
    <div className="stack">
      <DeskHeader title="实时账本快照" note={`生成于 ${formatDate(overview.generatedAt, 'dateTime')}`} {...header} />
      <KeyFigures overview={overview} />
      <RunChart runs={runs} />
      <Checks checks={[...manifest.checks, activePlanCheck(overview)]} />
      <Funds summaries={currencySummaries} />
      <Card title="业绩与负债">
        <Volumes overview={overview} />
        {project.modelType === 'merchant_points' && <PointLiability overview={overview} />}
      </Card>
      {runs.length > 0 && <RunTable runs={runs} currency={currencySummaries[0]?.currency} />}
    </div>
  );
}

function KeyFigures({ overview }: { overview: OperationsOverview }) {
  const { pendingApprovalCount, riskAlertCount } = overview;
  // The first summary stands for the project's main currency; amounts in others appear only in the
  // funds card. With no summaries this is undefined, and the metrics show a dash or the
  // no-transactions note.
  const [primary] = overview.currencySummaries;
  // Two pending approvals and one risk alert give 3, and anything above zero turns the metric into
  // a warning.
  const openItems = pendingApprovalCount + riskAlertCount;
  return (
    <div className="metrics">
      <Metric label="有效主体" value={overview.activePartyCount} note={`共 ${overview.partyCount} 个主体`} />
      <Metric
        label="有效交易"
        value={overview.transactionCount}
        note={primary ? `累计交易 ${formatMinor(primary.grossMinor, primary.currency)}` : '尚无交易'}
      />
      <Metric
        label="累计收益"
        value={primary ? formatMinor(primary.earningsMinor, primary.currency) : '—'}
        note={`${overview.approvedSettlementCount}/${overview.settlementRunCount} 个批次已入账`}
      />
      <Metric
        label="待处理事项"
        value={openItems}
        note={`${pendingApprovalCount} 项审批 · ${riskAlertCount} 项风险`}
        warning={openItems > 0}
      />
    </div>
  );
}

/**
 * Presents the plan state in the shape of a manifest check, so it can be listed with the others. A
 * missing version gives a warning, which the list shows as open.
 */
function activePlanCheck({ activePlanVersion }: OperationsOverview): ManifestCheck {
  const code = 'ACTIVE_PLAN';
  if (activePlanVersion) return { code, level: 'pass', message: `当前生效制度 v${activePlanVersion}` };
  return { code, level: 'warning', message: '尚无生效制度，正式结算入口将保持关闭' };
}

/**
 * Any level other than 'pass' counts as open here; this list never marks a check as failed.
 */
function Checks({ checks }: { checks: ManifestCheck[] }) {
  return (
    <Card title="模型运行状态">
      {checks.map((check, place) => (
        <CheckLine key={place} outcome={check.level === 'pass' ? 'passed' : 'open'} check={check} />
      ))}
    </Card>
  );
}

/**
 * Each row is formatted in its own currency, and nothing is added up across rows.
 */
function Funds({ summaries }: { summaries: CurrencySummary[] }) {
  return (
    <Card title="资金口径">
      {summaries.map(({ currency, grossMinor, refundedMinor, earningsMinor, walletAvailableMinor }, place) => (
        <div key={place} className="currency-row">
          <strong>{currency}</strong>
          <span>{`交易 ${formatMinor(grossMinor, currency)}`}</span>
          <span>{`退款 ${formatMinor(refundedMinor, currency)}`}</span>
          <span>{`收益 ${formatMinor(earningsMinor, currency)}`}</span>
          <span>{`钱包 ${formatMinor(walletAvailableMinor, currency)}`}</span>
        </div>
      ))}
      {summaries.length === 0 && <EmptyState>尚无资金流水。</EmptyState>}
    </Card>
  );
}

function Volumes({ overview }: { overview: OperationsOverview }) {
  // The keys of this record serve as both label and React key, which is sound because an object
  // cannot hold the same key twice.
  const volumes = Object.entries(overview.volumeByType);
  if (volumes.length === 0) return <EmptyState>尚无有效业绩。</EmptyState>;
  return (
    <div className="metrics sums">
      {volumes.map(([type, amount]) => (
        <Metric key={type} label={type} value={formatNumber(amount, 'zh-CN')} />
      ))}
    </div>
  );
}

function PointLiability({ overview }: { overview: OperationsOverview }) {
  // The coverage is tested by type rather than truthiness, so a coverage of 0 is still shown as a
  // rate and only a non-number reads as no liability. The liability borrows the first summary's
  // currency, or USD when there is none.
  const { pointLiabilityMinor, pointCoverageBps, currencySummaries } = overview;
  return (
    <div className="toolbar divided">
      <strong>{`积分未履约负债 ${formatMinor(pointLiabilityMinor, currencySummaries[0]?.currency ?? 'USD')}`}</strong>
      <small>{typeof pointCoverageBps === 'number' ? `覆盖率 ${formatBps(pointCoverageBps)}` : '无未履约负债'}</small>
    </div>
  );
}
