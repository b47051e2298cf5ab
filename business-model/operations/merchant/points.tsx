import { api } from '../../api/api.ts';
import { operatingPlan } from '../../domain/commercial-plan.ts';
import type { MerchantLiabilityEntry, MerchantPointLot } from '../../domain/merchant.ts';
import { partyName } from '../../domain/party.ts';
import { scopeOf } from '../../domain/project.ts';
import { partyOptionsByIds } from '../../kit/choices.ts';
import { Field } from '../../kit/controls.tsx';
import { formatDate } from '../../kit/format.ts';
import { Card, Chip, Metric, RecordRow } from '../../kit/layout.tsx';
import { latestFirst } from '../../kit/lists.ts';
import { useForm } from '../../kit/use-form.ts';
import { Choice, TaskButton } from '../commercial/controls.tsx';
import { money } from '../commercial/format.ts';
import { required } from '../commercial/workspace.ts';
import { activeAccounts, coverageLabel, type MerchantPage } from './snapshot.ts';

function usage({ issuedPoints, availablePoints, redeemedPoints, reversedPoints }: MerchantPointLot): string {
  return `发行 ${issuedPoints} · 可用 ${availablePoints} · 已兑 ${redeemedPoints} · 已冲回 ${reversedPoints}`;
}

function movement({ points, amountMinor }: MerchantLiabilityEntry): string {
  return `${points > 0 ? '+' : ''}${points} / ${money(amountMinor)}`;
}

export function MerchantPoints({ workspace }: MerchantPage) {
  const { project, data, can } = workspace;
  const nameOf = (partyId: string) => partyName(data.parties, partyId);
  const expire = () => api.expireMerchantPoints(project.tenantId, project.id, new Date().toISOString());

  return (
    <>
      <Card title="积分资金、负债与覆盖" caption="可用资金扣除已核销应付；未履约积分按预期成本实时计量。">
        <div className="metrics sums">
          <Metric label="可用专项资金" value={money(data.economics.pointFundingMinor)} />
          <Metric label="未履约负债" value={money(data.economics.pointLiabilityMinor)} />
          <Metric label="实时覆盖率" value={coverageLabel(data.economics)} />
        </div>
        {can('merchant.points.redeem') && <RedemptionForm workspace={workspace} />}
        {can('merchant.points.expire') && (
          <TaskButton runner={workspace} task={expire} success="到期积分批次处理完成" tone="secondary">
            运行到期批次
          </TaskButton>
        )}
        <div className="records">
          {data.lots.map((lot) => (
            <RecordRow
              key={lot.id}
              title={`${nameOf(lot.consumerPartyId)} · 批次 ${lot.id.slice(-6)}`}
              detail={usage(lot)}
            >
              <Chip>{formatDate(lot.expiresAt)}</Chip>
            </RecordRow>
          ))}
        </div>
      </Card>
      <Card title="积分负债不可变流水" caption="发行、核销、过期、退款冲回和已消费积分债务逐笔留痕。">
        <div className="records">
          {latestFirst(data.liabilities).map((entry) => (
            <RecordRow
              key={entry.id}
              title={`${entry.kind} · ${nameOf(entry.consumerPartyId)}`}
              detail={entry.idempotencyKey}
            >
              <Chip tone={entry.points > 0 ? 'live' : 'neutral'}>{movement(entry)}</Chip>
            </RecordRow>
          ))}
        </div>
      </Card>
    </>
  );
}

function RedemptionForm({ workspace }: MerchantPage) {
  const { project, data } = workspace;
  const { values, bind } = useForm({ consumerPartyId: '', merchantPartyId: '', purchase: '20000', points: '1000' });
  const consumers = [...new Set(data.transactions.map((payment) => payment.consumerPartyId))];
  const merchants = activeAccounts(data).map((account) => account.merchantPartyId);

  function redeem() {
    const now = new Date();
    return api.redeemMerchantPoints({
      ...scopeOf(project),
      planVersionId: required(operatingPlan(data.plans), '请先激活制度').id,
      consumerPartyId: values.consumerPartyId,
      merchantPartyId: values.merchantPartyId,
      purchaseAmountMinor: Number(values.purchase),
      points: Number(values.points),
      externalRef: `REDEEM-${now.getTime()}`,
      occurredAt: now.toISOString(),
    });
  }

  return (
    <div className="form-grid">
      <Choice label="消费者" options={partyOptionsByIds(data.parties, consumers)} {...bind('consumerPartyId')} />
      <Choice label="承兑商户" options={partyOptionsByIds(data.parties, merchants)} {...bind('merchantPartyId')} />
      <Field label="本次消费（分）" type="number" {...bind('purchase')} />
      <Field label="抵扣积分" type="number" {...bind('points')} />
      <TaskButton
        runner={workspace}
        task={redeem}
        success="积分已按 FIFO 核销并进入商户应付"
        needs={[values.consumerPartyId, values.merchantPartyId]}
      >
        核销积分
      </TaskButton>
    </div>
  );
}
