/*
 * Shows a project's merchant payments and their settlement, and lets a permitted member record a
 * payment. The workspace carries the loaded snapshot, the permissions, the period and the running
 * of tasks, and is handed down whole to the form and the settlement card. Amounts stay in minor
 * units until money formats them. The form keeps only its own typed values, and everything listed
 * comes from the snapshot.
 */
import { api } from '../../api/api.ts';
import { operatingPlan } from '../../domain/commercial-plan.ts';
import type { MerchantSettlementEntry, MerchantTransaction } from '../../domain/merchant.ts';
import { partyName } from '../../domain/party.ts';
import { scopeOf } from '../../domain/project.ts';
import { partyOptionsByIds } from '../../kit/choices.ts';
import { Field, Period } from '../../kit/controls.tsx';
import { Card, Chip, Metric, RecordRow } from '../../kit/layout.tsx';
import { latestFirst, sumOf } from '../../kit/lists.ts';
import { useForm } from '../../kit/use-form.ts';
import { Choice, StatusCode, TaskButton } from '../commercial/controls.tsx';
import { money, rate } from '../commercial/format.ts';
import { settlementSteps } from '../commercial/plan-model.ts';
import { PlanSteps } from '../commercial/plan-steps.tsx';
import { newPartyId, required } from '../commercial/workspace.ts';
import { merchantPlanModel } from './plan.ts';
import { type MerchantPage, totalAmount } from './snapshot.ts';

function split({ merchantPayableMinor, platformNetRevenueMinor, issuedPoints }: MerchantTransaction): string {
  return `商户应付 ${money(merchantPayableMinor)} · 平台净收入 ${money(platformNetRevenueMinor)} · 积分 ${issuedPoints}`;
}

/**
 * A rate of 0 is still a number and prints as a rate; only an entry without a numeric rate reads
 * as a fixed incentive.
 */
function workings({ basisAmountMinor, rateBps }: MerchantSettlementEntry): string {
  return `计提基础 ${money(basisAmountMinor)} · ${typeof rateBps === 'number' ? rate(rateBps) : '固定激励'}`;
}

export function MerchantTransactions({ workspace }: MerchantPage) {
  const { data, can } = workspace;
  // The permission hides only the payment form. The records and the settlement card are rendered
  // either way.
  return (
    <>
      <Card title="真实支付与确定性分账" caption="服务费、成本、风险准备、补贴、让利、商户应付和积分资金同时记账。">
        {can('merchant.transaction.record') && <PaymentForm workspace={workspace} />}
        <div className="records">
          {latestFirst(data.transactions).map((payment) => (
            <RecordRow
              key={payment.id}
              title={`${partyName(data.parties, payment.merchantPartyId)} · ${money(payment.grossAmountMinor)}`}
              detail={split(payment)}
            >
              <StatusCode status={payment.status} />
            </RecordRow>
          ))}
        </div>
      </Card>
      <Settlement workspace={workspace} />
    </>
  );
}

function PaymentForm({ workspace }: MerchantPage) {
  const { project, data } = workspace;
  const { values, bind } = useForm({
    merchantPartyId: '',
    consumerName: '',
    gross: '10000',
    externalRef: '',
    instrument: '',
  });
  // The choice is limited to parties that hold a merchant account, whatever the status of that
  // account.
  const merchants = data.accounts.map((account) => account.merchantPartyId);

  async function record() {
    // The plan is looked up before newPartyId is called, so a missing plan is dealt with before
    // anything is done for the consumer. The plan also supplies the version id and the currency of
    // the payment.
    const plan = required(operatingPlan(data.plans), '请先创建制度');
    const consumerPartyId = await newPartyId(project, 'individual', values.consumerName);
    // One clock reading serves the whole request, so the fallback references and occurredAt agree.
    // A reading of 5000 ms gives PAY-5000 and instrument-5000.
    const now = new Date();
    // Blank text fields hold '', which is why the fallbacks use || and not ??. The amount is sent
    // as typed, in 分: the default of 10000 is 100 yuan.
    return api.recordMerchantTransaction({
      ...scopeOf(project),
      planVersionId: plan.id,
      externalRef: values.externalRef || `PAY-${now.getTime()}`,
      merchantPartyId: values.merchantPartyId,
      consumerPartyId,
      currency: plan.currency,
      grossAmountMinor: Number(values.gross),
      deviceHash: `device-${consumerPartyId}`,
      paymentInstrumentHash: values.instrument || `instrument-${now.getTime()}`,
      evidenceRefs: ['evidence://payment-gateway', 'evidence://merchant-receipt'],
      occurredAt: now.toISOString(),
    });
  }

  // The needs are a merchant, a consumer name and a positive amount; a cleared amount becomes
  // Number('') = 0 and does not meet the last. The reference and the instrument are left out
  // because record fills them in.
  return (
    <div className="form-grid">
      <Choice label="商户" options={partyOptionsByIds(data.parties, merchants)} {...bind('merchantPartyId')} />
      <Field label="消费者实名" {...bind('consumerName')} />
      <Field label="交易金额（分）" type="number" {...bind('gross')} />
      <Field label="外部支付流水" {...bind('externalRef')} />
      <Field label="支付工具哈希" {...bind('instrument')} />
      <TaskButton
        runner={workspace}
        task={record}
        success="支付交易、分账和积分发行已入账"
        needs={[values.merchantPartyId, values.consumerName, Number(values.gross) > 0]}
      >
        记录交易
      </TaskButton>
    </div>
  );
}

function Settlement({ workspace }: MerchantPage) {
  const { data, period, setPeriod } = workspace;
  // Reversals are payables themselves, so the net total below already contains them. Their own
  // metric adds absolute values: payables of 900 and -300, the latter a reversal, show 600 net and
  // 300 reversed.
  const reversals = data.payables.filter(({ kind }) => kind === 'REFUND_REVERSAL');

  // The period is shared through the workspace with the settlement steps. The totals and rows
  // cover the whole snapshot and are not narrowed by it.
  return (
    <Card title="区域、BD 与商户应付结算" caption="区域和 BD 只从平台净收入及已批准固定激励中取得收益。">
      <Period value={period} onChange={setPeriod} />
      <PlanSteps runner={workspace} steps={settlementSteps(workspace, merchantPlanModel, operatingPlan(data.plans))} />
      <div className="metrics sums">
        <Metric label="商户应付净额" value={money(totalAmount(data.payables))} />
        <Metric label="区域与 BD 收益" value={money(totalAmount(data.settlementEntries))} />
        <Metric label="退款冲回" value={money(sumOf(reversals, (reversal) => Math.abs(reversal.amountMinor)))} />
      </div>
      <div className="records">
        {data.settlementEntries.map((entry) => (
          <RecordRow
            key={entry.id}
            title={`${partyName(data.parties, entry.beneficiaryPartyId)} · ${entry.kind}`}
            detail={workings(entry)}
          >
            <Chip tone="live">{money(entry.amountMinor)}</Chip>
          </RecordRow>
        ))}
      </div>
    </Card>
  );
}
