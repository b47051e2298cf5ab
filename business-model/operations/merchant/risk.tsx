import { api } from '../../api/api.ts';
import type { MerchantTransaction } from '../../domain/merchant.ts';
import { partyName } from '../../domain/party.ts';
import { Field } from '../../kit/controls.tsx';
import { Card, Chip, Metric, RecordRow } from '../../kit/layout.tsx';
import { latestFirst, sumOf } from '../../kit/lists.ts';
import { useForm } from '../../kit/use-form.ts';
import { Choice, StatusCode, TaskButton } from '../commercial/controls.tsx';
import { money } from '../commercial/format.ts';
import { type MerchantPage, remainderOf, totalAmount } from './snapshot.ts';

const REFUND_EVIDENCE = ['evidence://payment-gateway-refund'];

function traces({ deviceHash, paymentInstrumentHash, refundedMinor }: MerchantTransaction): string {
  return `设备 ${deviceHash.slice(0, 16)} · 支付工具 ${paymentInstrumentHash.slice(0, 16)} · 已退 ${money(refundedMinor)}`;
}

export function MerchantRisk({ workspace }: MerchantPage) {
  const { transactions, refunds, clawbacks, parties } = workspace.data;
  return (
    <>
      <Card
        title="交易反欺诈与退款"
        caption="共享支付工具、多身份与关联设备先隔离；退款同时冲回积分、应付和已批准收益。"
      >
        {workspace.can('merchant.transaction.refund') && <RefundForm workspace={workspace} />}
        <div className="records">
          {latestFirst(transactions).map((payment) => (
            <RecordRow
              key={payment.id}
              title={`${payment.externalRef} · ${partyName(parties, payment.consumerPartyId)}`}
              detail={traces(payment)}
            >
              <StatusCode status={payment.status} />
            </RecordRow>
          ))}
        </div>
      </Card>
      <Card title="退款债务与钱包追缴" caption="积分已消费时生成消费者债务；已发布区域/BD 收益以双分录追缴。">
        <div className="metrics sums">
          <Metric label="退款笔数" value={refunds.length} />
          <Metric label="消费者积分债务" value={money(sumOf(refunds, (refund) => refund.pointDebtMinor))} />
          <Metric label="收益追缴" value={money(totalAmount(clawbacks))} />
        </div>
        <div className="records">
          {latestFirst(refunds).map(({ id, reason, amountMinor, evidenceRefs, pointDebtMinor }) => (
            <RecordRow key={id} title={reason} detail={`退款 ${money(amountMinor)} · 证据 ${evidenceRefs.join('、')}`}>
              <Chip tone={pointDebtMinor > 0 ? 'warning' : 'neutral'}>{`积分债务 ${money(pointDebtMinor)}`}</Chip>
            </RecordRow>
          ))}
        </div>
      </Card>
    </>
  );
}

function RefundForm({ workspace }: MerchantPage) {
  const { project, data } = workspace;
  const { values, bind, update } = useForm({ transactionId: '', amount: '', reason: '消费者退款' });
  const amountMinor = Number(values.amount);
  const refundable = data.transactions.filter(
    (payment) => payment.status !== 'RISK_REVIEW' && remainderOf(payment) > 0,
  );
  const options = refundable.map((payment) => ({
    value: payment.id,
    label: `${payment.externalRef} · ${partyName(data.parties, payment.merchantPartyId)} · ${money(remainderOf(payment))}`,
  }));

  function choose(transactionId: string): void {
    const payment = refundable.find(({ id }) => id === transactionId);
    update({ transactionId, amount: String(payment ? remainderOf(payment) : 0) });
  }

  function refund() {
    const { transactionId, reason } = values;
    return api.refundMerchantTransaction(
      project.tenantId,
      project.id,
      transactionId,
      amountMinor,
      reason,
      REFUND_EVIDENCE,
    );
  }

  return (
    <div className="form-grid">
      <div className="wide">
        <Choice label="有效交易" options={options} value={values.transactionId} onChange={choose} />
      </div>
      <Field label="退款金额（分）" type="number" {...bind('amount')} />
      <Field label="退款原因" {...bind('reason')} />
      <TaskButton
        runner={workspace}
        task={refund}
        success="退款、积分与收益冲回完成"
        needs={[values.transactionId, amountMinor > 0]}
        tone="danger"
      >
        执行退款
      </TaskButton>
    </div>
  );
}
