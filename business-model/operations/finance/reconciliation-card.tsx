/*
 * Offers a form that starts a reconciliation for a period and lists the checks of the latest one.
 * The caller owns the form state and passes it in, and the desk runs the request. The listed
 * checks come from the loaded books, so editing the dates does not alter them.
 */
import { api } from '../../api/api.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { Button, Field } from '../../kit/controls.tsx';
import { isValidRange, monthRange, periodBounds } from '../../kit/dates.ts';
import { formatNumber } from '../../kit/format.ts';
import { Card } from '../../kit/layout.tsx';
import { useForm } from '../../kit/use-form.ts';
import { CheckLine } from '../shared/check-line.tsx';
import type { Desk } from '../shared/use-desk.ts';
import { type FinanceBooks, hasFailed } from './books.ts';

export function useReconciliationForm() {
  // The spread supplies `start` and `end`, the names that the date fields bind to and that
  // periodBounds reads.
  return useForm(() => ({ ...monthRange(), evidenceRef: 'evidence://daily-ledger-export' }));
}

interface Props {
  project: Project;
  desk: Desk<FinanceBooks>;
  form: ReturnType<typeof useReconciliationForm>;
}

export function ReconciliationCard({ project, desk, form: { values, bind } }: Props) {
  // An entry of spaces alone becomes empty here, which keeps the button disabled.
  const evidenceRef = values.evidenceRef.trim();

  // The dates are converted only when the task runs, and the single reference is sent as a list of
  // one.
  const reconcile = () =>
    api.runFinanceReconciliation({ ...scopeOf(project), ...periodBounds(values), evidenceRefs: [evidenceRef] });

  // The key given to `perform` must equal the one given to `isRunning`, or the button would not
  // show its running label.
  return (
    <Card title="九项跨账本对账" caption="钱包双分录、收益、商户应付、积分资金、退款边界和幂等唯一性">
      <div className="form-grid">
        <Field label="开始日期" type="date" {...bind('start')} />
        <Field label="结束日期" type="date" {...bind('end')} />
      </div>
      <Field label="外部证据引用" placeholder="evidence://bank-export-2026-08" {...bind('evidenceRef')} />
      <Button
        tone="primary"
        disabled={desk.busy || !isValidRange(values) || !evidenceRef}
        onClick={() => desk.perform('reconcile', '跨账本对账已完成', reconcile)}
      >
        {desk.isRunning('reconcile') ? '执行中…' : '运行独立对账'}
      </Button>
      {desk.data.reconciliation?.checks.map((check, place) => (
        <CheckLine key={place} outcome={hasFailed(check) ? 'failed' : 'passed'} check={check}>
          {hasFailed(check) && <span>{`差异 ${formatNumber(check.deltaMinor, 'zh-CN')}`}</span>}
        </CheckLine>
      ))}
    </Card>
  );
}
