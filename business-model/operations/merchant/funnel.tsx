import { api } from '../../api/api.ts';
import { latestPlan } from '../../domain/commercial-plan.ts';
import { partyName } from '../../domain/party.ts';
import { scopeOf } from '../../domain/project.ts';
import { partyOptionsByIds } from '../../kit/choices.ts';
import { Checkbox, Field } from '../../kit/controls.tsx';
import { yearEnd } from '../../kit/dates.ts';
import { Card, RecordRow } from '../../kit/layout.tsx';
import { useForm } from '../../kit/use-form.ts';
import { Choice, StatusCode, TaskButton } from '../commercial/controls.tsx';
import { exclusivity, rate } from '../commercial/format.ts';
import { newPartyId, required } from '../commercial/workspace.ts';
import type { MerchantPage, MerchantSnapshot } from './snapshot.ts';

const filingPlanId = ({ plans }: MerchantSnapshot) => required(latestPlan(plans), '请先创建制度').id;

/** The chain by which a merchant comes in: a region, a BD of that region, and the merchant under both. */
export function MerchantFunnel({ workspace }: MerchantPage) {
  const { data, can } = workspace;
  const nameOf = (partyId: string) => partyName(data.parties, partyId);
  const territoryOf = (regionId: string) => data.regions.find(({ id }) => id === regionId)?.territoryCode ?? '';

  return (
    <>
      <Card title="1. 区域合约" caption="企业主体、区域边界、服务义务和独家冲突由风控审批。">
        {can('merchant.region.approve') && <RegionForm workspace={workspace} />}
        <div className="records">
          {data.regions.map(({ id, regionPartyId, territoryCode, shareRateBps, exclusive, status }) => (
            <RecordRow
              key={id}
              title={nameOf(regionPartyId)}
              detail={`${territoryCode} · 净收入 ${rate(shareRateBps)} · ${exclusivity(exclusive)}`}
            >
              <StatusCode status={status} />
            </RecordRow>
          ))}
        </div>
      </Card>
      <Card title="2. BD 服务关系" caption="实名个人必须绑定一个有效区域合约。">
        {can('merchant.bd.manage') && <BdForm workspace={workspace} />}
        <div className="records">
          {data.bdProfiles.map(({ id, bdPartyId, regionContractId, agreementRef, status }) => (
            <RecordRow key={id} title={nameOf(bdPartyId)} detail={`${territoryOf(regionContractId)} · ${agreementRef}`}>
              <StatusCode status={status} />
            </RecordRow>
          ))}
        </div>
      </Card>
      <Card title="3. 商户进件与激活" caption="KYC 通过后为“已批准”，首笔有效真实交易后才激活。">
        {can('merchant.account.approve') && <MerchantForm workspace={workspace} />}
        <div className="records">
          {data.accounts.map(({ id, merchantPartyId, businessAddress, concessionRateBps, bdPartyId, status }) => (
            <RecordRow
              key={id}
              title={nameOf(merchantPartyId)}
              detail={`${businessAddress} · 让利 ${rate(concessionRateBps)} · BD ${nameOf(bdPartyId)}`}
            >
              <StatusCode status={status} />
            </RecordRow>
          ))}
        </div>
      </Card>
    </>
  );
}

function RegionForm({ workspace }: MerchantPage) {
  const { project, data } = workspace;
  const { values, bind } = useForm({ name: '', territory: '', shareBps: '3000', agreement: '', exclusive: true });

  async function createRegion() {
    const planVersionId = filingPlanId(data);
    const regionPartyId = await newPartyId(project, 'organization', values.name);
    return api.createMerchantRegion({
      ...scopeOf(project),
      planVersionId,
      regionPartyId,
      territoryCode: values.territory,
      exclusive: values.exclusive,
      shareRateBps: Number(values.shareBps),
      serviceRequirements: ['商户拓展', '客诉与合规服务'],
      depositMinor: 0,
      agreementRef: values.agreement,
      validFrom: new Date().toISOString(),
      validUntil: yearEnd(2),
      evidenceRefs: ['evidence://region-agreement'],
    });
  }

  return (
    <div className="form-grid">
      <Field label="区域运营商" {...bind('name')} />
      <Field label="区域代码" {...bind('territory')} />
      <Field label="净收入分成 bps" type="number" {...bind('shareBps')} />
      <Field label="合同编号" {...bind('agreement')} />
      <Checkbox label="独家区域" {...bind('exclusive')} />
      <TaskButton
        runner={workspace}
        task={createRegion}
        success="区域合约已批准"
        needs={[values.name, values.territory, values.agreement]}
      >
        批准区域
      </TaskButton>
    </div>
  );
}

function BdForm({ workspace }: MerchantPage) {
  const { project, data } = workspace;
  const { values, bind } = useForm({ name: '', regionContractId: '', agreement: '' });
  const regionOptions = data.regions.map(({ id, territoryCode, regionPartyId }) => ({
    value: id,
    label: `${territoryCode} · ${partyName(data.parties, regionPartyId)}`,
  }));

  async function createBd() {
    const bdPartyId = await newPartyId(project, 'individual', values.name);
    return api.createMerchantBdProfile({
      ...scopeOf(project),
      bdPartyId,
      regionContractId: values.regionContractId,
      agreementRef: values.agreement,
      validFrom: new Date().toISOString(),
      validUntil: yearEnd(1),
    });
  }

  return (
    <div className="form-grid">
      <Field label="BD 姓名" {...bind('name')} />
      <Choice label="所属区域" options={regionOptions} {...bind('regionContractId')} />
      <Field label="服务合同" {...bind('agreement')} />
      <TaskButton
        runner={workspace}
        task={createBd}
        success="BD 服务关系已建立"
        needs={[values.name, values.regionContractId, values.agreement]}
      >
        创建 BD
      </TaskButton>
    </div>
  );
}

function MerchantForm({ workspace }: MerchantPage) {
  const { project, data } = workspace;
  const { values, bind, update } = useForm({
    name: '',
    regionContractId: '',
    bdPartyId: '',
    address: '',
    concessionBps: '1000',
    agreement: '',
  });
  const { name, regionContractId, bdPartyId, address, agreement } = values;
  const servingBds = data.bdProfiles
    .filter((profile) => !regionContractId || profile.regionContractId === regionContractId)
    .map((profile) => profile.bdPartyId);

  async function createMerchant() {
    const planVersionId = filingPlanId(data);
    const merchantPartyId = await newPartyId(project, 'merchant', name);
    return api.onboardMerchantAccount({
      ...scopeOf(project),
      planVersionId,
      merchantPartyId,
      regionContractId,
      bdPartyId,
      legalName: name,
      businessAddress: address,
      concessionRateBps: Number(values.concessionBps),
      agreementRef: agreement,
      evidenceRefs: ['evidence://business-license', 'evidence://settlement-account'],
    });
  }

  return (
    <div className="form-grid">
      <Field label="商户法定名称" {...bind('name')} />
      <Choice
        label="所属区域"
        options={data.regions.map(({ id, territoryCode }) => ({ value: id, label: territoryCode }))}
        value={regionContractId}
        onChange={(chosen) => update({ regionContractId: chosen, bdPartyId: '' })}
      />
      <Choice label="服务 BD" options={partyOptionsByIds(data.parties, servingBds)} {...bind('bdPartyId')} />
      <Field label="经营地址" {...bind('address')} />
      <Field label="让利 bps" type="number" {...bind('concessionBps')} />
      <Field label="商户协议" {...bind('agreement')} />
      <TaskButton
        runner={workspace}
        task={createMerchant}
        success="商户 KYC 与结算账户审批完成"
        needs={[name, regionContractId, bdPartyId, address, agreement]}
      >
        批准商户
      </TaskButton>
    </div>
  );
}
