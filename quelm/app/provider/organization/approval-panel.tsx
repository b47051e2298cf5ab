/*
 * Shows the production gate of an organization: launch score, checklist, and either the open
 * request or the button to file one. Which controls appear depends on the portal data, namely who
 * filed the pending request and whether the viewer may manage. Decisions and new requests are
 * handed to the organization object, whose isBusy disables the buttons meanwhile.
 */
import { SectionHeading } from '../../../kit/blocks.tsx';
import { Button } from '../../../kit/controls.tsx';
import { Checklist } from '../../../kit/records.tsx';
import {
  mayManage,
  type ProductionDecision,
  type ProductionRequest,
  pendingRequestOf,
} from '../../../lib/organization.ts';
import type { PanelProps } from './use-organization.ts';

function Decisions({ organization, portal, request }: PanelProps & { request: ProductionRequest }) {
  // Builds the props for one decision button, so that the buttons share the same busy rule and
  // request id.
  const deciding = (decision: ProductionDecision) => ({
    disabled: organization.isBusy,
    onClick: () => organization.decideProductionRequest(request.id, decision),
  });

  // Has to come before the role check: an Owner or Admin who filed the request gets only the
  // cancel button, never approve or reject.
  if (request.requestedByUserId === portal.user.userId) return <Button {...deciding('cancelled')}>撤销申请</Button>;
  if (!mayManage(portal)) return <small>只有Owner或Admin可审批</small>;
  return (
    <div className="pair">
      <Button tone="primary" {...deciding('approved')}>
        批准
      </Button>
      <Button tone="danger" {...deciding('rejected')}>
        驳回
      </Button>
    </div>
  );
}

function RequestButton({ organization, portal }: PanelProps) {
  // Only a score of exactly 100 opens the button. A missing score counts as incomplete here and
  // shows as 0% in the panel.
  const complete = portal.launchScore === 100;
  const idleLabel = complete ? '提交上线审批' : '完成六项检查后申请';
  return (
    <Button
      className="production-request"
      tone="primary"
      disabled={organization.isBusy || !complete}
      onClick={organization.requestProduction}
    >
      {organization.phase === 'requesting' ? '正在提交…' : idleLabel}
    </Button>
  );
}

export function ApprovalPanel(props: PanelProps) {
  const { launchScore, checklist } = props.portal;
  // A pending request takes the place of the request button, so no second one can be started from
  // this panel until it is decided.
  const pending = pendingRequestOf(props.portal);
  return (
    <section className="approval-panel card">
      <SectionHeading eyebrow="03 · PRODUCTION GATE" title="生产切换。">
        <strong className="figure">{`${launchScore ?? 0}%`}</strong>
      </SectionHeading>
      <p>技术检查只是入场条件。申请与批准必须来自两个不同的身份，申请人永远不能批准自己的申请。</p>
      <Checklist className="approval-checks" checks={checklist ?? []} />
      {pending ? (
        <div className="pending-approval well">
          <span className="eyebrow">PENDING APPROVAL</span>
          <h3>等待第二个身份</h3>
          <p>{`申请人 ${pending.requestedByEmail}`}</p>
          <Decisions {...props} request={pending} />
        </div>
      ) : (
        <RequestButton {...props} />
      )}
    </section>
  );
}
