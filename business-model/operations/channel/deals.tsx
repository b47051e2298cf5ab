/*
 * Lists registered deals, lets reviewers approve protection for those still submitted, and lets
 * members with the register permission file a new one. Filing takes two requests in sequence: the
 * end customer is created as a party first, then the deal is registered with that party's id.
 * Whatever can fail locally is therefore worked out before the first request. Both actions run
 * through TaskButton with the workspace as runner.
 */
import { api } from '../../api/api.ts';
import type { ChannelDeal } from '../../domain/channel.ts';
import { scopeOf } from '../../domain/project.ts';
import { Field } from '../../kit/controls.tsx';
import { isoDate, utcDay } from '../../kit/dates.ts';
import { Card, RecordRow } from '../../kit/layout.tsx';
import { useForm } from '../../kit/use-form.ts';
import { Choice, StatusCode, TaskButton } from '../commercial/controls.tsx';
import { newPartyId } from '../commercial/workspace.ts';
import { filingPlanId } from './plan.ts';
import { type ChannelPage, partnerOptions } from './snapshot.ts';

export function ChannelDeals({ workspace }: ChannelPage) {
  return (
    <Card title="商机与项目保护" caption="五维查重后才允许审批保护，最早提交不自动获得归属。">
      {workspace.can('channel.deal.register') && <DealForm workspace={workspace} />}
      <div className="records">
        {workspace.data.deals.map((deal) => (
          <DealRow key={deal.id} workspace={workspace} deal={deal} />
        ))}
      </div>
    </Card>
  );
}

function DealRow({ workspace, deal }: ChannelPage & { deal: ChannelDeal }) {
  const { project, can } = workspace;
  const market = `${deal.territoryCode} · ${deal.productLineCode}`;
  // Approval names the plan version the deal was filed under, which need not be the latest one.
  const approve = () =>
    api.approveChannelDeal(project.tenantId, project.id, deal.planVersionId, deal.id, '客户接触、授权与查重证据通过');

  // A deal that points to a duplicate gets a note after its market. The approve button needs both
  // the review permission and the status SUBMITTED, so it goes once the status has moved on.
  return (
    <RecordRow title={deal.name} detail={deal.duplicateOfDealId ? `${market} · 检测到重复` : market}>
      <StatusCode status={deal.status} />
      {can('channel.deal.review') && deal.status === 'SUBMITTED' && (
        <TaskButton runner={workspace} task={approve} success="项目保护已批准" tone="secondary">
          批准保护
        </TaskButton>
      )}
    </RecordRow>
  );
}

function DealForm({ workspace }: ChannelPage) {
  const { project, data } = workspace;
  // The purchase day starts as today's UTC day, so the date field is never blank at first.
  const { values, bind } = useForm({
    partnerPartyId: '',
    customerName: '',
    name: '',
    address: '',
    territoryCode: '',
    productLineCode: '',
    purchaseDay: utcDay(),
  });

  async function register() {
    // Without a plan this stops the registration before any customer is created.
    const planVersionId = filingPlanId(data);
    // The date comes first, or a bad one would leave a customer without a deal behind.
    const expectedPurchaseAt = isoDate(values.purchaseDay);
    // Must be awaited before the deal is built, because the deal carries the id returned here. The
    // typed customer name is used for a new party, not to look up an existing one.
    const endCustomerPartyId = await newPartyId(project, 'organization', values.customerName);
    // The external reference takes the current time in milliseconds, so submitting again later
    // produces a different reference.
    return api.registerChannelDeal({
      ...scopeOf(project),
      planVersionId,
      externalRef: `DEAL-${Date.now()}`,
      partnerPartyId: values.partnerPartyId,
      endCustomerPartyId,
      name: values.name,
      address: values.address,
      territoryCode: values.territoryCode,
      productLineCode: values.productLineCode,
      expectedPurchaseAt,
      evidenceRefs: ['contact://verified'],
    });
  }

  return (
    <div className="form-grid">
      <Choice label="报备伙伴" options={partnerOptions(data)} {...bind('partnerPartyId')} />
      <Field label="终端客户" {...bind('customerName')} />
      <Field label="项目名称" {...bind('name')} />
      <Field label="项目地址" {...bind('address')} />
      <Field label="区域" {...bind('territoryCode')} />
      <Field label="产品线" {...bind('productLineCode')} />
      <Field label="预计采购" type="date" {...bind('purchaseDay')} />
      <TaskButton
        runner={workspace}
        task={register}
        success="项目报备已提交查重"
        needs={[values.partnerPartyId, values.customerName, values.name]}
      >
        提交报备
      </TaskButton>
    </div>
  );
}
