/*
 * Shows one opportunity brief with the steps its status allows. Two tables drive it:
 * briefStatusLabels supplies the wording, and briefButtons says which action appears in which
 * status and for whom. BriefControls filters that second table by status and role and hands the
 * chosen action to demand.updateOpportunityBrief. The filter decides only what is displayed; the
 * card does not change the brief itself.
 */
import { Chips, Facts, MarkedList } from '../../../kit/blocks.tsx';
import { Button, ButtonLink } from '../../../kit/controls.tsx';
import type { OrganizationRole } from '../../../lib/applications.ts';
import { formatDate } from '../../../lib/format.ts';
import { type BriefAction, type BriefStatus, type OpportunityBrief, signalSizeOf } from '../../../lib/opportunities.ts';
import type { Demand } from './use-demand.ts';

/**
 * Partial over string makes a lookup possibly undefined, so statusWordsOf has to handle a status
 * with no row.
 */
const briefStatusLabels: Partial<Record<string, { label: string; detail: string }>> = {
  draft: { label: '草案', detail: '等待送交评审' },
  in_review: { label: '评审中', detail: '等待负责人确认' },
  ready: { label: '已确认', detail: '可进入产品实施' },
  implementing: { label: '实施中', detail: '正在补齐真实产品事实' },
  implemented: { label: '已有草稿', detail: '已进入产品目录' },
  archived: { label: '已归档', detail: '不进入当前计划' },
};

/**
 * A status without a row is shown under its raw name with no detail.
 */
export const statusWordsOf = (status: BriefStatus) => briefStatusLabels[status] ?? { label: status, detail: '' };

interface BriefButton {
  label: string;
  action: BriefAction;
  shownFor: BriefStatus[];
  /** Otherwise it is for owners and admins. */
  forEveryMember?: boolean;
  tone?: 'primary' | 'quiet';
}

/**
 * Reopen stands here twice, with other wording for an archived brief, so labels and not actions
 * must be unique: BriefControls uses them as React keys. Implemented is in no row and gets no
 * action buttons.
 */
const briefButtons: BriefButton[] = [
  { label: '送团队评审', action: 'submit', shownFor: ['draft'], forEveryMember: true },
  { label: '确认机会', action: 'approve', shownFor: ['in_review'], tone: 'primary' },
  { label: '进入 Catalog 实施', action: 'start_implementation', shownFor: ['ready'], tone: 'primary' },
  { label: '退出实施', action: 'cancel_implementation', shownFor: ['implementing'] },
  { label: '退回草案', action: 'reopen', shownFor: ['in_review', 'ready'] },
  { label: '重新打开', action: 'reopen', shownFor: ['archived'] },
  { label: '归档', action: 'archive', shownFor: ['draft', 'in_review', 'ready'], tone: 'quiet' },
];

interface Props {
  demand: Demand;
  brief: OpportunityBrief;
  actorRole: OrganizationRole;
}

/**
 * The two links depend on status but not on role. The busy value is compared with this brief's id,
 * so an action on one card does not disable the buttons of the others.
 */
function BriefControls({ demand, brief, actorRole }: Props) {
  const { status, implementationProductId: productId } = brief;
  // Owners and admins see all rows for the status; others see only those marked forEveryMember.
  // For a draft, an owner gets the review and archive buttons, a plain member the review button
  // alone.
  const steers = actorRole === 'owner' || actorRole === 'admin';
  const buttons = briefButtons.filter(
    (button) => button.shownFor.includes(status) && (steers || button.forEveryMember),
  );
  return (
    <div className="brief-controls row">
      {status === 'implementing' && (
        <ButtonLink tone="primary" href={demand.studioAddress(brief)}>
          继续补齐产品事实
        </ButtonLink>
      )}
      {status === 'implemented' && productId && (
        <ButtonLink href={demand.studioAddress(brief, { productId })}>查看产品草稿</ButtonLink>
      )}
      {buttons.map(({ label, action, tone }) => (
        <Button
          key={label}
          tone={tone}
          disabled={demand.actions.busy === brief.id}
          onClick={() => demand.updateOpportunityBrief(brief, action)}
        >
          {label}
        </Button>
      ))}
    </div>
  );
}

export function BriefCard(props: Props) {
  const { brief } = props;
  const { proposal } = brief;
  const { label, detail } = statusWordsOf(brief.status);
  return (
    <article className={`brief-card status-${brief.status} card`}>
      <header>
        <small>{`${brief.opportunityCode} · ${brief.signalLabel}`}</small>
        <h3>{proposal.title}</h3>
      </header>
      <div className="row">
        <span className="chip">{label}</span>
        <small>{detail}</small>
      </div>
      <div className="well">
        <span className="eyebrow">OBJECTIVE</span>
        <p>{proposal.objective}</p>
        <Facts
          items={[
            ['信号快照', signalSizeOf(brief)],
            ['目标产品', brief.targetProduct?.name ?? '新产品 / 未绑定'],
          ]}
        />
      </div>
      <div className="well">
        <span className="eyebrow">ACTION PLAN</span>
        <MarkedList ordered items={proposal.actions} />
      </div>
      <div>
        <strong>实施边界</strong>
        <p>{proposal.productEffect}</p>
      </div>
      <Chips items={proposal.proofNeeded} />
      <Facts
        className="wide"
        items={[
          ['创建人', brief.createdByEmail],
          ['信号捕获', formatDate(brief.evidence.capturedAt)],
        ]}
      />
      <BriefControls {...props} />
    </article>
  );
}
