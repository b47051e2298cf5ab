import { CircleAlert, CircleCheck } from 'lucide-react';
import { api } from '../../api/api.ts';
import type { ReconciliationCheck } from '../../domain/ledgers.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { Button, Field } from '../../kit/controls.tsx';
import { isValidDay, monthRange, periodBounds } from '../../kit/dates.ts';
import { formatNumber } from '../../kit/format.ts';
import { Card } from '../../kit/layout.tsx';
import { useForm } from '../../kit/use-form.ts';
import type { Desk } from '../shared/use-desk.ts';
import { type FinanceBooks, hasFailed } from './books.ts';

export function useReconciliationForm() {
  return useForm(() => ({ ...monthRange(), evidenceRef: 'evidence://daily-ledger-export' }));
}

interface Props {
  project: Project;
  desk: Desk<FinanceBooks>;
  form: ReturnType<typeof useReconciliationForm>;
}

export function ReconciliationCard({ project, desk, form: { values, bind } }: Props) {
  const { start, end } = values;
  const evidenceRef = values.evidenceRef.trim();
  const periodValid = isValidDay(start) && isValidDay(end) && start < end;
  const reconcile = () =>
    api.runFinanceReconciliation({ ...scopeOf(project), ...periodBounds(values), evidenceRefs: [evidenceRef] });

  return (
    <Card title="九项跨账本对账" caption="钱包双分录、收益、商户应付、积分资金、退款边界和幂等唯一性">
      <div className="form-grid">
        <Field label="开始日期" type="date" {...bind('start')} />
        <Field label="结束日期" type="date" {...bind('end')} />
      </div>
      <Field label="外部证据引用" placeholder="evidence://bank-export-2026-08" {...bind('evidenceRef')} />
      <Button
        tone="primary"
        disabled={desk.busy || !periodValid || !evidenceRef}
        onClick={() => desk.perform('reconcile', '跨账本对账已完成', reconcile)}
      >
        {desk.busyKey === 'reconcile' ? '执行中…' : '运行独立对账'}
      </Button>
      {desk.data.reconciliation?.checks.map((check) => (
        <CheckLine key={check.code} check={check} />
      ))}
    </Card>
  );
}

function CheckLine({ check }: { check: ReconciliationCheck }) {
  const failed = hasFailed(check);
  return (
    <div className={failed ? 'check-line failed' : 'check-line passed'}>
      {failed ? <CircleAlert size={18} /> : <CircleCheck size={18} />}
      <div className="record-text">
        <strong>{check.code}</strong>
        <small>{check.message}</small>
      </div>
      {failed && <span>{`差异 ${formatNumber(check.deltaMinor, 'zh-CN')}`}</span>}
    </div>
  );
}
