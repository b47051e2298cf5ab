/*
 * Records end-customer sales, takes MDF claims and runs the rebate settlement, with the resulting
 * rebates listed below. A sale starts from a quote, which leads to its deal, and the two supply
 * the partner, currency, product line and territory. Sales, claims and settlement steps all use
 * the operating plan, not simply the latest one. The settlement period belongs to the workspace,
 * and the MDF form takes its campaign dates from it.
 */
import { api } from '../../api/api.ts';
import type { ChannelRebateEntry } from '../../domain/channel.ts';
import { operatingPlan } from '../../domain/commercial-plan.ts';
import { partyName } from '../../domain/party.ts';
import { scopeOf } from '../../domain/project.ts';
import { Field, Period } from '../../kit/controls.tsx';
import { END_OF_DAY, isoDate } from '../../kit/dates.ts';
import { Card, Chip, RecordRow } from '../../kit/layout.tsx';
import { useForm } from '../../kit/use-form.ts';
import { Choice, TaskButton } from '../commercial/controls.tsx';
import { money } from '../commercial/format.ts';
import { settlementSteps } from '../commercial/plan-model.ts';
import { PlanSteps } from '../commercial/plan-steps.tsx';
import { required } from '../commercial/workspace.ts';
import { channelPlanModel } from './plan.ts';
import { type ChannelPage, findDeal, partnerOptions } from './snapshot.ts';

/**
 * Shows how a rebate came about: the revenue that counted, the raw rebate, and what the budget cap
 * took away. The final payable amount stands beside it in the chip.
 */
function workings({ eligibleRevenueMinor, rawRebateMinor, budgetCapLossMinor }: ChannelRebateEntry): string {
  return `收入 ${money(eligibleRevenueMinor)} · 原始 ${money(rawRebateMinor)} · 预算损失 ${money(budgetCapLossMinor)}`;
}

export function ChannelSettlement({ workspace }: ChannelPage) {
  // The period is read and changed through the workspace, so the settlement steps, which receive
  // the whole workspace, work with the same one.
  const { data, can, period, setPeriod } = workspace;
  return (
    <>
      <Card title="Sell-out 与回款" caption="终端验收和回款凭证决定返利资格。">
        {can('channel.sale.record') && <SaleForm workspace={workspace} />}
      </Card>
      <Card title="返利、MDF 与结算" caption="返利和 MDF 分池核算，钱包发布继续由独立角色执行。">
        <Period value={period} onChange={setPeriod} />
        {can('channel.mdf.submit') && <MdfForm workspace={workspace} />}
        <PlanSteps runner={workspace} steps={settlementSteps(workspace, channelPlanModel, operatingPlan(data.plans))} />
        <div className="records">
          {data.rebates.map((rebate) => (
            <RecordRow
              key={rebate.id}
              title={`${partyName(data.parties, rebate.partnerPartyId)} · ${rebate.tierCode}`}
              detail={workings(rebate)}
            >
              <Chip tone="live">{money(rebate.payableRebateMinor)}</Chip>
            </RecordRow>
          ))}
        </div>
      </Card>
    </>
  );
}

function SaleForm({ workspace }: ChannelPage) {
  const { project, data } = workspace;
  const { values, bind, update } = useForm({ quoteId: '', netRevenue: '', collected: '', strategicRevenue: '' });
  // Used twice: for the quote now in the form, and in chooseQuote for the new id, which values
  // does not hold yet at that moment.
  const findQuote = (quoteId: string) => data.quotes.find(({ id }) => id === quoteId);
  const quote = findQuote(values.quoteId);
  // The label falls back to an empty deal name, so a quote whose deal is not in the snapshot can
  // still be listed by its price.
  const quoteOptions = data.quotes.map(({ id, dealId, invoicePriceMinor }) => ({
    value: id,
    label: `${findDeal(data, dealId)?.name ?? ''} · ${money(invoicePriceMinor)}`,
  }));

  function chooseQuote(quoteId: string): void {
    // The form holds text, so the price is turned into a string. A quote of 90000 fills revenue
    // and collected with '90000', and an id that matches no quote leaves them blank.
    const invoiced = String(findQuote(quoteId)?.invoicePriceMinor ?? '');
    // All four fields change together, so amounts typed for an earlier quote do not carry over to
    // the new one.
    update({ quoteId, netRevenue: invoiced, collected: invoiced, strategicRevenue: '0' });
  }

  function recordSale() {
    const plan = operatingPlan(data.plans);
    // Stays undefined without a quote, and the check below then covers all three cases with one
    // message.
    const deal = quote && findDeal(data, quote.dealId);
    if (!plan || !quote || !deal) throw new Error('请选择已批准报价');
    // A single instant serves the external reference, the booking time and the acceptance time, so
    // the three agree.
    const now = new Date();
    return api.recordChannelSale({
      ...scopeOf(project),
      planVersionId: plan.id,
      externalRef: `SELL-OUT-${now.getTime()}`,
      kind: 'SELL_OUT',
      partnerPartyId: quote.partnerPartyId,
      dealId: deal.id,
      quoteId: quote.id,
      productLineCode: deal.productLineCode,
      territoryCode: deal.territoryCode,
      currency: quote.currency,
      netRevenueMinor: Number(values.netRevenue),
      collectedMinor: Number(values.collected),
      strategicProductRevenueMinor: Number(values.strategicRevenue),
      bookedAt: now.toISOString(),
      acceptedAt: now.toISOString(),
      evidenceRefs: ['invoice://verified', 'acceptance://verified', 'collection://verified'],
    });
  }

  // The quote choice is wired by hand instead of through bind, because choosing a quote must also
  // refill the amounts.
  return (
    <div className="form-grid">
      <Choice label="已批准报价" options={quoteOptions} value={values.quoteId} onChange={chooseQuote} />
      <Field label="终端收入" type="number" {...bind('netRevenue')} />
      <Field label="已回款" type="number" {...bind('collected')} />
      <Field label="战略产品收入" type="number" {...bind('strategicRevenue')} />
      <TaskButton runner={workspace} task={recordSale} success="Sell-out 与回款已入账" needs={[quote]}>
        记录终端销售
      </TaskButton>
    </div>
  );
}

function MdfForm({ workspace }: ChannelPage) {
  const { project, data, period } = workspace;
  // The campaign keeps the period with which the page was opened.
  const { values, bind } = useForm({
    partnerPartyId: '',
    campaignName: '',
    amount: '',
    objective: '',
    campaign: period,
  });

  // The end date is converted with END_OF_DAY so that the campaign's last day counts in full.
  // Without an operating plan the claim is not sent.
  function submitMdf() {
    return api.submitChannelMdfClaim({
      ...scopeOf(project),
      planVersionId: required(operatingPlan(data.plans), '请先创建制度').id,
      partnerPartyId: values.partnerPartyId,
      campaignName: values.campaignName,
      campaignStartsAt: isoDate(values.campaign.start),
      campaignEndsAt: isoDate(values.campaign.end, END_OF_DAY),
      requestedAmountMinor: Number(values.amount),
      objective: values.objective,
      evidenceRefs: ['campaign://plan'],
    });
  }

  // The campaign dates have no field here, so they are submitted as the form first received them.
  return (
    <div className="form-grid">
      <Choice label="MDF 伙伴" options={partnerOptions(data)} {...bind('partnerPartyId')} />
      <Field label="活动名称" {...bind('campaignName')} />
      <Field label="申请金额" type="number" {...bind('amount')} />
      <Field label="业务目标" {...bind('objective')} />
      <TaskButton
        runner={workspace}
        task={submitMdf}
        success="MDF 申请已提交"
        needs={[values.partnerPartyId, values.campaignName]}
        tone="secondary"
      >
        提交 MDF
      </TaskButton>
    </div>
  );
}
