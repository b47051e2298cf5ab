/*
 * Draws the recent settlement runs twice: as a bar chart scaled to the largest run, and as a table
 * with the exact amounts. The chart puts the runs through latestFirst, while the table keeps the
 * order it is given.
 */
import type { SettlementRun } from '../../domain/ledgers.ts';
import { dayOf } from '../../kit/dates.ts';
import { formatMinor } from '../../kit/format.ts';
import { Card, type Column, Table } from '../../kit/layout.tsx';
import { latestFirst } from '../../kit/lists.ts';
import { EmptyState } from '../../kit/messages.tsx';
import { idOf, runPeriod, runStatuses, StatusBadge } from '../shared/cells.tsx';

const TALLEST_BAR = 112;
/**
 * Keeps runs with tiny or zero earnings visible as a bar.
 */
const SHORTEST_BAR = 8;

export function RunChart({ runs }: { runs: SettlementRun[] }) {
  return (
    <Card title="最近结算批次" caption="实际收益金额；没有批次时不显示模拟数据">
      {runs.length > 0 ? (
        <Bars runs={runs} />
      ) : (
        <EmptyState>尚无结算批次。先完成制度激活和有效交易，再运行结算。</EmptyState>
      )}
    </Card>
  );
}

/** The runs come newest first; the chart reads from the oldest. */
function Bars({ runs }: { runs: SettlementRun[] }) {
  // The 1 prevents a division by zero when every run earned nothing. With a largest run of 50000,
  // one of 25000 gets round(0.5 × 112) = 56 pixels, and one of 1000 comes to 2 and is raised to 8.
  const largest = Math.max(1, ...runs.map((run) => run.totalEarningsMinor));
  return (
    <>
      <div className="run-bars">
        {latestFirst(runs).map(({ id, status, periodStart, totalEarningsMinor }) => (
          <div
            key={id}
            className={status === 'approved' ? 'run-bar posted' : 'run-bar'}
            style={{ height: Math.max(SHORTEST_BAR, Math.round((totalEarningsMinor / largest) * TALLEST_BAR)) }}
            title={`${dayOf(periodStart)} · ${totalEarningsMinor}`}
          />
        ))}
      </div>
      <div className="run-legend">
        <small>{runStatuses.calculated.label}</small>
        <small className="posted">{runStatuses.approved.label}</small>
      </div>
    </>
  );
}

export function RunTable({ runs, currency }: { runs: SettlementRun[]; currency?: string }) {
  // Without a currency the bare number of minor units is shown, since there is nothing to format
  // it with.
  const money = (minor: number) => (currency ? formatMinor(minor, currency) : minor);
  const columns: Column<SettlementRun>[] = [
    { label: '周期', cell: runPeriod },
    { label: '模型', cell: (run) => run.modelType },
    { label: '收益', cell: (run) => money(run.totalEarningsMinor) },
    { label: '封顶损失', cell: (run) => money(run.periodCapLossMinor) },
    { label: '状态', cell: (run) => <StatusBadge looks={runStatuses} status={run.status} unknown={run.status} /> },
  ];
  return (
    <div className="card stacked-rows">
      <Table columns={columns} rows={runs} rowKey={idOf} />
    </div>
  );
}
