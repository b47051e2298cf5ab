/*
 * Lets finance staff inspect settlement runs and wallets, post calculated runs and reconcile the
 * books. The desk hook loads the books and runs each action, and its busy flag locks the buttons
 * of all sections together. Two separate permissions decide whether the reconciliation card and
 * the posting buttons appear. Reading the page needs neither of them.
 */
import { ShieldCheck } from 'lucide-react';
import { api } from '../../api/api.ts';
import type { PanelProps } from '../../back-office/panel-props.ts';
import { can } from '../../domain/access-control.ts';
import type { ReconciliationRun, SettlementRun } from '../../domain/ledgers.ts';
import type { Project } from '../../domain/project.ts';
import { Button } from '../../kit/controls.tsx';
import { formatMoney } from '../../kit/format.ts';
import { Card, type Column, Metric, Table } from '../../kit/layout.tsx';
import { sumOf } from '../../kit/lists.ts';
import { EmptyState } from '../../kit/messages.tsx';
import { idOf, runPeriod, runStatuses, StatusBadge } from '../shared/cells.tsx';
import { DeskHeader } from '../shared/desk-header.tsx';
import { type Desk, useDesk } from '../shared/use-desk.ts';
import { emptyBooks, type FinanceBooks, hasFailed, loadBooks, walletTotal } from './books.ts';
import { ReconciliationCard, useReconciliationForm } from './reconciliation-card.tsx';

export function FinanceOperationsPanel({ project, activeMember }: Pick<PanelProps, 'project' | 'activeMember'>) {
  // Used twice: it chooses between the card and the notice, and it tells loadBooks whether to
  // request past reconciliations at all.
  const mayReconcile = can(activeMember, 'finance.reconciliation.run');
  // Held here, because every reload takes the card off the screen.
  const form = useReconciliationForm();
  const desk = useDesk({
    panel: 'finance',
    project,
    activeMember,
    initial: emptyBooks,
    read: () => loadBooks(project, mayReconcile),
    loadFailure: '结算数据加载失败',
  });

  // This return unmounts everything below it, so state that must survive a reload has to live in
  // this component or higher.
  if (desk.loading) return <EmptyState>正在读取结算和钱包账本…</EmptyState>;
  return (
    <div className="stack">
      <DeskHeader
        tag="资金运营台"
        title="结算、钱包与独立对账"
        note="结算计算、钱包发布和跨账本对账由不同权限执行；所有结果来自正式账本。"
        refreshDisabled={desk.busy}
        {...desk.header}
      />
      <KeyFigures books={desk.data} />
      {mayReconcile ? (
        <ReconciliationCard project={project} desk={desk} form={form} />
      ) : (
        <p className="restricted">
          <ShieldCheck size={18} />
          当前角色可查看结算和钱包，但不能运行独立财务对账。请切换到“财务对账”角色。
        </p>
      )}
      <Runs project={project} desk={desk} mayPost={can(activeMember, 'wallet.settlement.post')} />
    </div>
  );
}

function KeyFigures({ books }: { books: FinanceBooks }) {
  const { runs, wallets, currency } = books;
  const posted = runs.filter(({ status }) => status === 'approved');
  // Voided runs still count in the number of runs but not in the earnings. With runs of 300
  // approved, 200 calculated and 100 voided, the card says 3 runs and a total of 500.
  const standing = runs.filter(({ status }) => status !== 'voided');
  const calculatedMinor = sumOf(standing, (run) => run.totalEarningsMinor);
  return (
    <div className="metrics">
      <Metric label="结算批次" value={runs.length} note={`${posted.length} 个已发布钱包`} />
      <Metric label="累计计算收益" value={formatMoney(calculatedMinor, currency)} note="不含已作废批次" />
      <Metric label="经营者钱包" value={walletTotal(books)} note={`${wallets.length} 个币种/主体余额`} />
      <Metric label="最近对账" {...outcomeOf(books.reconciliation)} />
    </div>
  );
}

/**
 * The result is spread into a Metric, so its keys must be that component's props. The
 * reconciliation is also undefined for a member who may not reconcile, because loadBooks then
 * requests none.
 */
function outcomeOf(reconciliation?: ReconciliationRun) {
  if (!reconciliation) return { value: '未执行', note: '需独立对账角色执行' };
  // The warning follows the number of failed checks, whereas the verdict text follows the status
  // of the run itself.
  const failures = reconciliation.checks.filter(hasFailed).length;
  return {
    value: reconciliation.status === 'MATCHED' ? '一致' : '异常',
    note: `${failures} 项异常`,
    warning: failures > 0,
  };
}

function Runs({ project, desk, mayPost }: { project: Project; desk: Desk<FinanceBooks>; mayPost: boolean }) {
  const { runs, currency } = desk.data;

  function postButton({ id, status }: SettlementRun) {
    // Only a calculated run can be posted, so approved and voided ones show a dash even to a
    // member with the permission.
    if (!mayPost || status !== 'calculated') return '—';
    // The run's id comes first here, unlike the reads in loadBooks, which start with the tenant.
    const post = () => api.approveSettlement(id, project.tenantId, project.id);
    // The run's id in the action key tells one posting from another, while the shared busy flag
    // disables the buttons of all rows at once.
    return (
      <Button tone="primary" disabled={desk.busy} onClick={() => desk.perform(`post-${id}`, '结算已发布到钱包', post)}>
        复核并入账
      </Button>
    );
  }

  // Built inside the component because the last column's cell needs the desk and the permission.
  const columns: Column<SettlementRun>[] = [
    { label: '周期', cell: runPeriod },
    { label: '模型', cell: (run) => run.modelType },
    { label: '总收益', cell: (run) => formatMoney(run.totalEarningsMinor, currency) },
    { label: '拨款预算', cell: (run) => formatMoney(run.poolBudgetMinor, currency) },
    { label: '状态', cell: (run) => <StatusBadge looks={runStatuses} status={run.status} /> },
    { label: '操作', cell: postButton },
  ];

  return (
    <Card title="结算批次" caption="只有待复核批次可由钱包发布角色入账" className="stacked-rows">
      {runs.length > 0 ? (
        <Table columns={columns} rows={runs} rowKey={idOf} />
      ) : (
        <EmptyState>尚无正式结算批次。</EmptyState>
      )}
    </Card>
  );
}
