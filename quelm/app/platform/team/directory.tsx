/*
 * Draws the three lists of the team page: operators with their access controls, pending
 * invitations, and the history of permission changes. The first two read from the `team` object of
 * the page's hook and call its methods to change something, while the history gets just its
 * entries. Nothing here holds state, so a row shows its new role or status once the hook has new
 * directory data. Controls are locked per row by comparing the busy marker with the id of that
 * row.
 */
import { SectionHeading } from '../../../kit/blocks.tsx';
import { Button } from '../../../kit/controls.tsx';
import { optionsOf, Select } from '../../../kit/fields.tsx';
import { RecordList, RecordRow } from '../../../kit/records.tsx';
import { formatTime, initialOf } from '../../../lib/format.ts';
import { labelOf } from '../../../lib/labels.ts';
import { platformRoleLabels } from '../../../lib/operators.ts';
import type { OperatorAuditEntry, PlatformOperator } from '../../../lib/platform-team.ts';
import type { PlatformTeam } from './use-platform-team.ts';

/**
 * Spells out each part of the date and time, so that the last visit, invitation expiry and audit
 * rows share one format.
 */
const formatMoment = (time: string) =>
  formatTime(time, { year: 'numeric', month: '2-digit', day: '2-digit', hour: '2-digit', minute: '2-digit' });

/**
 * Shows either a plain role chip or the controls that change access. A change takes effect as soon
 * as a role is picked or the button is clicked, as there is no separate save step.
 */
function OperatorAccess({ team, operator }: { team: PlatformTeam; operator: PlatformOperator }) {
  // Operators can't edit their own row, even with the right to manage, so nobody can use this list
  // to demote or deactivate themselves.
  const isOwn = operator.id === team.directory?.currentOperator.id;
  if (isOwn || !team.canManage) {
    return (
      <div className="person-access">
        <span className="chip">{labelOf(platformRoleLabels, operator.role)}</span>
        <small>{isOwn ? '当前身份' : operator.status}</small>
      </div>
    );
  }

  // `updateOperator` runs under the operator's id as its marker, so this comparison is true for
  // the row being changed and the other rows stay enabled. Using another marker there would leave
  // this row's controls open during the request.
  const busy = team.actions.busy === operator.id;
  // Decides the label, the tone and the status that is sent. Any status other than `active` is
  // offered "恢复", which sends `active`.
  const active = operator.status === 'active';
  return (
    <div className="person-access">
      <Select
        aria-label={`修改 ${operator.displayName} 的角色`}
        options={optionsOf(platformRoleLabels)}
        value={operator.role}
        disabled={busy}
        onValue={(role) => team.updateOperator(operator, { role })}
      />
      <Button
        tone={active ? 'danger' : 'secondary'}
        disabled={busy}
        onClick={() => team.updateOperator(operator, { status: active ? 'inactive' : 'active' })}
      >
        {active ? '停用' : '恢复'}
      </Button>
    </div>
  );
}

export function OperatorList({ team }: { team: PlatformTeam }) {
  // Falls back to an empty list until the directory has loaded, so the heading shows 0 active
  // members beside the loading line.
  const operators = team.directory?.operators ?? [];
  // Counts active members only, while the list below also shows the others: with five operators of
  // whom one is inactive, the chip reads "4 ACTIVE" above five rows.
  const activeCount = operators.filter(({ status }) => status === 'active').length;
  return (
    <section className="platform-operator-list card">
      <SectionHeading eyebrow="ACTIVE DIRECTORY" title="平台成员">
        <span className="chip good">{`${activeCount} ACTIVE`}</span>
      </SectionHeading>
      {team.loading && <p className="empty-line">正在读取平台成员…</p>}
      {operators.map((operator) => (
        <article key={operator.id} className={`${operator.status} person`}>
          <div className="record-header">
            <i className="avatar">{initialOf(operator.displayName)}</i>
            <div>
              <strong>{operator.displayName}</strong>
              <small>{operator.email}</small>
              <small>{operator.lastSeenAt ? `最近访问 ${formatMoment(operator.lastSeenAt)}` : '尚未访问'}</small>
            </div>
          </div>
          <OperatorAccess team={team} operator={operator} />
        </article>
      ))}
    </section>
  );
}

function PendingRows({ team }: { team: PlatformTeam }) {
  // The directory may also hold invitations with another status, which would be out of place
  // beside a revoke button, so they are filtered out before the empty check.
  const pending = team.directory?.invitations.filter(({ status }) => status === 'pending') ?? [];
  if (pending.length === 0) return <p className="empty-line">没有待接受邀请。</p>;
  return pending.map((invitation) => (
    <article key={invitation.id} className="record-row">
      <div className="record-lines">
        <strong>{invitation.email}</strong>
        <small>{labelOf(platformRoleLabels, invitation.role)}</small>
        <small>{`有效至 ${formatMoment(invitation.expiresAt)}`}</small>
      </div>
      <Button
        tone="danger"
        disabled={team.actions.busy === invitation.id}
        onClick={() => team.revokeOperatorInvitation(invitation)}
      >
        撤销
      </Button>
    </article>
  ));
}

/**
 * The right to manage is checked before `PendingRows` is rendered, so an operator without it gets
 * an explanation instead of an empty list that would suggest there are no invitations.
 */
export function PendingInvitations({ team }: { team: PlatformTeam }) {
  return (
    <section className="platform-pending-list card">
      <SectionHeading eyebrow="PENDING INVITATIONS" title="待接受邀请" />
      {team.canManage ? <PendingRows team={team} /> : <p className="empty-line">只有平台负责人可以查看邀请。</p>}
    </section>
  );
}

/**
 * Entries appear in the order in which they are passed in; no sorting happens here.
 */
export function SecurityHistory({ audit }: { audit: OperatorAuditEntry[] }) {
  return (
    <section className="platform-team-audit card">
      <SectionHeading eyebrow="SECURITY HISTORY" title="团队权限记录" />
      <RecordList empty="首个团队权限操作完成后会显示在这里。">
        {audit.map((entry) => (
          <RecordRow key={entry.id} mark="✓" title={entry.targetEmail}>
            <code>{entry.action}</code>
            <small>{entry.actorEmail}</small>
            <small>{formatMoment(entry.createdAt)}</small>
          </RecordRow>
        ))}
      </RecordList>
    </section>
  );
}
