/*
 * Lists channel quotes with their prices and, for members with the approval permission, offers a
 * form to quote a deal. The form keeps just the id of the chosen deal and looks the deal up in the
 * snapshot on each render. On approval, the partner and the expiry date come from that deal and
 * the currency from the latest plan, so the user types only prices and discounts.
 */
import { api } from '../../api/api.ts';
import type { ChannelQuote } from '../../domain/channel.ts';
import { latestPlan } from '../../domain/commercial-plan.ts';
import { scopeOf } from '../../domain/project.ts';
import { Field } from '../../kit/controls.tsx';
import { Card, Chip, RecordRow } from '../../kit/layout.tsx';
import { useForm } from '../../kit/use-form.ts';
import { Choice, TaskButton } from '../commercial/controls.tsx';
import { money } from '../commercial/format.ts';
import { required } from '../commercial/workspace.ts';
import { type ChannelPage, findDeal } from './snapshot.ts';

/**
 * QUOTED is included, so a deal that already has a quote can be quoted again.
 */
const QUOTABLE = ['PROTECTED', 'QUOTED'];

function prices({ listPriceMinor, invoicePriceMinor, floorPriceMinor }: ChannelQuote): string {
  return `目录 ${money(listPriceMinor)} · 发票 ${money(invoicePriceMinor)} · 底价 ${money(floorPriceMinor)}`;
}

export function ChannelQuotes({ workspace }: ChannelPage) {
  const { data, can } = workspace;
  // The title stays undefined when the quote's deal is not in the snapshot. The chip depends on
  // the floor exception recorded on the quote, not on a comparison of prices here.
  return (
    <Card title="CPQ 与价格保护" caption="目录价减基础折扣和项目折扣，低于底价必须提供双重证据。">
      {can('channel.quote.approve') && <QuoteForm workspace={workspace} />}
      <div className="records">
        {data.quotes.map((quote) => (
          <RecordRow key={quote.id} title={findDeal(data, quote.dealId)?.name} detail={prices(quote)}>
            {quote.floorException ? <Chip tone="warning">底价特批</Chip> : <Chip>标准价格</Chip>}
          </RecordRow>
        ))}
      </div>
    </Card>
  );
}

function QuoteForm({ workspace }: ChannelPage) {
  const { project, data } = workspace;
  const { values, bind } = useForm({
    dealId: '',
    listPrice: '100000',
    baseDiscount: '0',
    projectDiscount: '0',
    floorPrice: '70000',
  });
  // Undefined until a deal is chosen, and again if a reload drops the chosen one. The button's
  // needs rely on this.
  const deal = findDeal(data, values.dealId);
  const quotable = data.deals.filter(({ status }) => QUOTABLE.includes(status));

  function approve() {
    const plan = latestPlan(data.plans);
    // Also narrows both values for the compiler, so the code below can read them without further
    // checks.
    if (!plan || !deal) throw new Error('请选择受保护项目');
    // A deal may have several partners, and the quote goes to the one with the PRIMARY role. No
    // shares at all and shares without a primary end in the same message.
    const primary = required(
      deal.partnerShares?.find(({ role }) => role === 'PRIMARY'),
      '该项目没有主责伙伴，无法报价',
    );
    // Sends the inputs of the calculation, not an invoice price. Amounts are passed on as typed,
    // in minor units, so '100000' becomes 100000 with no scaling. The quote expires together with
    // the deal's protection.
    return api.createChannelQuote({
      ...scopeOf(project),
      planVersionId: plan.id,
      dealId: deal.id,
      partnerPartyId: primary.partnerPartyId,
      currency: plan.currency,
      listPriceMinor: Number(values.listPrice),
      baseDiscountBps: Number(values.baseDiscount),
      projectDiscountBps: Number(values.projectDiscount),
      floorPriceMinor: Number(values.floorPrice),
      evidenceRefs: ['margin://checked', 'approval://pricing'],
      validUntil: deal.protectedUntil,
    });
  }

  return (
    <div className="form-grid">
      <Choice
        label="受保护项目"
        options={quotable.map(({ id, name }) => ({ value: id, label: name }))}
        {...bind('dealId')}
      />
      <Field label="目录价" type="number" {...bind('listPrice')} />
      <Field label="基础折扣（bps）" type="number" {...bind('baseDiscount')} />
      <Field label="项目折扣（bps）" type="number" {...bind('projectDiscount')} />
      <Field label="最低授权价" type="number" {...bind('floorPrice')} />
      <TaskButton runner={workspace} task={approve} success="项目报价已批准" needs={[deal]}>
        批准报价
      </TaskButton>
    </div>
  );
}
