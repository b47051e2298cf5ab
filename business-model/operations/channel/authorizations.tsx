/*
 * Lists the channel authorisations granted to partners and, for members with the approval
 * permission, offers a form to grant another. The list and the partner choices both come from the
 * workspace snapshot. The form sends its request through TaskButton, with the workspace as runner,
 * and files the grant under the plan that filingPlanId picks.
 */
import { api } from '../../api/api.ts';
import { partyName } from '../../domain/party.ts';
import { scopeOf } from '../../domain/project.ts';
import { Checkbox, Field } from '../../kit/controls.tsx';
import { isoDate, utcDay, yearEnd } from '../../kit/dates.ts';
import { Card, RecordRow } from '../../kit/layout.tsx';
import { useForm } from '../../kit/use-form.ts';
import { Choice, StatusCode, TaskButton } from '../commercial/controls.tsx';
import { exclusivity } from '../commercial/format.ts';
import { filingPlanId } from './plan.ts';
import { type ChannelPage, partnerOptions } from './snapshot.ts';

/**
 * Sent twice in a grant: as the evidence itself and as the one entry of the reference list.
 */
const EVIDENCE = 'authorization://approval';

export function ChannelAuthorizations({ workspace }: ChannelPage) {
  const { authorizations, parties } = workspace.data;
  return (
    <Card title="区域与产品线授权" caption="授权有效期不得超过企业合同和技术认证。">
      {workspace.can('channel.authorization.approve') && <AuthorizationForm workspace={workspace} />}
      <div className="records">
        {authorizations.map(({ id, partnerPartyId, territoryCode, productLineCode, exclusive, status }) => (
          <RecordRow
            key={id}
            title={partyName(parties, partnerPartyId)}
            detail={`${territoryCode} · ${productLineCode} · ${exclusivity(exclusive)}`}
          >
            <StatusCode status={status} />
          </RecordRow>
        ))}
      </div>
    </Card>
  );
}

function AuthorizationForm({ workspace }: ChannelPage) {
  const { project, data } = workspace;
  // These names are also the request's field names, because grant spreads the values straight into
  // it. Renaming one here changes what is sent.
  const { values, bind } = useForm({ partnerPartyId: '', territoryCode: '', productLineCode: '', exclusive: false });

  // The plan id is worked out while the request is being built, so without a plan nothing is sent.
  // Validity starts today, by the UTC day.
  function grant() {
    return api.grantChannelAuthorization({
      ...scopeOf(project),
      planVersionId: filingPlanId(data),
      ...values,
      evidence: EVIDENCE,
      validFrom: isoDate(utcDay()),
      validUntil: yearEnd(1),
      evidenceRefs: [EVIDENCE],
    });
  }

  // The exclusive flag is not among the needs, because an unticked box is a valid answer.
  return (
    <div className="form-grid">
      <Choice label="渠道伙伴" options={partnerOptions(data)} {...bind('partnerPartyId')} />
      <Field label="区域代码" {...bind('territoryCode')} />
      <Field label="产品线代码" {...bind('productLineCode')} />
      <Checkbox label="独家授权" {...bind('exclusive')} />
      <TaskButton
        runner={workspace}
        task={grant}
        success="渠道授权已生效"
        needs={[values.partnerPartyId, values.territoryCode, values.productLineCode]}
      >
        批准授权
      </TaskButton>
    </div>
  );
}
