/*
 * Lists the channel partners and, for members with the manage permission, offers a form to onboard
 * a new company. Onboarding first creates the company as a party and then files the partner
 * record, which needs the party's id. The tier choices come from the latest plan, the same source
 * from which the filing plan id is taken.
 */
import { api } from '../../api/api.ts';
import { latestPlan } from '../../domain/commercial-plan.ts';
import { partyName } from '../../domain/party.ts';
import { scopeOf } from '../../domain/project.ts';
import { Field, Select } from '../../kit/controls.tsx';
import { isoDate, utcDay, yearEnd } from '../../kit/dates.ts';
import { refs } from '../../kit/entries.ts';
import { Card, RecordRow } from '../../kit/layout.tsx';
import { useForm } from '../../kit/use-form.ts';
import { StatusCode, TaskButton } from '../commercial/controls.tsx';
import { newPartyId } from '../commercial/workspace.ts';
import { filingPlanId } from './plan.ts';
import type { ChannelPage } from './snapshot.ts';

export function ChannelPartners({ workspace }: ChannelPage) {
  const { partners, parties } = workspace.data;
  return (
    <Card title="企业渠道伙伴准入" caption="KYC、信用、培训、合同和认证缺一不可。">
      {workspace.can('channel.partner.manage') && <PartnerForm workspace={workspace} />}
      <div className="records">
        {partners.map(({ id, partnerPartyId, tierCode, agreementRef, status }) => (
          <RecordRow key={id} title={partyName(parties, partnerPartyId)} detail={`${tierCode} · 合同 ${agreementRef}`}>
            <StatusCode status={status} />
          </RecordRow>
        ))}
      </div>
    </Card>
  );
}

function PartnerForm({ workspace }: ChannelPage) {
  const { project, data } = workspace;
  // The preset tier code matches the first code that defaultTiers generates. The evidence is one
  // comma-separated text, which refs turns into a list on submission.
  const { values, bind } = useForm({
    name: '',
    tierCode: 'TIER_1',
    agreementRef: '',
    evidence: 'kyc://approved,credit://approved,training://passed',
  });
  // Before the first plan exists the tier select simply has no options.
  const tiers = latestPlan(data.plans)?.tiers ?? [];

  async function onboard() {
    // Comes before the party is created, so a missing plan does not leave a company without a
    // partner record.
    const planVersionId = filingPlanId(data);
    const partnerPartyId = await newPartyId(project, 'organization', values.name);
    // One value serves as both the end of the agreement and the expiry of the certification.
    // Changing it moves both dates.
    const agreementEndsAt = yearEnd(2);
    return api.onboardChannelPartner({
      ...scopeOf(project),
      planVersionId,
      partnerPartyId,
      tierCode: values.tierCode,
      agreementRef: values.agreementRef,
      agreementStartsAt: isoDate(utcDay()),
      agreementEndsAt,
      certificationExpiresAt: agreementEndsAt,
      evidenceRefs: refs(values.evidence),
    });
  }

  // A tier's name is optional, so a nameless one gets an empty label while its code still serves
  // as the value.
  return (
    <div className="form-grid">
      <div className="wide">
        <Field label="企业名称" {...bind('name')} />
      </div>
      <Select
        label="伙伴等级"
        options={tiers.map(({ code, name = '' }) => ({ value: code, label: name }))}
        {...bind('tierCode')}
      />
      <Field label="合同编号" {...bind('agreementRef')} />
      <div className="wide">
        <Field label="证据引用（逗号分隔）" {...bind('evidence')} />
      </div>
      <TaskButton
        runner={workspace}
        task={onboard}
        success="企业伙伴准入完成"
        needs={[values.name, values.agreementRef]}
      >
        完成准入
      </TaskButton>
    </div>
  );
}
